// Files elsewhere on this machine that a publication names. Whoever has made it may want to have them, so they are
// shown only when the user has linked them or agrees.
#pragma once

namespace fv {

struct Publication;

// With each save.
void noteKnownLinks(Publication& publication);
// While it is opened, before anything is read from there.
void askAboutLinksElsewhere(Publication& publication);

}  // namespace fv
