#include "docfile/files/defaults_file.h"

#include <utility>

#include "docfile/damage_report.h"
#include "docfile/files/file_probe.h"
#include "docfile/files/first_styles.h"
#include "docfile/files/kin_files.h"
#include "docfile/preferences.h"
#include "docfile/records/element_names.h"
#include "docfile/streams/frame_table_stream.h"
#include "model/publication.h"
#include "model/standard_objects.h"
#include "model/tool_state.h"
#include "model/view_words.h"
#include "shared/command_ids.h"
#include "shared/error_codes.h"
#include "shared/error_reporter.h"
#include "shared/file_io.h"
#include "shared/message_boxes.h"
#include "shared/number_of.h"
#include "shared/paths.h"
#include "shared/settings.h"
#include "shared/storages.h"
#include "shared/string_ids.h"
#include "shared/strings.h"

namespace fv {

std::string GetDefaultsFilePath() {
  std::string names = ReadSetting("General", "DefaultsFile");
  if (names.find(',') == std::string::npos) names = "defaults.cnf,defweb.cnf";
  const std::size_t comma = names.find(',');
  return joinPath(LocalConfigFolder(), viewWords().webPublishing() ? names.substr(comma + 1) : names.substr(0, comma));
}

namespace {

// The objects that are there stay when the file's cannot be read.
bool replaceStandardObjects(const Storage& document, const SourceFile& source, Publication& publication, bool all) {
  ObjectChain before = std::move(publication.standardObjects);
  FileError error = ReadStandardObjects(document, source, publication, ElementId::Styles);
  if (error == FileError::None && all)
    error = ReadStandardObjects(document, source, publication, ElementId::StandardObjects);
  const bool read = error == FileError::None;
  FreeObjectList(read ? before : publication.standardObjects);
  if (!read) publication.standardObjects = std::move(before);
  makeStandardObjects(publication);
  FixStandardObjects(publication, source.version);
  return read;
}

bool load(Publication& publication, DefaultsPart part) {
  ProbedFile file;
  const std::string path = GetDefaultsFilePath();
  if (ProbePublicationFile(path, ProbeFlags::Defaults | ProbeFlags::Silent, file) != OpenFailure::None) return false;
  const Storage root = rootOf(file), document = openElement(root, ElementId::DocumentStorage);
  if (!document) return false;
  if (fontTable().entries.empty()) BuildFontTable(false);  // by which the file's fonts are found
  SourceFile source = file.source();
  source.startsPaperPublication = !publication.isWeb();
  const SourceFonts fonts(document, source);
  const bool all = part == DefaultsPart::All;
  ColorTable colors;
  if (all && ReadColorTable(document, source, colors, publication.isWeb()) != FileError::None) return false;
  if (!replaceStandardObjects(document, fonts.source(), publication, all)) return false;
  if (!all) return true;
  publication.colors = std::move(colors);
  if (!publication.isWeb()) publication.colors.entries[ColorTable::WebText] = {};
  FrameDefaultsSetting(true);
  EnsureStandardStyles(publication);
  numberStandardObjects(publication);
  return true;
}

// Styles that the user did not want to save stay in the file as they were. False when they cannot be read now.
bool readOwnStyles(ObjectChain& styles) {
  ProbedFile file;
  const std::string path = GetDefaultsFilePath();
  const OpenFailure failure = ProbePublicationFile(path, ProbeFlags::Defaults | ProbeFlags::Silent, file);
  if (failure != OpenFailure::None) return failure != OpenFailure::InUse;
  const Storage root = rootOf(file), document = openElement(root, ElementId::DocumentStorage);
  const SourceFonts fonts(document, file.source());
  ReadObjectList(openElement(document, ElementId::Styles), fonts.source(), styles);
  return true;
}

FileError writeStyles(Storage& document, Publication& publication, ObjectChain& styles, FontUse& fonts) {
  Storage list;
  const FileError error = CreateSubStorage(document, GetElementName(ElementId::Styles), StorageModeCode::Replace, list);
  return error == FileError::None ? WriteObjectList(list, publication, styles, ObjectChoice::All, &fonts) : error;
}

}  // namespace

bool LoadDefaultsFile(Publication& publication, DefaultsPart part, bool silent) {
  const CurrentCommandScope command(numberOf(CommandId::New));
  {
    const DamageReport report;
    if (load(publication, part)) return true;
    DamageReport::drop();  // the message below says it all
  }
  for (OwnedObject& style : firstStyles(publication)) {
    if (!FindNamedStyle(publication.standardObjects, style->name))
      AddStyle(publication.standardObjects, std::move(style));
  }
  // Before anything was saved there is no file, and the program's own defaults are good.
  const std::string path = GetDefaultsFilePath();
  if (!silent && FileExists(path))
    ShowMessageBox(formatText(StringId::DefaultsFileCannotFound, {path}), BoxOk | BoxStop);
  return false;
}

bool SaveDefaultsFile(Publication& publication, std::uint32_t what) {
  const bool styles = what & SavedSettings::ObjectStyles, defaults = what & SavedSettings::ObjectDefaults;
  if (!styles && !defaults) return true;
  if (!defaults) ReportInternalError(ErrorCode::SaveDefaultsFile6432);
  ObjectChain ownStyles;
  if (!styles && !readOwnStyles(ownStyles)) return false;
  if (!styles && ownStyles.empty()) {
    for (OwnedObject& style : firstStyles(publication)) ownStyles.append(std::move(style));
  }
  StoredTables tables = NoTables;
  tables.standardObjects = tables.colors = tables.fonts = true;
  const auto write = [&](Storage& document) {
    FontUse fonts;
    FileError error = WriteStandardObjects(document, publication, ObjectChoice::Prototypes, &fonts);
    if (error == FileError::None) {
      error = styles ? WriteStandardObjects(document, publication, ObjectChoice::Styles, &fonts)
                     : writeStyles(document, publication, ownStyles, fonts);
    }
    if (error == FileError::None) error = WriteColorTable(document, publication.colors);
    return error == FileError::None ? WriteFontTable(document, publication, &fonts) : error;
  };
  const FileError error =
      writeKinFile(GetDefaultsFilePath(), FileKind::Defaults, PublicationKind::Defaults, tables, write);
  FreeObjectList(ownStyles);
  FrameDefaultsSetting(false);
  return error == FileError::None;
}

}  // namespace fv
