// Breaks words as a test says: "hy-phen-ate", and "Schiffahrt>Schiff-fahrt" where a break changes the letters.
#pragma once

#include <map>

#include "platform/files/hyphenation.h"

namespace fv {

class ScriptedHyphenator : public Hyphenator {
 public:
  ScriptedHyphenator(std::initializer_list<std::string_view> words) {
    for (const std::string_view word : words) {
      const std::size_t arrow = word.find('>');
      if (arrow == std::string_view::npos) {
        const ChangedSpelling plain = read(word);
        words_[plain.word].points |= plain.points;
      } else {
        words_[std::string(word.substr(0, arrow))].changed.push_back(read(word.substr(arrow + 1)));
      }
    }
  }

  WordBreaks breaks(std::string_view word) override {
    const auto found = words_.find(std::string(word));
    return found == words_.end() ? WordBreaks() : found->second;
  }

  std::string originalSpelling(std::string_view changedWord, BreakPoints points) override {
    for (const auto& [word, breaks] : words_) {
      for (const ChangedSpelling& changed : breaks.changed) {
        if (changed.word == changedWord && (changed.points & points)) return word;
      }
    }
    return {};
  }

 private:
  static ChangedSpelling read(std::string_view hyphenated) {
    ChangedSpelling spelling;
    for (const char letter : hyphenated) {
      if (letter == '-') {
        spelling.points |= breakAfter(int(spelling.word.size()));
      } else {
        spelling.word += letter;
      }
    }
    return spelling;
  }

  std::map<std::string, WordBreaks> words_;
};

}  // namespace fv
