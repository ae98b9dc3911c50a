// Where a link leads: asked for the selection, or for one that the Hyperlink Manager lists.
#pragma once

#include "platform/desktop/windows/window.h"

namespace fv {

struct HyperlinkRecord;

enum class LinkAnswer { Kept, Changed, Removed };
// Changes the record that it is given, and nothing else.
LinkAnswer askForLink(const Window& owner, HyperlinkRecord& link);
// Kind and target; the pictures' properties stay.
void leadTo(HyperlinkRecord& link, const HyperlinkRecord& target);

void registerHyperlinksDialog();

}  // namespace fv
