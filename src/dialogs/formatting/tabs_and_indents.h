// Tabs & Indents of the selected text, as numbers and on a ruler.
#pragma once

namespace fv {

void registerTabsAndIndents();

}  // namespace fv
