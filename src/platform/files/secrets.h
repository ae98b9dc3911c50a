// Texts that only this user can read again, on this machine: they are encrypted with a key in a private file.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace fv {

// Begins with "v1:". Empty when there is no key and none can be made: then the secret must not be stored.
std::string protect(std::string_view secret);
// None: not of this form, damaged, or made with another key.
std::optional<std::string> unprotect(std::string_view stored);

}  // namespace fv
