// One look for every control: buttons, fields, lists, menus, scroll bars, tabs, tooltips.
#pragma once

namespace fv {

// Once, after the toolkit has started and before the first window.
void installControlStyle();

}  // namespace fv
