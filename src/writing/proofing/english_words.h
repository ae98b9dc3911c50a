// English words: which article stands before them, their other number, and what they are confused with. All but the
// word behind an article are in small letters.
#pragma once

#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace fv {

enum class Article { Either, A, An };
Article articleBefore(std::string_view word);

// Written for each other, since they sound alike.
struct ConfusedPair {
  std::string_view one, other;
  bool parserTells = true;  // else the wrong one makes a whole sentence, too
};
std::span<const ConfusedPair> confusedPairs();

// "is" of "are", "houses" of "house"; isWord tells what there is. Before it stand up to two other words.
std::vector<std::string> otherNumber(const std::string& word, std::string_view before, std::string_view beforeThat,
                                     const std::function<bool(std::string_view)>& isWord);

// What stands behind a pronoun instead of a form of be, have or do; empty when that is right, or another word.
std::string_view verbBehind(std::string_view pronoun, std::string_view verb);

}  // namespace fv
