#include "docfile/files/stylesheets.h"

#include "docfile/files/file_probe.h"
#include "docfile/files/kin_files.h"
#include "docfile/records/element_names.h"
#include "docfile/streams/frame_table_stream.h"
#include "model/publication.h"
#include "shared/message_boxes.h"
#include "shared/progress_meter.h"
#include "shared/string_ids.h"

namespace fv {

bool SaveStylesheet(Publication& publication, const std::string& path) {
  const ProgressScope progress(StringId::SavingStylesheet);
  StoredTables tables = NoTables;
  tables.standardObjects = tables.fonts = true;
  const auto write = [&](Storage& document) {
    FontUse fonts;
    const FileError error = WriteStandardObjects(document, publication, ObjectChoice::Styles, &fonts);
    return error == FileError::None ? WriteFontTable(document, publication, &fonts) : error;
  };
  return writeKinFile(path, FileKind::Stylesheet, PublicationKind::Stylesheet, tables, write) == FileError::None;
}

bool ImportStylesheet(const std::string& path, ObjectChain& styles) {
  ProbedFile file;
  if (ProbePublicationFile(path, ProbeFlags::StylesheetOrPublication, file) != OpenFailure::None) return false;
  const Storage root = rootOf(file), document = openElement(root, ElementId::DocumentStorage);
  const SourceFonts fonts(document, file.source());
  const Storage list = openElement(document, ElementId::Styles);
  if (!list || ReadObjectList(list, fonts.source(), styles) != FileError::None) return false;
  int number = styles.size();
  for (PageObject& style : styles) {
    style.isStyle = true;
    style.id = ObjectId(number--);
  }
  if (fonts.replaced()) ShowMessageId(StringId::ImportedStylesUseFonts, BoxWarning);
  return true;
}

}  // namespace fv
