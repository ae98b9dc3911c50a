// Operations of this folder that name no publication and no page: they hand the open publication, or the page shown, to
// the function of the same name. While nothing is open they do nothing and give none.
#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "model/types.h"

namespace fv {

struct DefaultText;
struct PageObject;
struct StoryPlace;
struct TaggedLine;
struct TextPlace;
enum class FlowFault;
enum class TrackedPosition : int;
enum class ViewUpdate;

// ---- Frames

bool LinkFrames(FramePageId source, FramePageId target);
void UnlinkFrames(FramePageId page);
bool DropFramePage(FramePageId page, int flags);
bool DropFramePage(const PageObject* box, int flags);
bool IsChainWhollyAffected(FramePageId page);
bool ShiftPageFrames(FramePageId page, int column);  // none: the selected frame
bool UpdatePageBoxObjects(FrameIndex index, int flags);
FramePageId FollowPageChain(FramePageId page);
std::int64_t OverflowHeight(FramePageId page);
FlowFault CheckStoryFlow(ChainKey chain);

// ---- Texts

PageObject* loadedText(ObjectId id);
PageObject* loadedText(const StoryPlace& place);
PageObject* lastTextOfStory(FramePageId page);
TextPlace findPlace(const StoryPlace& place);
TrackedPosition TrackPosition(const StoryPlace& place);
StoryPlace trackedPlace(TrackedPosition position);
TextPlace PositionOf(TrackedPosition position);
void forgetPosition(TrackedPosition position);
void bringBack(const StoryPlace& place);
DefaultText& defaultText();
void InitDefaultTextAttributes(bool replaceMissingFont);
TaggedLine ParseAttributeLine(std::string_view line);

// ---- Placing

void QueueFrameReflow(ObjectId text);
void QueuePageReflow(FramePageId page);
void queueFramesAt(const std::vector<Rect>& places);
void queueTextsAroundMasters();
bool RunPendingReflow(ViewUpdate update);

// ---- Fields

void refreshFieldsInView(std::uint32_t kinds);
void RefreshPageFields();  // with the kinds that wait
void RefreshOutdatedFields();

}  // namespace fv
