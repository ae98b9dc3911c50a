#include "docfile/files/kin_files.h"

#include "docfile/files/file_probe.h"
#include "docfile/records/element_names.h"
#include "docfile/streams/font_streams.h"
#include "shared/storages.h"

namespace fv {

FileError writeKinFile(const std::string& path, FileKind fileKind, PublicationKind kind, const StoredTables& tables,
                       const std::function<FileError(Storage& document)>& write) {
  FileReplacement file(path);
  FileError error = file.error();
  Storage root, document;
  if (error == FileError::None) error = CreateStorageFile(file.path(), StorageModeCode::Replace, root);
  if (error == FileError::None) {
    error = CreateSubStorage(root, GetElementName(ElementId::DocumentStorage), StorageModeCode::Replace, document);
  }
  if (error == FileError::None) error = write(document);
  Publication head;
  head.kind = kind;
  if (error == FileError::None) error = WritePublicationRecord(document, head, tables);
  if (error == FileError::None) error = writeFileInfo(root, {.kind = fileKind, .saveMarker = SaveMarker});
  if (error == FileError::None) error = CommitStorage(root);
  document.close();
  root.close();
  return error == FileError::None ? file.commit() : error;
}

SourceFonts::SourceFonts(const Storage& document, SourceFile source) : source_(source) {
  if (ReadFontTable(document, fonts_) == FileError::None) source_.fonts = &fonts_;
  source_.fontsReplaced = &replaced_;
}

}  // namespace fv
