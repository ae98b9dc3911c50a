/*
 * Asks Qt's MIME database and the desktop's icon theme what a file is. Kind names and icons go by
 * the file name alone, so the file needn't exist; the test for programs takes a path and may read
 * contents. Icons stay in a map while the process runs, and the program's own picture stands in
 * where the theme has none.
 */
#include "platform/desktop/dialogs/file_kinds.h"

#include <QFileInfo>
#include <QIcon>
#include <QMimeDatabase>
#include <QPixmap>
#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <tuple>

#include "platform/desktop/look/icons.h"
#include "platform/desktop/look/theme.h"
#include "platform/graphics/pixels/qt_values.h"

namespace fv {

namespace {

QMimeType kindOf(std::string_view fileName) {
  return QMimeDatabase().mimeTypeForFile(toQt(fileName), QMimeDatabase::MatchExtension);
}

QIcon desktopIcon(std::string_view fileName, bool folder) {
  if (folder) return QIcon::fromTheme("folder");
  const QMimeType kind = kindOf(fileName);
  return QIcon::fromTheme(kind.iconName(), QIcon::fromTheme(kind.genericIconName()));
}

}  // namespace

std::string fileKindName(std::string_view fileName) {
  const QMimeType kind = kindOf(fileName);
  return kind.isDefault() ? std::string() : fromQt(kind.comment());
}

bool isProgramFile(const std::string& path) {
  static constexpr std::array Programs = {"application/x-executable",  // scripts are of this kind, too
                                          "application/x-pie-executable",
                                          "application/x-sharedlib",
                                          "application/x-desktop",
                                          "application/x-java",
                                          "application/x-java-archive",
                                          "application/x-java-jnlp-file",
                                          "application/x-msi",
                                          "application/x-ms-dos-executable",
                                          "application/vnd.microsoft.portable-executable",  // its newer name
                                          "application/x-ms-shortcut",
                                          "application/x-bat",
                                          "text/vbscript"};
  const QFileInfo file(toQt(path));
  bool isKnown = false;
  for (const auto match : {QMimeDatabase::MatchExtension, QMimeDatabase::MatchContent}) {
    const QMimeType kind = QMimeDatabase().mimeTypeForFile(file, match);
    // A type derived from a listed one counts too, and either pass is enough: a program named like
    // a text is still found by its contents.
    if (std::ranges::any_of(Programs, [&](const char* program) { return kind.inherits(program); })) return true;
    isKnown |= !kind.isDefault();
  }
  // The permission to execute decides just for files that neither pass could place.
  return !isKnown && file.isExecutable();
}

const Image& fileKindIcon(std::string_view fileName, bool folder, int side, double scale) {
  using Key = std::tuple<std::string, int, bool>;
  static std::map<Key, Image> found;  // none: the desktop has no icon
  const int pixels = int(std::lround(side * scale));
  const std::size_t point = fileName.rfind('.');
  // "a.png" is kept under ".png", "Makefile" under its whole name, a folder under "/".
  const std::string ending(folder ? "/" : point == fileName.npos ? fileName : fileName.substr(point));
  // With size and darkness in the key, another scale or theme is looked up afresh: side 16 at
  // scale 1.5 asks for 24 pixels.
  const auto [place, isNew] = found.try_emplace({ending, pixels, theme().dark});
  if (isNew) {
    const QIcon icon = desktopIcon(fileName, folder);
    if (!icon.isNull()) place->second = fromQt(icon.pixmap(QSize(pixels, pixels), 1.0).toImage());
  }
  // An empty image stays in the map too, so the theme isn't asked again for the same key. Entries
  // of a map don't move, so returned references outlast later insertions.
  if (!place->second.isNull()) return place->second;
  return iconImage(folder ? "folder" : "file", side, theme()[Role::TextSoft], scale);
}

}  // namespace fv
