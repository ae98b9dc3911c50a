#include "model/stories/story_words.h"

#include <algorithm>
#include <cassert>
#include <functional>
#include <new>

namespace fv {

static constexpr StoryWord BaseWords[] = {StoryWords::StoryStart, StoryWords::TextStart, StoryWords::StoryEnd};

// All empty stories share one array.
static const std::shared_ptr<StoryWord[]>& baseStore() {
  static const std::shared_ptr<StoryWord[]> store = [] {
    auto words = std::make_shared<StoryWord[]>(std::size(BaseWords));
    std::ranges::copy(BaseWords, words.get());
    return words;
  }();
  return store;
}

StoryWords::StoryWords() : store_(baseStore()), room_(std::size(BaseWords)), count_(std::size(BaseWords)) {}

StoryWords::StoryWords(std::initializer_list<StoryWord> words) : StoryWords(std::span(words.begin(), words.size())) {}

StoryWords::StoryWords(std::span<const StoryWord> words)
    : store_(std::make_shared<StoryWord[]>(words.size())),
      room_(int(words.size())),
      count_(std::min(int(words.size()), MaxWords)) {
  std::copy_n(words.begin(), count_, store_.get());
}

StoryWords& StoryWords::operator=(const StoryWords& other) {
  const bool same = store_ == other.store_ && first_ == other.first_ && count_ == other.count_;
  if (same) return *this;
  store_ = other.store_;
  room_ = other.room_;
  first_ = other.first_;
  count_ = other.count_;
  ++version_;
  return *this;
}

bool operator==(const StoryWords& a, const StoryWords& b) {
  if (a.count_ != b.count_) return false;
  return a.data() == b.data() || std::equal(a.begin(), a.end(), b.begin());
}

StoryWord* StoryWords::change() {
  if (store_.use_count() > 1) {
    auto own = std::make_shared_for_overwrite<StoryWord[]>(count_);
    std::copy_n(data(), count_, own.get());
    store_ = std::move(own);
    room_ = count_;
    first_ = 0;
  }
  ++version_;
  return store_.get() + first_;
}

void StoryWords::set(int index, StoryWord word) {
  assert(index >= 0 && index < count_);
  if ((*this)[index] != word) change()[index] = word;
}

// Opens a gap of count words at the position, by moving the shorter side where there is room on that side.
void StoryWords::makeRoom(int position, int count) {
  const int behind = room_ - first_ - count_;
  const bool moveFront = position < count_ - position;
  StoryWord* words = store_.get() + first_;
  if (store_.use_count() == 1 && (moveFront ? first_ : behind) >= count) {
    if (moveFront) {
      std::move(words, words + position, words - count);
      first_ -= count;
    } else {
      std::move_backward(words + position, words + count_, words + count_ + count);
    }
  } else {
    const int total = count_ + count, spare = std::max(8, total / 4);
    auto larger = std::make_shared_for_overwrite<StoryWord[]>(total + 2 * spare);
    std::copy_n(words, position, larger.get() + spare);
    std::copy_n(words + position, count_ - position, larger.get() + spare + position + count);
    store_ = std::move(larger);
    room_ = total + 2 * spare;
    first_ = spare;
  }
  count_ += count;
  ++version_;
}

bool StoryWords::insert(int position, std::span<const StoryWord> words) {
  assert(position >= 0 && position <= count_);
  if (words.empty()) return true;
  if (words.size() > std::size_t(MaxWords - count_)) return false;
  try {
    if (std::less_equal<>()(data(), words.data()) && std::less<>()(words.data(), end())) {  // our own
      const StoryWords copy(words);
      return insert(position, std::span(copy.data(), std::size_t(copy.size())));
    }
    makeRoom(position, int(words.size()));
  } catch (const std::bad_alloc&) {
    return false;
  }
  std::copy_n(words.data(), words.size(), store_.get() + first_ + position);  // at one go, as ranges are not
  return true;
}

void StoryWords::erase(int position, int count) {
  assert(position >= 0 && count >= 0 && position + count <= count_);
  if (count == 0) return;
  if (position == 0 || position + count == count_) {  // the array itself stays as it is
    if (position == 0) first_ += count;
    ++version_;
  } else {
    StoryWord* words = change();
    if (position < count_ - position - count) {
      std::move_backward(words, words + position, words + position + count);
      first_ += count;
    } else {
      std::move(words + position + count, words + count_, words + position);
    }
  }
  count_ -= count;
}

bool StoryWords::takeFront(int count, StoryWords& target) {
  if (!target.append(std::span(data(), std::size_t(count)))) return false;
  erase(0, count);
  return true;
}

bool StoryWords::takeBack(int count, StoryWords& target) {
  if (!target.insert(0, std::span(data() + count_ - count, std::size_t(count)))) return false;
  erase(count_ - count, count);
  return true;
}

void StoryWords::clear() { *this = StoryWords(); }

void StoryWords::shrink() {
  if (room_ - count_ <= count_ / 8 + 16 || store_.use_count() > 1) return;
  auto smaller = std::make_shared_for_overwrite<StoryWord[]>(count_);
  std::copy_n(data(), count_, smaller.get());
  store_ = std::move(smaller);
  room_ = count_;
  first_ = 0;
}

}  // namespace fv
