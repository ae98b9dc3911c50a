#include "ftppublish/resource_library.h"

#include <charconv>
#include <utility>
#include <vector>

#include "platform/files/files.h"
#include "platform/files/folders.h"
#include "shared/dialog_ids.h"
#include "shared/dialog_texts.h"
#include "shared/message_boxes.h"
#include "shared/number_of.h"
#include "shared/string_ids.h"

namespace fv::ftppublish {

namespace {

ResourceLibrary* inForce = nullptr;

// The numbers of the library's own texts begin here among those of all programs.
constexpr int FirstText = 70'000;

std::string contentOf(const std::string& path) {
  std::vector<std::uint8_t> bytes;
  readWholeFile(path, bytes, FileLock::None);
  return {bytes.begin(), bytes.end()};
}

std::string unescaped(std::string_view text) {
  std::string plain;
  for (std::size_t i = 0; i < text.size(); ++i) {
    if (text[i] != '\\' || i + 1 == text.size()) {
      plain += text[i];
      continue;
    }
    const char letter = text[++i];
    plain += letter == 'n' ? '\n' : letter == 'r' ? '\r' : letter == 't' ? '\t' : letter;
  }
  return plain;
}

std::string_view takeUpTo(std::string_view& text, char end) {
  const std::string_view part = text.substr(0, text.find(end));
  text.remove_prefix(std::min(text.size(), part.size() + 1));
  return part;
}

}  // namespace

ResourceLibrary::ResourceLibrary(const std::string& folder) : previous_(std::exchange(inForce, this)) {
  readTexts(contentOf(folder + "/strings.tsv"));
  for (const FileInfo& file : findFiles(folder + "/*.dialog")) {
    DialogDescription description;
    std::string error;
    if (readDialogDescription(contentOf(folder + "/" + file.name), description, error))
      dialogs_[description.id] = std::move(description);
  }
}

ResourceLibrary::~ResourceLibrary() { inForce = previous_; }

void ResourceLibrary::readTexts(std::string_view table) {
  while (!table.empty()) {
    std::string_view row = takeUpTo(table, '\n');
    const std::string_view number = takeUpTo(row, '\t');
    int id = 0;
    const auto [end, error] = std::from_chars(number.data(), number.data() + number.size(), id);
    if (error == std::errc() && end == number.data() + number.size()) texts_[id] = unescaped(takeUpTo(row, '\t'));
  }
}

std::string_view textOf(StringId id) {
  if (inForce) {
    const auto other = inForce->texts_.find(numberOf(id) - FirstText);
    if (other != inForce->texts_.end()) return other->second;
  }
  return LoadStringRes(id);
}

std::string filledText(StringId id, std::initializer_list<TextValue> values) { return fillPattern(textOf(id), values); }

DialogDescription dialogOf(DialogId id) {
  if (inForce) {
    const auto other = inForce->dialogs_.find(numberOf(id));
    if (other != inForce->dialogs_.end()) return other->second;
  }
  return describeDialog(numberOf(id));
}

BoxAnswer showBox(std::string_view text, unsigned type) {
  return ShowMessageBox(text, type, textOf(StringId::FtpLibraryTitle));
}

BoxAnswer showBox(StringId text, unsigned type) { return showBox(textOf(text), type); }

}  // namespace fv::ftppublish
