// The sheet Properties: what the file tells of a publication, and its history.
#pragma once

namespace fv {

void registerPublicationProperties();

}  // namespace fv
