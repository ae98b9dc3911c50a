#include "platform/files/settings_store.h"

#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cctype>
#include <utility>

#include "platform/files/ascii.h"
#include "platform/files/folders.h"

namespace fv {

namespace {

// Each line is "[section]" or "key=text". Characters that would disturb this stand as "%" and two digits.
std::string encoded(std::string_view text, std::string_view special) {
  std::string line;
  for (std::size_t i = 0; i < text.size(); ++i) {
    const auto byte = static_cast<unsigned char>(text[i]);
    const bool edge = text[i] == ' ' && (i == 0 || i + 1 == text.size());
    if (byte >= 0x20 && byte != '%' && !edge && special.find(text[i]) == special.npos) {
      line += text[i];
    } else {
      constexpr std::string_view digits = "0123456789ABCDEF";
      line.append({'%', digits[byte >> 4], digits[byte & 15]});
    }
  }
  return line;
}

std::string decoded(std::string_view line) {
  std::string text;
  for (std::size_t i = 0; i < line.size(); ++i) {
    if (line[i] == '%' && i + 2 < line.size() && std::isxdigit(line[i + 1]) && std::isxdigit(line[i + 2])) {
      text += char(std::stoi(std::string(line.substr(i + 1, 2)), nullptr, 16));
      i += 2;
    } else {
      text += line[i];
    }
  }
  return text;
}

bool isWithin(std::string_view inner, std::string_view outer) {
  if (outer.empty()) return true;
  return inner.size() > outer.size() && inner[outer.size()] == '\\' && sameAscii(inner.substr(0, outer.size()), outer);
}

// The exact name, else one that differs in case only.
template <class Named>
auto findNamed(std::vector<Named>& list, std::string Named::*name, std::string_view wanted) {
  const auto exact = std::ranges::find(list, wanted, name);
  return exact != list.end()
             ? exact
             : std::ranges::find_if(list, [&](const Named& each) { return sameAscii(each.*name, wanted); });
}

}  // namespace

SettingsStore::SettingsStore(std::string path) : path_(std::move(path)) {}

SettingsStore::~SettingsStore() { save(); }

FileError SettingsStore::refresh() {
  struct stat facts {};
  Stamp stamp;
  if (stat(path_.c_str(), &facts) == 0)
    stamp = {facts.st_dev, facts.st_ino, std::uint64_t(facts.st_size),
             facts.st_mtim.tv_sec * 1'000'000'000 + facts.st_mtim.tv_nsec};
  if (stamp == stamp_) return FileError::None;
  std::vector<std::uint8_t> bytes;
  const FileError error = readWholeFile(path_, bytes, FileLock::None);
  if (error != FileError::None && error != FileError::NotFound) return error;
  stamp_ = stamp;
  parse(asText(bytes));
  for (const Change& each : changes_) apply(each);
  return FileError::None;
}

void SettingsStore::parse(std::string_view text) {
  sections_.clear();
  while (!text.empty()) {
    std::string_view line = text.substr(0, text.find('\n'));
    text.remove_prefix(std::min(text.size(), line.size() + 1));
    if (line.ends_with('\r')) line.remove_suffix(1);
    const std::size_t equals = line.find('=');
    if (line.starts_with('[') && line.ends_with(']')) {
      sections_.push_back({decoded(line.substr(1, line.size() - 2)), {}});
    } else if (!line.starts_with('#') && equals != line.npos) {
      if (sections_.empty()) sections_.push_back({});
      sections_.back().entries.push_back({decoded(line.substr(0, equals)), decoded(line.substr(equals + 1))});
    }
  }
}

std::string SettingsStore::print() const {
  std::string text;
  for (const Section& section : sections_) {
    text += (text.empty() ? "[" : "\n[") + encoded(section.name, "") + "]\n";
    for (const Entry& entry : section.entries) text += encoded(entry.key, "=[#") + "=" + encoded(entry.text, "") + "\n";
  }
  return text;
}

SettingsStore::Section* SettingsStore::find(std::string_view section) {
  const auto at = findNamed(sections_, &Section::name, section);
  return at == sections_.end() ? nullptr : &*at;
}

std::optional<std::string> SettingsStore::read(std::string_view section, std::string_view key) {
  refresh();
  Section* found = find(section);
  if (!found) return std::nullopt;
  const auto entry = findNamed(found->entries, &Entry::key, key);
  return entry == found->entries.end() ? std::nullopt : std::optional(entry->text);
}

bool SettingsStore::hasSection(std::string_view section) {
  refresh();
  return find(section) || !sections(section).empty();
}

std::vector<std::string> SettingsStore::keys(std::string_view section) {
  refresh();
  std::vector<std::string> result;
  if (const Section* found = find(section)) {
    for (const Entry& entry : found->entries) result.push_back(entry.key);
  }
  return result;
}

std::vector<std::string> SettingsStore::sections(std::string_view section) {
  refresh();
  std::vector<std::string> result;
  for (const Section& each : sections_) {
    if (each.name.empty() || !isWithin(each.name, section)) continue;
    const std::string_view inner = std::string_view(each.name).substr(section.empty() ? 0 : section.size() + 1);
    const std::string name(inner.substr(0, inner.find('\\')));
    if (std::ranges::none_of(result, [&](const std::string& other) { return sameAscii(other, name); }))
      result.push_back(name);
  }
  return result;
}

void SettingsStore::apply(const Change& change) {
  if (change.kind == Change::RemoveTree) {
    std::erase_if(sections_, [&](const Section& each) {
      return isWithin(each.name, change.section) || sameAscii(each.name, change.section);
    });
    return;
  }
  Section* section = find(change.section);
  if (!section && change.kind != Change::Write) return;
  if (!section) {
    // The top comes first, so that its keys belong to no section of the file.
    section = &*sections_.insert(change.section.empty() ? sections_.begin() : sections_.end(), {change.section, {}});
  }
  if (change.kind == Change::Clear) {
    section->entries.clear();
  } else if (change.kind == Change::Remove) {
    const auto entry = findNamed(section->entries, &Entry::key, change.key);
    if (entry != section->entries.end()) section->entries.erase(entry);
  } else {
    const auto entry = std::ranges::find(section->entries, change.key, &Entry::key);
    if (entry == section->entries.end()) {
      section->entries.push_back({change.key, change.text});
    } else {
      entry->text = change.text;
    }
  }
}

void SettingsStore::change(Change change) {
  refresh();
  apply(change);
  changes_.push_back(std::move(change));
}

void SettingsStore::write(std::string_view section, std::string_view key, std::string_view text) {
  change({Change::Write, std::string(section), std::string(key), std::string(text)});
}

void SettingsStore::remove(std::string_view section, std::string_view key) {
  change({Change::Remove, std::string(section), std::string(key), {}});
}

void SettingsStore::clear(std::string_view section) { change({Change::Clear, std::string(section), {}, {}}); }

void SettingsStore::removeTree(std::string_view section) { change({Change::RemoveTree, std::string(section), {}, {}}); }

FileError SettingsStore::save() {
  if (changes_.empty()) return FileError::None;
  const std::size_t name = path_.rfind('/') + 1;
  FileError error = name > 1 ? makeFolder(path_.substr(0, name - 1)) : FileError::None;
  if (error != FileError::None) return error;

  // Another program may be saving its own changes; that takes a few milliseconds.
  File lock;
  const std::string lockPath = path_.substr(0, name) + "." + path_.substr(name) + ".lock";
  for (int attempt = 0; attempt < 500 && createFile(lockPath, lock) == FileError::InUse; ++attempt) usleep(4000);
  error = refresh();
  if (error == FileError::None) {
    const std::string text = print();
    error = replaceWholeFile(path_, asBytes(text));
  }
  lock.close();
  if (error == FileError::None) changes_.clear();
  return error;
}

}  // namespace fv
