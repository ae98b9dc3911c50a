#include "exchange/import_commands.h"

#include <algorithm>
#include <optional>

#include "exchange/file_dialog.h"
#include "frame/command_table.h"
#include "model/frame_chains.h"
#include "platform/files/code_page.h"
#include "platform/files/files.h"
#include "shared/command_ids.h"
#include "shared/message_boxes.h"
#include "shared/settings.h"
#include "shared/string_ids.h"
#include "shared/strings.h"
#include "text/smart_quotes.h"
#include "textedit/object_editing.h"
#include "textedit/text_import.h"

namespace fv {

// ---- Text files

static std::u32string wideLetters(Bytes content, bool highFirst) {
  std::u32string letters;
  for (std::size_t i = 2; i + 1 < content.size(); i += 2) {
    const char32_t unit = highFirst ? content[i] << 8 | content[i + 1] : content[i + 1] << 8 | content[i];
    const bool isSecondHalf =
        unit >= 0xDC00 && unit < 0xE000 && !letters.empty() && letters.back() >= 0xD800 && letters.back() < 0xDC00;
    if (isSecondHalf) {
      letters.back() = 0x10000 + ((letters.back() - 0xD800) << 10) + (unit - 0xDC00);
    } else {
      letters.push_back(unit);
    }
  }
  return letters;
}

static std::u32string lettersOf(Bytes content) {
  constexpr char32_t Unreadable = 0xFFFD, ByteOrderMark = 0xFEFF;
  if (content.size() >= 2 && content[0] + content[1] == 0xFE + 0xFF) return wideLetters(content, content[0] == 0xFE);
  std::u32string letters = charactersOfUtf8({reinterpret_cast<const char*>(content.data()), content.size()});
  if (letters.starts_with(ByteOrderMark)) letters.erase(0, 1);
  if (letters.find(Unreadable) == std::u32string::npos) return letters;
  letters.clear();
  for (const std::uint8_t code : content) letters.push_back(characterOfCode(code));
  return letters;
}

static void joinSingleLines(std::u32string& letters) {
  std::u32string joined;
  for (std::size_t i = 0; i < letters.size(); ++i) {
    if (letters[i] != U'\n') {
      joined.push_back(letters[i]);
      continue;
    }
    const std::size_t end = std::min(letters.find_first_not_of(U'\n', i), letters.size());
    if (end - i > 1) {
      joined.append(end - i - 1, U'\n');
    } else if (end < letters.size() && !joined.ends_with(U' ')) {
      joined.push_back(U' ');
    }
    i = end - 1;
  }
  letters = std::move(joined);
}

std::string textOfFile(Bytes content, bool joinLines) {
  std::u32string letters = lettersOf(content);
  if (letters.find(U'\0') != std::u32string::npos) return {};
  for (std::size_t i = 0; i < letters.size(); ++i) {
    if (letters[i] == U'\r') letters[i] = i + 1 < letters.size() && letters[i + 1] == U'\n' ? U'\0' : U'\n';
  }
  std::erase_if(letters, [](char32_t letter) { return letter < U' ' && letter != U'\n' && letter != U'\t'; });
  while (letters.ends_with(U'\n')) letters.pop_back();
  if (joinLines) joinSingleLines(letters);
  return utf8OfCharacters(letters);
}

// ---- The command

namespace {

constexpr const char *ImportOptions = "Import/Export Options", *LineIsParagraph = "AutoParagraphing";

bool joinsLines() { return ReadSetting(ImportOptions, LineIsParagraph) == "OFF"; }

class TextFileListener : public FileListener {
  enum Item : int { RetainFormat = 1041, IgnoreReturns = 1042 };
  bool opening(Dialog dialog) override {
    dialog_ = dialog;
    dialog.item(RetainFormat).enable(false);  // plain text has none
    dialog.item(IgnoreReturns).check(joinsLines());
    return true;
  }
  bool accepts(FileChooser&) override {
    WriteSetting(ImportOptions, LineIsParagraph, dialog_.item(IgnoreReturns).checked() == 1 ? "OFF" : "ON");
    return true;
  }

  Dialog dialog_;
};

}  // namespace

// Append, replace, or nothing when the user gives up.
static std::optional<ImportPlace> placeInStory(FramePageId frame) {
  ImportPlace place{.frame = frame};
  if (!(GetTextTargetState(FindPageIndex(frame)).state & TextTarget::HoldsText)) return place;
  SetMessageButtonText(BoxAnswer::Yes, StringId::Replace);
  SetMessageButtonText(BoxAnswer::No, StringId::Append);
  const BoxAnswer answer =
      ShowMessageId(StringId::SelectedFramePartStory, BoxYesNoCancel | BoxQuestion | BoxSecondDefault);
  if (answer != BoxAnswer::Yes && answer != BoxAnswer::No) return std::nullopt;
  place.replaces = answer == BoxAnswer::Yes;
  return place;
}

static std::string withTypographicQuotes(const std::string& text) {
  if (!typingOptions().smartQuotes) return text;
  std::string result;
  std::uint8_t before = ' ';
  for (const char character : text) {
    const auto byte = std::uint8_t(character);
    const std::uint8_t quote = SmartQuoteConvert(byte, before);
    result += quote == byte ? std::string(1, character) : utf8OfLatin(std::string(1, char(quote)));
    before = byte < 0x80 ? quote : 'x';  // a part of a letter
  }
  return result;
}

static TextSource sourceOf(const std::string& path) {
  const std::size_t most = std::size_t(programOptions().longestImport) * 1024;
  File file;
  if (openFile(path, FileAccess::Read, FileLock::Shared, file) != FileError::None) return {};
  std::vector<std::uint8_t> content(most + 1);
  std::size_t count = 0;
  const FileError error = readFile(file, content, count);
  const std::uint64_t size = fileSize(file);
  if (error != FileError::None) return {};
  const bool tooLarge = count > most;
  content.resize(std::min(count, most));
  if (tooLarge) {
    while (!content.empty() && content.back() >= 0x80) content.pop_back();  // half a letter would spoil the others
  }
  const std::string text = textOfFile(content, joinsLines());
  if (text.empty()) return {};
  TextSource source = fromPlainText(withTypographicQuotes(text));
  if (!tooLarge) return source;
  source.tooLarge = [] { return true; };
  source.percent = [most, size, percent = source.percent] { return int(std::uint64_t(percent()) * most / size); };
  return source;
}

static void importTextFile() {
  const FramePageId frame = framePageOf(selectedRecord());
  std::optional<ImportPlace> place;
  if (isFrame(frame) && !(place = placeInStory(frame))) return;
  FileRequest request = fileRequest(FileDialogKind::ImportText);
  request.types = {fileType(StringId::AllTextFiles, "txt"), allFiles()};
  TextFileListener listener;
  const std::string path = runFileDialog(request, listener);
  if (path.empty()) return;
  rememberFolder(WorkFolder::TextImport, path);
  const TextSource source = sourceOf(path);
  if (!source.read) {
    ShowMessageId(StringId::NotATextFile, BoxOk | BoxWarning);
  } else if (place) {
    importText(source, *place);
  } else {
    choosePlaceForText([source](const ImportPlace& chosen) {
      const std::optional<ImportPlace> into = isFrame(chosen.frame) ? placeInStory(chosen.frame) : chosen;
      if (into) importText(source, *into);
    });
  }
}

void addImportCommands() { addCommands({{CommandId::ImportText, importTextFile}}); }

}  // namespace fv
