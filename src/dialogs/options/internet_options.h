// How the program reaches the Internet.
#pragma once

namespace fv {

void registerInternetOptions();

}  // namespace fv
