// English sentences: words that do not agree, confused words, "a" and "an".
#pragma once

#include <span>
#include <string_view>
#include <vector>

#include "writing/proofing/grammar_rules.h"
#include "writing/proofing/sentence_words.h"

namespace fv {

bool hasEnglishParser();  // opened when it is first asked
void findEnglishErrors(std::string_view sentence, std::span<const SentenceWord> words, std::vector<ProofError>& errors);

}  // namespace fv
