// Typed settings below one key of the tree that all programs of this system share. Each value says of what type it is,
// and a read for another type finds nothing.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/files/bytes.h"

namespace fv::companions {

class RegistryStore {
 public:
  explicit RegistryStore(std::string_view key) : key_(key) {}

  std::optional<std::string> ReadString(std::string_view section, std::string_view name) const;
  std::optional<std::uint32_t> ReadDword(std::string_view section, std::string_view name) const;
  std::optional<std::vector<std::uint8_t>> ReadBinary(std::string_view section, std::string_view name) const;

  // A value that is missing is written.
  std::string GetStringDefault(std::string_view section, std::string_view name, std::string_view preset) const;
  std::uint32_t GetDwordDefault(std::string_view section, std::string_view name, std::uint32_t preset) const;

  bool WriteString(std::string_view section, std::string_view name, std::string_view text) const;
  bool WriteDword(std::string_view section, std::string_view name, std::uint32_t number) const;
  bool WriteBinary(std::string_view section, std::string_view name, Bytes bytes) const;

  std::vector<std::string> ListValues(std::string_view section) const;

 private:
  std::string path(std::string_view section) const;  // none: "Misc"
  std::optional<std::string> stored(std::string_view section, std::string_view name) const;

  std::string key_;
};

// What the browser keeps for this user and for the machine, and what it shares with other programs of the maker.
const RegistryStore& browserStore();
const RegistryStore& commonStore();

}  // namespace fv::companions
