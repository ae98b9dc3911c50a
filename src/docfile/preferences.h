// The options that are kept between runs. What another part of the program works with stands there: views and modes in
// ViewWords, units in the measurement settings, page sizes in their table.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "shared/publishing_mode.h"

namespace fv {

enum class WorkFolder {  // where dialogs start
  Publications,
  PictureImport,
  Templates,
  Stylesheets,
  AddressLists,
  WebSites,
  Portfolios,
  PictureExport,
  PrintFiles,
  TextImport,
  Count,
};
enum class FileExtension { Publication, Template, Stylesheet, Portfolio, AddressList, WorkingFile, Count };

enum class WorkaroundLevel { None = 0, Some = 1, All = 2 };

struct SavedSettings {
  enum : std::uint32_t {
    Preferences = 1,
    PageSizeAndMargins = 2,
    ObjectDefaults = 4,  // these two stand in the defaults file
    ObjectStyles = 8,
    RememberedPageSize = 0x80000000,
  };
};

struct ProgramOptions {
  // Saving and opening
  std::array<std::string, std::size_t(WorkFolder::Count)> folders;
  std::array<std::string, std::size_t(FileExtension::Count)> extensions;
  int autosaveMinutes = 10;  // 0: off
  std::uint32_t preferenceBits = 511;
  std::uint32_t saveSettings = SavedSettings::Preferences;
  int saveSettingsNumber = 15;
  bool deletePictureCopiesAtEnd = true;
  bool deletePictureCopiesWhenUnused = false;
  int embedPicturesBelow = -256;    // K; 0 and below: all
  unsigned longestImport = 100000;  // K

  // Editing
  bool smartQuotes = true;
  bool paragraphsInPastedText = true;
  int proofReadingOption = 0;
  int gridSnapEvery = 2;  // ruler marks; 0: objects do not snap to the grid
  std::uint32_t layoutOptions = 0;
  std::uint32_t contentOptions = 0;
  char contentsLeader = ' ';
  char indexLeader = ' ';

  // Display
  int clearScreen = 246;
  bool fullPictures = true;
  bool fullTurnedPictures = true;
  int fastBitmapLimit = 16384;    // K; negative: always at full resolution
  int textBitmapBelow = 288;      // points
  int editedTextBitmapBelow = 0;  // twips

  // Printing
  int polyPolygons = 3;  // 1 on the screen, 2 on paper
  WorkaroundLevel pixelWorkaround = WorkaroundLevel::None;
  WorkaroundLevel cutoutWorkaround = WorkaroundLevel::All;
  bool turnedTextAsPicture = false;
  bool landscapeTurnedRight = false;
  bool recolourOneBitPictures = false;
  int epsHeader = 3;
  std::uint32_t printOptions = 0;

  // Help and hints
  std::array<std::uint8_t, 8> hintsShown{};  // a bit each
  std::string helpFile;
  int nextWebPicture = 1;
};
ProgramOptions& programOptions();
inline bool savesSettingsOnExit() { return programOptions().preferenceBits & 4; }

// Both once, when the program starts: the first before there is a window.
void ReadInterfaceSettings();
void LoadPreferences();

// A sum of SavedSettings. The defaults file is written by its own procedure with the same sum.
void SaveSettings(std::uint32_t what);
// Folders, hints and the like, which are kept whatever the user chose to save.
void SaveExitSettings();

void SaveCustomPageSizes();
// Page size and margins of a new publication.
void ReadPageDefaults();

struct ReplacedFont {
  std::string name;
  std::string face;
};
std::vector<ReplacedFont> ReadFontMap();

}  // namespace fv
