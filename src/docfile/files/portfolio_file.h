// The Portfolio: a file of designs with their pictures, colors and frames, which are taken into the open publication.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "model/shown_page.h"
#include "platform/files/folders.h"

namespace fv {

struct ShownPage;

struct PortfolioState {
  std::string path;               // of the current file
  std::optional<FileStamp> seen;  // the state of it that this program has read or written
  // One an entry: its category, a tab, then what the bar needs to know of it; at most 49 bytes.
  std::vector<std::string> categories;
  bool merging = false;
  bool saving = false;
  bool silent = false;
  bool modified = false;
};
PortfolioState& portfolioState();

enum class PortfolioPart { All, CategoriesOnly };
bool LoadPortfolioFile(ShownPage& shown, const std::string& path, PortfolioPart part = PortfolioPart::All);
bool SavePortfolio(ShownPage& shown, const std::string& path);
// By another program, whose designs would be lost if it was saved.
bool portfolioWasChanged();
// Before a publication is stored: what has moved from its pages to the Portfolio would stand in no file until the end
// of the program. Without a sign or a word: a Portfolio that has no name, or that others have changed, waits for the
// user.
void saveChangedDesigns(ShownPage& shown);
// The one that was open last.
void openAtStart(const std::string& portfolio);
void LoadStartupPortfolio(ShownPage& shown);

}  // namespace fv
