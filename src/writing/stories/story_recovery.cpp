#include "writing/stories/story_recovery.h"

#include <algorithm>
#include <charconv>

#include "docfile/doors.h"
#include "platform/files/files.h"
#include "platform/files/folders.h"
#include "shared/story_signs.h"

namespace fv {

// The first line: page, object, kind, and whether the text runs through frames.
static constexpr int ThroughFrames = 21;

bool saveStory(const SavedStory& story) {
  const std::string path = GetStoryTransferFileName();
  if (path.empty()) return false;
  const int way = story.kind == StoryKind::Story && story.object ? ThroughFrames : 0;
  std::string all;
  for (const int number : {int(story.page.value), int(story.object.value), int(story.kind), way}) {
    all += (all.empty() ? "" : ",") + std::to_string(number);
  }
  all += '\n' + story.state;
  if (File made; !fileExists(path)) createPrivateFile(path, made);  // nobody else reads it, also once it is replaced
  return replaceWholeFile(path, asBytes(all)) == FileError::None;
}

// Where it was written is lost with a damaged first line, what was written is not.
static std::optional<SavedStory> storyWithoutPlace(const std::vector<std::uint8_t>& bytes) {
  const auto text = std::ranges::find(bytes, sign::CodeStart);
  if (text == bytes.end()) return std::nullopt;
  SavedStory story;
  story.state = '\n' + std::string(text, bytes.end());  // nor is it known where the caret stood
  return story;
}

std::optional<SavedStory> findSavedStory() {
  static constexpr std::size_t LongestHeader = 64;
  const std::string path = GetStoryTransferFileName();
  std::vector<std::uint8_t> bytes;
  if (path.empty() || !fileExists(path) || readWholeFile(path, bytes) != FileError::None) return std::nullopt;
  const auto headerEnd = std::find(bytes.begin(), bytes.begin() + std::min(bytes.size(), LongestHeader), '\n');
  const std::string header(bytes.begin(), headerEnd);
  int numbers[4] = {}, read = 0;
  const char *at = header.data(), *end = at + header.size();
  for (int& number : numbers) {
    const auto [behind, error] = std::from_chars(at, end, number);
    read += error == std::errc();
    at = behind == end ? end : behind + 1;
  }
  if (headerEnd == bytes.end() || *headerEnd != '\n' || read < 4) return storyWithoutPlace(bytes);
  SavedStory story;
  story.page = PageNumber{std::int16_t(numbers[0])};
  story.object = ObjectId{decltype(ObjectId::value)(numbers[1])};
  if (numbers[2] == int(StoryKind::Story)) story.kind = StoryKind::Story;
  story.state.assign(headerEnd + 1, bytes.end());
  return story;
}

void removeSavedStory() {
  const std::string path = GetStoryTransferFileName();
  if (!path.empty() && fileExists(path)) removeFile(path);
}

}  // namespace fv
