// Files that hold only some of what a publication does: defaults, stylesheets, the Portfolio.
#pragma once

#include <functional>
#include <string>

#include "docfile/records/publication_records.h"
#include "docfile/records/record_upgrades.h"

namespace fv {

inline constexpr StoredTables NoTables{false, false, false, false, false, false,
                                       false, false, false, false, false, false};

// Into a new file, which takes the place of the old one when all went well.
FileError writeKinFile(const std::string& path, FileKind fileKind, PublicationKind kind, const StoredTables& tables,
                       const std::function<FileError(Storage& document)>& write);

// The fonts by which the stories of a file name theirs; and whether one of them had to be replaced.
class SourceFonts {
 public:
  SourceFonts(const Storage& document, SourceFile source);
  SourceFonts(const SourceFonts&) = delete;
  SourceFonts& operator=(const SourceFonts&) = delete;

  const SourceFile& source() const { return source_; }
  bool replaced() const { return replaced_; }

 private:
  FontTable fonts_;
  bool replaced_ = false;
  SourceFile source_;
};

}  // namespace fv
