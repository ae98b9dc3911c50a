#include "drawing/printing/missing_pictures.h"

#include <set>

#include "drawing/printing/eps_placement.h"
#include "model/picture_entries.h"
#include "shared/message_boxes.h"
#include "shared/paths.h"
#include "shared/session.h"
#include "shared/string_ids.h"
#include "shared/strings.h"

namespace fv {

namespace {
struct MissingPictures {
  std::set<std::string> lines;
};
std::set<std::string>& missing() { return session().part<MissingPictures>().lines; }
}  // namespace

void noteMissingPicture(const PageObject& picture) {
  const PictureEntry* entry = pictureEntryOf(&picture);
  const StringId text = isEps(picture) ? StringId::CannotFindEPSFile : StringId::CannotFindOriginalFile;
  if (entry) missing().insert(std::string(LoadStringRes(text)) + " " + GetPathFileName(entry->path));
}

void tellMissingPictures() {
  std::string text;
  for (const std::string& line : missing()) text += (text.empty() ? "" : "\n") + line;
  missing().clear();
  if (!text.empty()) ShowMessageBox(text, BoxOk | BoxWarning);
}

}  // namespace fv
