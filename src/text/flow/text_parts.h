// A block is the text that was written as one. Where a column ends it is cut into text objects, its parts; joined again
// they give the words that it had, to the last one.
#pragma once

#include <optional>

#include "model/frames/text_objects.h"
#include "text/flow/text_places.h"
#include "text/lines/line_records.h"

namespace fv {

// The text object goes on with the block of the one before it.
inline bool continuesBlock(const PageObject* text) { return TestFrameFlag(text, FrameFlags::Continues); }

// What a cut takes off a text object.
struct TextPart {
  StoryWords words;
  bool beginsWithParagraph = false;
  LineRun lines;  // those that may still hold, in places of these words
  PositionWords positions;
};

// The text of a field began on a line before, and would be damaged by a cut in front of this one.
bool goesOnWithField(const PageObject& text, const LineRecord& line);
// All from the start of a line on, counted from 0, leaves the text; lines up to there are known. None, and nothing
// changed, when no text would be left behind it.
std::optional<TextPart> cutText(PageObject* text, int line);
// A further part of the block as a text object of its own, in no list; and in place of what a text object held.
OwnedObject makePart(const PageObject& of, TextPart part);
void setPart(PageObject* text, TextPart part);

// Both hold the same, whatever lines were made of it.
bool samePart(const TextPart& part, const PageObject* text);

// Puts the next part's text behind this one's; the next one keeps its words, but no tracked place. False, and nothing
// changed, when they are too long for one text object.
bool appendPart(PageObject* text, const PageObject* next);
// How large the next one may be for that; and what leaves a text so that it is not larger, none when no cut serves.
int roomForPart(const PageObject* text, const PageObject* next);
std::optional<TextPart> cutToSize(PageObject* text, int size);
// What stands behind the first words becomes a further part, behind the text in its list. Nothing when no cut serves.
void splitText(PageObject* text, int size);
// The same behind a place; one in front of the end of a paragraph counts as behind that. Gives that part; none when
// nothing stands there.
PageObject* splitBehind(PageObject* text, std::int32_t place);
// The next one is freed then.
bool JoinText(PageObject* text, PageObject* next);
// Before a part is freed whose text went elsewhere.
void releaseEntryLink(const PageObject* part, const PageObject* joined);

// A text that is the last of its block: a paragraph that went on in the next one ends here.
void endLastParagraph(PageObject& text);

// The leading codes of one part were changed: another one gets the same. False when it has them already.
bool copyLeadingCodes(const PageObject* from, PageObject* to);
// Of the column in which the text stands; its lines are old when it differs.
void fitToColumn(PageObject* text, int width);

}  // namespace fv
