// Designs of pre-printed paper, as the settings name them for each paper size, and the one that shows behind the pages.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "drawing/pages/page_paper.h"
#include "model/pages/page_table.h"

namespace fv {

struct PaperSides {
  std::string front, back;  // files; without a back both sides look like the front
  bool isMade() const;      // or the design is not for pages that lie this way
};

struct PaperDesign {
  std::string name;  // as publications keep it
  PaperSides tall, wide;
  std::string description;

  const PaperSides& of(bool widePages) const { return widePages ? wide : tall; }
  // Whether its wide pictures stand for it, where pages lie like this.
  bool showsWide(bool widePages) const { return of(widePages).isMade() == widePages; }
};

bool hasWidePages(const PageTable& pages);
std::string paperSizeName(const PageTable& pages);
std::vector<PaperDesign> paperDesigns(const PageTable& pages);  // of its paper size
const PaperDesign* findPaperDesign(const std::vector<PaperDesign>& designs, std::string_view name);
PaperBackground paperPictures(const PaperSides& sides);  // the user may be asked for a disc

// Behind the pages lies what the publication asks for. When that changes, or its pages do, it is read once the present
// handler has returned.
void refreshPaperDesign();

}  // namespace fv
