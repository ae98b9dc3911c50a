#include "shared/record_layout.h"

#include "shared/paths.h"
#include "shared/strings.h"

namespace fv::stored {

namespace {

std::string_view untilZero(Bytes field) {
  const std::string_view text = asText(field);
  return text.substr(0, text.find('\0'));
}

void store(std::span<std::uint8_t> field, std::string_view bytes) {
  std::ranges::fill(field, 0);
  std::copy_n(bytes.begin(), std::min(bytes.size(), field.size() - 1), field.begin());
}

bool endsInField(Bytes field) { return !field.empty() && std::ranges::find(field, 0) != field.end(); }

}  // namespace

std::string loadText(Bytes field) { return utf8OfLatin(untilZero(field)); }

void storeText(std::span<std::uint8_t> field, std::string_view text) {
  if (!endsInField(field) || loadText(field) != text) store(field, latinOfUtf8(text));
}

std::string loadPath(Bytes field) {
  const std::string_view path = untilZero(field);
  return pathOfRecord(isUtf8(path) ? std::string(path) : utf8OfLatin(path));
}

void storePath(std::span<std::uint8_t> field, std::string_view path) {
  if (endsInField(field) && loadPath(field) == path) return;
  std::size_t size = std::min(path.size(), field.size() - 1);
  while (size > 0 && size < path.size() && (path[size] & 0xC0) == 0x80) --size;  // not within a character
  store(field, path.substr(0, size));
}

}  // namespace fv::stored
