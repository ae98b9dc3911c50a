// What typing does to the story.
#pragma once

#include "storyeditor/editor.h"

namespace fv::storyeditor {

void typeLetter(Editor& editor, char letter, bool straightQuote = false);
void typeEnter(Editor& editor, bool lineBreak);
void typeBackspace(Editor& editor);
void typeDelete(Editor& editor);
void deleteLine(Editor& editor);

void tellLettersLost(Editor& editor);  // once; the status line lies behind this window

void deleteSelection(Editor& editor);  // the caret then stands in its place
// For text that ends so. A double click selects the blanks behind a word with it, and a third one the end of the
// paragraph; what takes the place needs them.
void makeRoomFor(Editor& editor, char lastLetter);
// A mark with its look: a field or an index entry.
void insertMark(Editor& editor, char mark, const Look& look);
// Quotes become those that the user would have got by typing the text at a place of a block.
std::string withTypedQuotes(const Editor& editor, const Block& block, int at, std::string_view text);
// What takes the place of a letter looks like it; its hyphen, its field and its index entry go.
LookNumber lookForReplacement(const Editor& editor, Place first);
// In place of a range, in the look of its first letter.
Place replaceText(Editor& editor, const Range& range, std::string_view text);

}  // namespace fv::storyeditor
