// Objects that belong to no page, with all that they need to stand on one again: those that were copied, or came from
// the clipboard.
#pragma once

#include <optional>
#include <vector>

#include "model/frames/frame_pages.h"
#include "model/objects/objects.h"
#include "model/stories/hyperlinks.h"

namespace fv {

// With the numbers that they had where they come from.
struct PasteBuffer {
  struct Frame {
    FramePage page;
    std::optional<ChainRecord> chain;
  };

  PasteBuffer() = default;
  PasteBuffer(PasteBuffer&&) = default;
  ~PasteBuffer();  // what is left of it no longer uses its pictures

  std::vector<OwnedObject> objects;  // in drawing order; texts in frames in the order of their story
  std::vector<OwnedObject> outlines;
  std::vector<Frame> frames;
  HyperlinkTable hyperlinks;
};

// Of a frame whose story goes on in frames that are not copied.
enum class StoryPart { Copied, LeftOut };
// An object of the page shown with its members, texts, outlines and links.
PasteBuffer copyObjects(PageObject* source, StoryPart part);

// The wrap word as it is stored, also of texts in frames, around which nothing flows.
std::uint16_t storedWrap(const PageObject& object);
// Text flows only around what has an outline.
void agreeWithOutlines(const PasteBuffer& buffer);

// Objects with what they consist of: no texts in frames, no boxes that hold line and fill of others, no members.
std::vector<PageObject*> outermostObjects(const std::vector<PageObject*>& objects);

// Onto the page shown, above everything else, where they stood. Gives the outermost ones; texts are still to be placed.
std::vector<PageObject*> insertObjects(PasteBuffer buffer);

// In the middle of the view, or with the top left corner there, and selected, as one undo step.
bool pasteObjects(PasteBuffer buffer, std::optional<Point> corner = {});

}  // namespace fv
