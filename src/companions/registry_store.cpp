#include "companions/registry_store.h"

#include <algorithm>
#include <charconv>

#include "platform/files/ascii.h"
#include "shared/settings.h"

namespace fv::companions {

// The files of settings hold texts alone: a number begins with "#", bytes with "$".
constexpr char NumberMark = '#', BytesMark = '$';

std::string RegistryStore::path(std::string_view section) const {
  return key_ + "\\" + std::string(section.empty() ? "Misc" : section);
}

std::optional<std::string> RegistryStore::stored(std::string_view section, std::string_view name) const {
  const std::string place = path(section);
  const std::vector<std::string> names = SettingNames(place);
  const bool there = std::ranges::any_of(names, [name](const std::string& each) { return sameAscii(each, name); });
  return there ? std::optional(ReadSetting(place, name)) : std::nullopt;
}

static std::optional<std::uint32_t> numberIn(std::string_view text) {
  std::uint32_t number = 0;
  if (!text.starts_with(NumberMark)) return std::nullopt;
  const auto end = std::from_chars(text.data() + 1, text.data() + text.size(), number);
  return end.ec == std::errc() && end.ptr == text.data() + text.size() ? std::optional(number) : std::nullopt;
}

static std::optional<std::vector<std::uint8_t>> bytesIn(std::string_view text) {
  if (!text.starts_with(BytesMark) || text.size() % 2 == 0) return std::nullopt;
  std::vector<std::uint8_t> bytes;
  for (std::size_t i = 1; i < text.size(); i += 2) {
    const char* digits = text.data() + i;
    std::uint8_t byte = 0;
    if (std::from_chars(digits, digits + 2, byte, 16).ptr != digits + 2) return std::nullopt;
    bytes.push_back(byte);
  }
  return bytes;
}

std::optional<std::string> RegistryStore::ReadString(std::string_view section, std::string_view name) const {
  std::optional<std::string> text = stored(section, name);
  return text && !numberIn(*text) && !bytesIn(*text) ? text : std::nullopt;
}

std::optional<std::uint32_t> RegistryStore::ReadDword(std::string_view section, std::string_view name) const {
  const std::optional<std::string> text = stored(section, name);
  return text ? numberIn(*text) : std::nullopt;
}

std::optional<std::vector<std::uint8_t>> RegistryStore::ReadBinary(std::string_view section,
                                                                   std::string_view name) const {
  const std::optional<std::string> text = stored(section, name);
  return text ? bytesIn(*text) : std::nullopt;
}

std::string RegistryStore::GetStringDefault(std::string_view section, std::string_view name,
                                            std::string_view preset) const {
  if (const auto text = ReadString(section, name)) return *text;
  WriteString(section, name, preset);
  return std::string(preset);
}

std::uint32_t RegistryStore::GetDwordDefault(std::string_view section, std::string_view name,
                                             std::uint32_t preset) const {
  if (const auto number = ReadDword(section, name)) return *number;
  WriteDword(section, name, preset);
  return preset;
}

bool RegistryStore::WriteString(std::string_view section, std::string_view name, std::string_view text) const {
  return WriteSetting(path(section), name, text);
}

bool RegistryStore::WriteDword(std::string_view section, std::string_view name, std::uint32_t number) const {
  return WriteSetting(path(section), name, NumberMark + std::to_string(number));
}

bool RegistryStore::WriteBinary(std::string_view section, std::string_view name, Bytes bytes) const {
  constexpr std::string_view Digits = "0123456789ABCDEF";
  std::string text(1, BytesMark);
  for (const std::uint8_t byte : bytes) text.append({Digits[byte >> 4], Digits[byte & 15]});
  return WriteSetting(path(section), name, text);
}

std::vector<std::string> RegistryStore::ListValues(std::string_view section) const {
  return SettingNames(path(section));
}

const RegistryStore& browserStore() {
  static const RegistryStore store("Browser\\2.0");
  return store;
}

const RegistryStore& commonStore() {
  static const RegistryStore store("Common");
  return store;
}

}  // namespace fv::companions
