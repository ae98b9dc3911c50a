#include "writing/story_recovery.h"

#include <algorithm>
#include <charconv>

#include "docfile/working_file.h"
#include "platform/files/files.h"
#include "platform/files/folders.h"

namespace fv {

// The first line: page, text, what is done with it (the number of a command) and how it came there.
static constexpr int NewStory = 6107, WholeStory = 21;

bool saveStory(const SavedStory& story) {
  const std::string path = GetStoryTransferFileName();
  if (path.empty()) return false;
  const std::string all = std::to_string(story.page.value) + ',' + std::to_string(story.text.value) + ',' +
                          std::to_string(NewStory) + ',' + std::to_string(WholeStory) + '\n' + story.state;
  return replaceWholeFile(path, Bytes(reinterpret_cast<const std::uint8_t*>(all.data()), all.size())) ==
         FileError::None;
}

std::optional<SavedStory> findSavedStory() {
  static constexpr std::size_t LongestHeader = 64;
  const std::string path = GetStoryTransferFileName();
  std::vector<std::uint8_t> bytes;
  if (path.empty() || !fileExists(path) || readWholeFile(path, bytes) != FileError::None) return std::nullopt;
  const auto headerEnd = std::find(bytes.begin(), bytes.begin() + std::min(bytes.size(), LongestHeader), '\n');
  if (headerEnd == bytes.end() || *headerEnd != '\n') return std::nullopt;
  const std::string header(bytes.begin(), headerEnd);
  int numbers[2] = {};
  const char *at = header.data(), *end = at + header.size();
  for (int& number : numbers) {
    at = std::from_chars(at, end, number).ptr;
    if (at != end) ++at;
  }
  SavedStory story;
  story.page = PageNumber{std::int16_t(numbers[0])};
  story.text = ObjectId{decltype(ObjectId::value)(numbers[1])};
  story.state.assign(headerEnd + 1, bytes.end());
  return story;
}

void removeSavedStory() {
  const std::string path = GetStoryTransferFileName();
  if (!path.empty() && fileExists(path)) removeFile(path);
}

}  // namespace fv
