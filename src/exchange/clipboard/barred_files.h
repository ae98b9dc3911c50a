// Files that a publication names and the user does not want read stay unread where its objects are pasted.
#pragma once

#include "platform/desktop/windows/clipboard.h"

namespace fv {

void addBarredFiles(DataObject& data);
void keepFilesBarred(const DataObject& data);

}  // namespace fv
