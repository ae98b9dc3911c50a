// Filters turn files of other programs into text that can be read here. The settings of the machine list them.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "platform/desktop/dialogs/file_chooser.h"
#include "platform/files/bytes.h"
#include "shared/string_ids.h"

namespace fv {

struct TextFilter {
  std::string name;
  std::string library;
  std::vector<FileType> types;
};
const std::vector<TextFilter>& textFilterList();

std::vector<std::string> GetFilterNames();
int GetCurrentFilter();  // -1: there is none
void SelectFilter(int filter);
bool IsFilterReady(int filter);  // false: the program behind it is not installed

int GetCurrentFileType();  // of the current filter, as chosen last
void SetCurrentFileType(int type);

// A file as text or Rich Text Format. What a program has converted is kept until another file comes.
struct ReadableText {
  std::vector<std::uint8_t> bytes;
  int percent = 100;  // of the file: the user wants no more
  StringId error = {};
  bool wasEnded = false;  // by the user
  bool hadPictures = false;
};
ReadableText readTextFile(const std::string& path);

}  // namespace fv
