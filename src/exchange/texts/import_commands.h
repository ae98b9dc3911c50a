// Files that are brought into the publication.
#pragma once

namespace fv {

// Where returns end no paragraph, the lines of a file are joined up to the next empty one.
struct TextImportOptions {
  bool keepsLook = true;
  bool ignoresReturns = false;
};
TextImportOptions textImportOptions();
void keepTextImportOptions(const TextImportOptions& options);

void addImportCommands();

}  // namespace fv
