// What other programs and folders drop on the page: a picture file becomes a picture, all else what pasting makes of
// it. While it is dragged, the rulers show where it would stand.
#pragma once

namespace fv {

struct PageViewParts;

void connectDropping(PageViewParts& view);

}  // namespace fv
