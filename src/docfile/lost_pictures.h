// Picture files that a publication names but does not hold, looked for after it was opened.
#pragma once

namespace fv {

struct PictureTable;

void CheckLinkedPictures(PictureTable& pictures);

}  // namespace fv
