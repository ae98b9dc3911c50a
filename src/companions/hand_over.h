// Galleries, categories and pictures that other programs name for the browser to show.
#pragma once

#include <cstdint>
#include <string>

namespace fv::companions {

// Taken at once; what it asks for happens when the sender has gone on.
bool takeMessage(int number, const std::string& text, std::uint32_t sender);

}  // namespace fv::companions
