// New embedded objects: the dialog that offers them, the commands for some classes, and what a double click opens.
#pragma once

namespace fv {

struct FrameHooks;
struct MenuFacts;

void addEmbeddedFacts(MenuFacts& facts);
void connectObjectInsertion(FrameHooks& hooks);

}  // namespace fv
