// Text on the clipboard keeps the look that it had, also where new text looks otherwise.
#pragma once

#include <span>
#include <string>
#include <vector>

#include "platform/desktop/windows/clipboard.h"
#include "text/stories/text_state.h"
#include "textedit/looks/pasted_paragraphs.h"
#include "textedit/objects/paste_buffer.h"

namespace fv {

// Letters and line ends, for other programs.
std::string plainText(std::span<const StoryWord> words);

inline constexpr std::string_view SelectedTextFormat = "Folvanta Text Selection";

// Words that are selected in the edited story.
bool copyStoryText(std::span<const StoryWord> words);
// The same words, with what they need to look as they did behind text that looks as told. They may come into a
// paragraph, which stays as it is, or make paragraphs of their own, as whole ones do in front of it. Empty when nothing
// of the kind is offered.
enum class CopiedInto { Paragraph, ParagraphStart, EmptyParagraph, NewText };
std::vector<StoryWord> copiedStoryText(const DataObject& data, const TextAttributes& before, CopiedInto place);
std::vector<CopiedStyle> copiedStyles(const DataObject& data);  // one for each of its paragraphs

// How text looks that has no codes of its own: told with copied objects, and given to them where it is otherwise.
void addDefaultLook(DataObject& data);
void keepDefaultLook(const DataObject& data, PasteBuffer& objects);

}  // namespace fv
