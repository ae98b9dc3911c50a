// Web Site Properties: colors and background, title and file names, and what search engines are told.
#pragma once

namespace fv {

void registerSiteProperties();

}  // namespace fv
