#pragma once

namespace fv {

struct PageObject;

// For a group that has just been taken apart: text that ran around it runs around its members.
void giveWrapToMembers(PageObject& group);

}  // namespace fv
