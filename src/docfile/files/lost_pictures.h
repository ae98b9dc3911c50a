// Picture files that a publication names but does not hold, looked for after it was opened.
#pragma once

namespace fv {

struct Publication;

// True when the user has shown where one of them is, which nobody should ask him again.
bool CheckLinkedPictures(Publication& publication);

}  // namespace fv
