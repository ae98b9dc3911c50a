// One text file of settings: sections with keys and texts. Several programs may use the same file at once.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "platform/files/files.h"

namespace fv {

// A section within a section is "Outer\Inner"; the top of the file is the section "".
class SettingsStore {
 public:
  explicit SettingsStore(std::string path);
  ~SettingsStore();  // saves
  SettingsStore(const SettingsStore&) = delete;
  SettingsStore& operator=(const SettingsStore&) = delete;

  const std::string& path() const { return path_; }

  // The key of exactly that name, else one that differs in case only.
  std::optional<std::string> read(std::string_view section, std::string_view key);
  bool hasSection(std::string_view section);                    // or one within it
  std::vector<std::string> keys(std::string_view section);      // in the order in which they were first written
  std::vector<std::string> sections(std::string_view section);  // directly within it

  // Changes are read back at once and reach the file with the next save.
  void write(std::string_view section, std::string_view key, std::string_view text);
  void remove(std::string_view section, std::string_view key);
  void clear(std::string_view section);       // its keys; the sections within it stay
  void removeTree(std::string_view section);  // with all sections within it

  // Joins the changes with what other programs wrote meanwhile and replaces the file in one step.
  FileError save();

 private:
  struct Entry {
    std::string key;
    std::string text;
  };
  struct Section {
    std::string name;
    std::vector<Entry> entries;
  };
  struct Change {
    enum Kind { Write, Remove, Clear, RemoveTree } kind;
    std::string section;
    std::string key;
    std::string text;
  };
  struct Stamp {
    std::uint64_t device = 0, file = 0, size = 0;
    std::int64_t changed = 0;
    friend bool operator==(const Stamp&, const Stamp&) = default;
  };

  FileError refresh();  // what other programs wrote, with our own changes
  void parse(std::string_view text);
  std::string print() const;
  void apply(const Change& change);
  void change(Change change);
  Section* find(std::string_view section);

  std::string path_;
  std::vector<Section> sections_;
  std::vector<Change> changes_;  // not in the file yet
  Stamp stamp_;
};

}  // namespace fv
