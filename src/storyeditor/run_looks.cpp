#include "storyeditor/run_looks.h"

#include <algorithm>
#include <charconv>

namespace fv::storyeditor {

static bool isSmallLetter(char letter) { return letter >= 'a' && letter <= 'z'; }

std::vector<Code> codesIn(std::string_view text) {
  std::vector<Code> codes;
  for (std::size_t at = text.find(sign::CodeStart); at < text.size(); at = text.find(sign::CodeStart, at)) {
    const std::size_t end = text.find(sign::CodeEnd, at);
    if (end == std::string_view::npos) break;
    const std::string_view inside = text.substr(at + 1, end - at - 1);
    std::size_t letters = 0;
    while (letters < inside.size() && isSmallLetter(inside[letters])) ++letters;
    if (inside.starts_with('g')) letters = 1;  // its value may be a letter
    if (inside.starts_with("x ")) letters = std::min(inside.size(), inside.find(' ', 2));
    codes.push_back({inside.substr(0, letters), inside.substr(letters), text.substr(at, end + 1 - at)});
    at = end + 1;
  }
  return codes;
}

std::string codeText(std::string_view letters, std::string_view value) {
  return sign::CodeStart + std::string(letters) + std::string(value) + sign::CodeEnd;
}

static const Code* lastOf(const std::vector<Code>& codes, std::string_view letters) {
  const auto found =
      std::find_if(codes.rbegin(), codes.rend(), [&](const Code& code) { return code.letters == letters; });
  return found == codes.rend() ? nullptr : &*found;
}

std::string_view valueOf(std::string_view codes, std::string_view letters) {
  const std::vector<Code> all = codesIn(codes);
  const Code* code = lastOf(all, letters);
  return code ? code->value : std::string_view();
}

void setCode(std::string& codes, std::string_view letters, std::string_view value) {
  const std::vector<Code> all = codesIn(codes);
  const Code* code = lastOf(all, letters);
  const std::string text = codeText(letters, value);
  if (!code) {
    codes += text;
  } else {
    codes.replace(std::size_t(code->whole.data() - codes.data()), code->whole.size(), text);
  }
}

void removeCode(std::string& codes, std::string_view letters) {
  std::string left;
  for (const Code& code : codesIn(codes)) {
    if (code.letters != letters) left += code.whole;
  }
  codes = std::move(left);
}

std::string compacted(std::string_view codes) {
  const std::vector<Code> all = codesIn(codes);
  std::string left;
  for (const Code& code : all) {
    if (code.letters == "ta" || lastOf(all, code.letters) == &code) left += code.whole;
  }
  return left;
}

LookNumber Looks::number(const Look& look) {
  std::string key;
  if (look != Look()) key = look.codes + '\0' + look.indexEntry + '\0' + look.field + '\0' + look.hyphen;
  const auto [known, isNew] = numbers_.try_emplace(key, LookNumber(looks_.size()));
  if (isNew) looks_.push_back(look);
  return known->second;
}

HeadNumber Looks::headNumber(const std::string& codes) {
  if (codes.empty()) return 0;
  const auto [known, isNew] = headNumbers_.try_emplace(codes, HeadNumber(heads_.size()));
  if (isNew) heads_.push_back(codes);
  return known->second;
}

const StoryLook& Looks::shown(HeadNumber head, LookNumber look) {
  const auto [known, isNew] = shown_.try_emplace({head, look});
  if (isNew) known->second = host_.lookOfCodes(heads_[std::size_t(head)] + looks_[std::size_t(look)].codes);
  return known->second;
}

std::string Looks::fieldText(LookNumber look) {
  const std::string_view value = looks_[std::size_t(look)].field;
  int numbers[3] = {};
  const char* at = value.data();
  for (int& number : numbers) {
    while (at != value.data() + value.size() && *at == ' ') ++at;
    at = std::from_chars(at, value.data() + value.size(), number).ptr;
  }
  return numbers[0] == 1 ? host_.textOfField(numbers[1], numbers[2]) : std::string();
}

LookNumber Looks::changed(HeadNumber head, LookNumber look, const LookChange& change) {
  const StoryLook now = shown(head, look);
  Look other = looks_[std::size_t(look)];
  const int style = (now.style | change.sets) & ~change.clears;
  if (style != now.style) setCode(other.codes, "s", std::to_string(style));
  if (change.face && *change.face != now.face) {
    if (const int font = host_.fontNumber(*change.face); font >= 0) setCode(other.codes, "f", std::to_string(font));
  }
  if (change.size && *change.size != now.size) setCode(other.codes, "p", std::to_string(*change.size));
  return number(other);
}

HeadNumber Looks::withFace(HeadNumber head, std::string_view face) {
  const int font = host_.fontNumber(face);
  if (font < 0) return head;
  std::string codes = heads_[std::size_t(head)];
  setCode(codes, "f", std::to_string(font) + (valueOf(codes, "f").ends_with('*') ? "*" : ""));
  return headNumber(codes);
}

LookNumber Looks::moved(LookNumber look, HeadNumber from, HeadNumber to) {
  if (from == to) return look;
  const StoryLook before = shown(from, look), now = shown(to, look);
  if (before == now) return look;
  return changed(to, look, {before.face, before.size, before.style, now.style & ~before.style});
}

}  // namespace fv::storyeditor
