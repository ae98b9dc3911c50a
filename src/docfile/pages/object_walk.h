// All objects of the publication, wherever they are: on its pages, on the master pages, on the pasteboard, and texts
// for which no frame has room. Not those of the Portfolio.
#pragma once

#include <functional>

#include "model/objects/object_lists.h"
#include "model/shown_page.h"

namespace fv {

enum class StringId : int;
struct ShownPage;

enum class ObjectWalk { Looking, Changing };
// Until a visit answers true, which is then the answer. A page is read when it has to be, and let go again when it was
// only looked at: to write each one that changed takes longer than the change. The prompt stands beside the progress.
bool walkObjects(ShownPage& shown, ObjectWalk purpose, StringId prompt,
                 const std::function<bool(ObjectChain& objects)>& visit);

}  // namespace fv
