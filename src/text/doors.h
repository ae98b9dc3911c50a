// Operations of this folder that name no publication and no page: they hand the open publication, or the page shown, to
// the function of the same name.
#pragma once

#include <vector>

#include "model/types.h"

namespace fv {

struct PageObject;
struct StoryPlace;
enum class FlowFault;
enum class ViewUpdate;

bool LinkFrames(FramePageId source, FramePageId target);
void UnlinkFrames(FramePageId page);
bool DropFramePage(FramePageId page, int flags);
bool DropFramePage(const PageObject* box, int flags);
FlowFault CheckStoryFlow(ChainKey chain);

PageObject* loadedText(ObjectId id);  // the working copy of the edited one
PageObject* loadedText(const StoryPlace& place);
void refreshFieldsInView(std::uint32_t kinds);  // of the page shown and the one beside it
void RefreshOutdatedFields();
bool placeShownFirst(ViewUpdate update);

}  // namespace fv
