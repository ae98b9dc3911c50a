// Selected text is deleted and copied.
#pragma once

#include <span>

#include "text/stories/text_state.h"

namespace fv {

// One undo step, whatever texts and pages it touches. The caret stands where the text was. False without a selection.
// The index marks of a word go with it, unless another one takes its place.
enum class MarksBehind { Stay, Go };
bool DeleteTextSelection(MarksBehind marks = MarksBehind::Go);

// Around it and what comes in its place: when several columns gave up text, the others move up at the end.
class MovesUp {
 public:
  MovesUp();
  ~MovesUp();
  MovesUp(const MovesUp&) = delete;
  MovesUp& operator=(const MovesUp&) = delete;

 private:
  bool several_;
};

// Takes words out of a text and gives the place where they were. What follows keeps its look.
std::int32_t DeleteStoryRange(TextState& state, std::int32_t first, std::int32_t end);
// The caret's paragraph, which another one was joined to, keeps its alignment, indents and bullet for all its lines.
void shapeAsItBegins(const TextAttributes& whenEmpty);

// The text from a place on looks as told again.
enum class Codes { OfLetters, All };
void writeChanges(TextState& state, std::int32_t place, const TextAttributes& after, Codes which = Codes::All);

// To the clipboard. False without a selection.
bool ClipSelectionText();
bool cutTextSelection();

}  // namespace fv
