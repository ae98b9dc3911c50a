// What the next print job is to do: set by the print dialogs, kept as long as the program runs.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "model/types.h"
#include "platform/desktop/dialogs/printer_chooser.h"

namespace fv {

// Stored with schemes and settings.
struct PrintFlags {
  enum : std::uint32_t {
    Spot = 0x2,
    Process = 0x4,
    SpotAsProcess = 0x8,
    ToFile = 0x10,
    Booklet = 0x20,
    Thumbnails = 0x40,  // with one page to a sheet: reduced to fit
    Tiles = 0x80,
    OpiComments = 0x100,
    OverprintBlack = 0x200,
    KnockOut = 0x400,
    Trapping = 0x800,
    CropMarks = 0x2000,
    MarksBySeparation = 0x4000,
    FileInformation = 0x8000,
    InformationBySeparation = 0x10000,
    FilePerPlate = 0x100000,
    JobRunning = 0x200000,
    Collate = 0x1000000,
    FullPictures = 0x2000000,
    FullTurnedPictures = 0x4000000,
    NoPictures = 0x8000000,
    Separations = Spot | Process
  };
};

struct SeparationValues {  // angles and frequencies: cyan, magenta, yellow, black
  std::array<float, 4> angles{15, 75, 0, 45};
  std::array<float, 4> frequencies{60, 60, 60, 60};
  float magentaInCyan = 0, yellowInMagenta = 0;
  float blackGeneration = 100, blackRemoval = 100;
  int largestTrap = 10;  // twips
  float trapPercent = 5;
  int textTrap = 5, smallestTrappedText = 480;  // twips
  std::string paperType = "Custom";
  friend bool operator==(const SeparationValues&, const SeparationValues&) = default;
};

struct PrintState {
  std::uint32_t flags = PrintFlags::FullPictures | PrintFlags::FullTurnedPictures;
  SeparationValues separations;
  PrinterChoice printer;
  bool turned = false;            // its paper the other way round, for the next job alone
  std::vector<PageNumber> pages;  // in the order of printing
  int copies = 1;
  int scale = 100;
  int thumbnails = 1;   // to a sheet
  int tileOverlap = 0;  // twips

  bool has(std::uint32_t any) const { return flags & any; }
  void set(std::uint32_t bits, bool on) { flags = on ? flags | bits : flags & ~bits; }
};
PrintState& printState();

// The choices of the print dialogs are for the publication's pages. Until the scope ends only the printer holds.
class PlainPrinting {
 public:
  PlainPrinting();
  ~PlainPrinting();
  PlainPrinting(const PlainPrinting&) = delete;
  PlainPrinting& operator=(const PlainPrinting&) = delete;

 private:
  PrintState before_;
};

}  // namespace fv
