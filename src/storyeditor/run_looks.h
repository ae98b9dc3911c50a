// The looks of letters: codes as they cross between editor and program, and what they come to on the screen.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "shared/story_signs.h"
#include "storyeditor/story_editor.h"

namespace fv::storyeditor {

// One record: letters that name it, then its value.
struct Code {
  std::string_view letters;  // of "x" also its first number, which tells the code apart
  std::string_view value;    // all behind the letters
  std::string_view whole;
};
std::vector<Code> codesIn(std::string_view text);
std::string codeText(std::string_view letters, std::string_view value);
std::string_view valueOf(std::string_view codes, std::string_view letters);  // of the last one; empty without one
// In the place of the last one of these letters, else behind all others.
void setCode(std::string& codes, std::string_view letters, std::string_view value);
void removeCode(std::string& codes, std::string_view letters);
// Only the last of each counts, but of tab stops all do.
std::string compacted(std::string_view codes);

struct Look {
  std::string codes;       // beyond those of its block
  std::string indexEntry;  // of an index mark
  std::string field;       // of a field: a 1, the list, the field
  char hyphen = 0;         // before the letter: '-' it may be broken there, 'D' never
  friend bool operator==(const Look&, const Look&) = default;
};
using LookNumber = int;  // 0 is the plain look of a block
using HeadNumber = int;  // leading codes of blocks, without the record that names the block

struct LookChange {
  std::optional<std::string> face;  // UTF-8
  std::optional<int> size;
  int sets = 0;  // of StoryStyle
  int clears = 0;
};

// Equal looks have one number, so that runs are compared and joined at a glance.
class Looks {
 public:
  explicit Looks(StoryEditorHost& host) : host_(host), looks_(1), heads_(1) { numbers_[{}] = 0; }

  LookNumber number(const Look& look);
  const Look& operator[](LookNumber look) const { return looks_[std::size_t(look)]; }
  HeadNumber headNumber(const std::string& codes);
  const std::string& head(HeadNumber head) const { return heads_[std::size_t(head)]; }

  // What it is on the screen in a block with these leading codes.
  const StoryLook& shown(HeadNumber head, LookNumber look);
  std::string fieldText(LookNumber look);

  LookNumber changed(HeadNumber head, LookNumber look, const LookChange& change);
  HeadNumber withFace(HeadNumber head, std::string_view face);
  // The same face, size and style in a block with other leading codes.
  LookNumber moved(LookNumber look, HeadNumber from, HeadNumber to);

 private:
  StoryEditorHost& host_;
  std::vector<Look> looks_;
  std::unordered_map<std::string, LookNumber> numbers_;
  std::vector<std::string> heads_;
  std::unordered_map<std::string, HeadNumber> headNumbers_;
  std::map<std::pair<HeadNumber, LookNumber>, StoryLook> shown_;
};

}  // namespace fv::storyeditor
