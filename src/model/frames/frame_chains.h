// Chains: the frame pages of one story, linked in the order in which the text runs through them.
#pragma once

#include "model/frames/frame_pages.h"

namespace fv {

// The chain's record; a new one when none has the key.
ChainRecord& FindMasterPage(FrameTable& table, ChainKey key);
ChainRecord* chainRecord(FrameTable& table, ChainKey key);

void LinkFramePages(FrameTable& table, FrameIndex after, FrameIndex index);
void UnlinkFramePage(FrameTable& table, FrameIndex index);

// New numbers for the copy of a frame page, on that page, and the record of its chain.
enum class InitFramePage { NewChain = 1, CopyInChain = 2 };
void InitFramePageRecord(FrameTable& table, FramePage& copy, PageSlot slot, const ChainRecord* chain,
                         InitFramePage mode);

ChainKey PageMasterId(const FrameTable& table, FramePageId id);
FramePageId FindPageByMaster(const FrameTable& table, ChainKey key, int direction);  // 1 first, -1 last, 0 any used one
// The frame pages of a chain in their order. Links that disagree, form a ring or lead nowhere are mended.
std::vector<FrameIndex> placesOfChain(FrameTable& table, FramePageId id);
std::vector<FramePageId> chainOf(FrameTable& table, FramePageId id);
FramePageId firstOfChain(const FrameTable& table, FramePageId id);

// What a frame page's story looks like: one of these cases with capability bits.
struct TextTarget {
  enum : std::uint32_t {
    AloneEmpty = 2,
    FirstWithText = 4,
    AloneFits = 8,
    MiddleWithText = 0x10,
    AloneOverflows = 0x20,
    LastFits = 0x40,
    LinkedEmpty = 0x80,
    LastOverflows = 0x100,
    BehindText = 0x200,
    Cases = 0x3FE,
    MayBegin = 0x100000,
    MayBeEntered = 0x200000,
    NeedsPlacing = 0x400000,
    HoldsText = 0x1800000,
  };
};
struct TextTargetState {
  std::uint32_t state = 0;
  FrameIndex index;
  FramePageId target;  // the last frame page of the chain that holds text, else its first
};
TextTargetState GetTextTargetState(const Publication& publication, FrameIndex index);

}  // namespace fv
