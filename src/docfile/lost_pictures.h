// Picture files that a publication names but does not hold, looked for after it was opened.
#pragma once

namespace fv {

struct Publication;

void CheckLinkedPictures(Publication& publication);

}  // namespace fv
