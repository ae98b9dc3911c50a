// The words of one text object: characters in the low byte, codes and their arguments between them, in one array
// without gaps. Copies share the array until one of them changes.
#pragma once

#include <cstddef>
#include <cstdint>
#include <initializer_list>
#include <memory>
#include <span>

namespace fv {

using StoryWord = std::uint16_t;

// The two top bits tell characters, spaces, codes with their arguments, and blocks apart.
constexpr bool isCodeWord(StoryWord word) { return (word & 0xC000) == 0x8000; }
constexpr bool isBlockWord(StoryWord word) { return (word & 0xC000) == 0xC000; }
constexpr int codeNumber(StoryWord word) { return word & 0xFF; }
constexpr int codeArguments(StoryWord word) { return word >> 8 & 15; }
constexpr StoryWord codeWord(int number, int arguments) { return StoryWord(0x8000 | arguments << 8 | number); }
// Words up to the next character or code.
constexpr int itemLength(StoryWord word) {
  return isCodeWord(word) ? 1 + codeArguments(word) : isBlockWord(word) ? 1 + (word & 0xFFF) : 1;
}

class StoryWords {
 public:
  static constexpr int MaxWords = 32767;
  static constexpr StoryWord StoryStart = 0x8001;
  static constexpr StoryWord TextStart = 0x8002;  // end of the leading codes
  static constexpr StoryWord StoryEnd = 0x8003;

  StoryWords();  // the three base words
  StoryWords(std::initializer_list<StoryWord> words);
  explicit StoryWords(std::span<const StoryWord> words);
  StoryWords(const StoryWords&) = default;
  StoryWords& operator=(const StoryWords& other);

  int size() const { return count_; }
  StoryWord operator[](int index) const { return data()[index]; }
  // Valid until the next change.
  const StoryWord* data() const { return store_.get() + first_; }
  const StoryWord* begin() const { return data(); }
  const StoryWord* end() const { return data() + count_; }

  // Replaces one word.
  void set(int index, StoryWord word);
  // The words to be changed in place; other copies keep theirs. Valid until the next change.
  StoryWord* change();

  // False, and nothing changed, when more than MaxWords would result.
  bool append(std::span<const StoryWord> words) { return insert(count_, words); }
  bool insert(int position, std::span<const StoryWord> words);
  void erase(int position, int count);
  // The first words go behind, the last ones in front of what the target holds.
  bool takeFront(int count, StoryWords& target);
  bool takeBack(int count, StoryWords& target);
  void clear();
  // Gives back free room, unless there is little of it.
  void shrink();

  // Rises at every change, so that lines made from older words are known.
  std::uint32_t version() const { return version_; }

  bool sharesWith(const StoryWords& other) const { return store_ == other.store_; }
  friend bool operator==(const StoryWords& a, const StoryWords& b);

 private:
  void makeRoom(int position, int count);

  std::shared_ptr<StoryWord[]> store_;  // with free room at both ends
  int room_ = 0;
  int first_ = 0;
  int count_ = 0;
  std::uint32_t version_ = 0;
};

}  // namespace fv
