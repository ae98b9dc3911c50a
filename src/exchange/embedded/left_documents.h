// Embedded documents that other programs go on with after this one was killed, or has ended in the meantime. Each has a
// note in the folder of the working files, which is locked as long as this program runs.
#pragma once

#include <string>

#include "platform/files/files.h"
#include "platform/files/folders.h"

namespace fv {

class DocumentNote {
 public:
  DocumentNote() = default;
  // A file in a folder of its own, as it stands in the publication.
  explicit DocumentNote(const std::string& file);
  void take(const FileStamp& state);  // the publication has got the file as it was then
  void drop();                        // nobody will look for the file

 private:
  std::string path_, head_;
  File lock_;
};

// Programs keep a hidden file beside the one that they have open, to lock others out.
bool isLockedElsewhere(const std::string& folder);

// What was saved since then is put beside its publication, and the folders go.
void keepLeftDocuments();

}  // namespace fv
