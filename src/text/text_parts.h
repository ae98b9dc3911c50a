// A block is the text that was written as one. Where a column ends it is cut into text objects, its parts; joined again
// they give the words that it had, to the last one.
#pragma once

#include <optional>

#include "model/text_objects.h"
#include "text/line_records.h"

namespace fv {

// The text object goes on with the block of the one before it.
inline bool continuesBlock(const PageObject* text) { return TestFrameFlag(text, FrameFlags::Continues); }

// What a cut takes off a text object.
struct TextPart {
  StoryWords words;
  bool beginsWithParagraph = false;
  LineRun lines;
};

// All from the start of a line on, counted from 0, leaves the text; the lines up to there are known. None, and nothing
// changed, when nothing would be left on one of the two sides.
std::optional<TextPart> cutText(PageObject* text, int line);
// The same as a text object of its own, in no list: a further part of the block.
OwnedObject CutText(PageObject* text, int line);
OwnedObject makePart(const PageObject* of, TextPart part);
void setPart(PageObject* text, TextPart part);  // in place of what the text object held

// Both hold the same, whatever lines were made of it.
bool samePart(const TextPart& part, const PageObject* text);

// Puts the next part's text behind this one's; the next one stays as it is. False, and nothing changed, when they are
// too long for one text object.
bool appendPart(PageObject* text, const PageObject* next);
// The same before the next part's text, which takes its place in the block.
bool prependPart(TextPart& part, PageObject* next);
// The next one is gone afterwards, unless they are too long.
bool JoinText(PageObject* text, PageObject* next);

// Joins all parts of a text object's block into the first one, as far as they have room there, before the block is
// handed out or replaced as a whole. Gives the first part.
PageObject* GatherBlock(PageObject* text);

// After the leading codes of one part were changed: the others get the same.
void shareLeadingCodes(const PageObject* from, PageObject* to);

// ---- Places that stay with their word, whatever text object it goes to. A removed word gives the next one that
// stayed.

using TrackedPosition = int;
struct TextPlace {
  PageObject* text = nullptr;  // none when the text is gone
  std::int32_t word = 0;
};
TrackedPosition TrackPosition(const PageObject* text, std::int32_t word);
TextPlace PositionOf(TrackedPosition position);
void forgetPosition(TrackedPosition position);

}  // namespace fv
