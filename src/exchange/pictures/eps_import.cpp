/*
 * Turns an EPS file into a picture entry from what readEpsFile reports: a type code, a natural
 * size, and the file's DOS date and time.
 */
#include "exchange/pictures/eps_import.h"

#include "model/doors.h"
#include "platform/files/eps_files.h"
#include "shared/inches.h"
#include "shared/system_services.h"

namespace fv {

std::optional<PictureEntry> EpsImport(const std::string& path) {
  constexpr int PointTwips = 20;
  const std::optional<EpsFile> file = readEpsFile(path);
  if (!file) return std::nullopt;
  PictureEntry entry;
  entry.path = path;
  entry.formatName = "y";
  // A metafile preview comes before a header, so a file with both counts as EpsWithMetafile.
  entry.pictureType = file->metafilePreview ? PictureTypeCode::EpsWithMetafile
                      : file->header        ? PictureTypeCode::EpsWithHeader
                                            : PictureTypeCode::PlainEps;
  entry.width = entry.height = 1;
  // A width of 72 points goes in as 1440 at TwipsPerInch, so one pixel stands for one twip.
  const Size natural = SizePictureFromPixels(file->width() * PointTwips, file->height() * PointTwips, TwipsPerInch);
  entry.naturalWidth = natural.width;
  entry.naturalHeight = natural.height;
  const DosTime time = GetFileDosTime(path);
  entry.fileDate = time.date, entry.fileTime = time.time;
  return entry;
}

}  // namespace fv
