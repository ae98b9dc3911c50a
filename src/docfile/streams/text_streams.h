// Text objects in their streams: ruled lines, retries and words follow the block.
#pragma once

#include "docfile/records/record_upgrades.h"
#include "docfile/streams/font_streams.h"
#include "model/objects/objects.h"
#include "platform/files/bytes.h"

namespace fv {

enum class TextRead {
  Whole,
  Mended,  // words were missing or not sound: the story ends behind its last sound one
  Failed,
};
TextRead readTextParts(ByteReader& from, const SourceFile& source, PageObject& text);
void writeTextParts(ByteWriter& to, const PageObject& text);

// With a code for the font that the text has in this publication, when it names none.
StoryWords withOwnFont(const PageObject& text);

// Those that its codes name, or only those that something is seen of.
enum class StoryFonts { Named, Seen };
void MarkStoryFonts(const PageObject& text, FontUse& use, StoryFonts which = StoryFonts::Named);

// On the pasteboard a text has no neighbours in other frames.
struct TextLinks {
  ObjectId next;
  ObjectId previous;
};
TextLinks linksWithinFrame(const PageObject& text);
void CutFrameLinksToOtherPages(PageObject* text);

}  // namespace fv
