// ZIP files, in which office programs keep their documents.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/files/bytes.h"

namespace fv {

// The file with another text in one of its entries. None when it has no such entry, or is damaged.
std::optional<std::vector<std::uint8_t>> changeZipEntry(Bytes file, std::string_view name,
                                                        const std::function<void(std::string& text)>& change);

}  // namespace fv
