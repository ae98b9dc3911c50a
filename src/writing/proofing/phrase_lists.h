// Phrases that can be said better, from a list for each language.
#pragma once

#include <span>
#include <string_view>
#include <vector>

#include "writing/proofing/grammar_rules.h"
#include "writing/proofing/sentence_words.h"

namespace fv {

void findPhrases(std::string_view sentence, std::span<const SentenceWord> words, std::vector<ProofError>& errors);

}  // namespace fv
