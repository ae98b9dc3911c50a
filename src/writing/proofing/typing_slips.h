// What fingers do to a sentence in any language: words twice, blanks, capitals, brackets.
#pragma once

#include <span>
#include <string_view>
#include <vector>

#include "writing/proofing/grammar_rules.h"
#include "writing/proofing/sentence_words.h"

namespace fv {

void findTypingSlips(std::string_view sentence, std::span<const SentenceWord> words, std::string_view paragraphBefore,
                     std::vector<ProofError>& errors);

}  // namespace fv
