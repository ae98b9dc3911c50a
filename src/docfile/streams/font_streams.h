// The tables of fonts, of printers' fonts and of hyperlinks.
#pragma once

#include <span>
#include <vector>

#include "docfile/records/record_upgrades.h"
#include "model/stories/hyperlinks.h"
#include "platform/files/compound_file.h"
#include "text/fonts/font_table.h"

namespace fv {

struct Publication;

// The faces that stories use, by their numbers.
class FontUse {
 public:
  void add(std::uint16_t face);
  void add(std::span<const std::uint16_t> pageFontList);
  bool has(std::uint16_t face) const { return face < used_.size() && used_[face]; }
  // As a page keeps it: how many there are, then their numbers upwards.
  std::vector<std::uint16_t> CompactFontList() const;

 private:
  std::vector<bool> used_;
};

// Writes the fonts that are used, also by the pages that are not in memory; without a use all of them.
FileError WriteFontTable(Storage& document, Publication& publication, const FontUse* use);
FileError ReadFontTable(const Storage& document, Publication& publication);
// Of a file whose objects join the open publication.
FileError ReadFontTable(const Storage& document, FontTable& table);

// This system has no fonts that belong to a printer. Those of a file from elsewhere are kept for it.
FileError WritePrinterFontTable(Storage& document, Publication& publication);
FileError ReadPrinterFontTable(const Storage& document, Publication& publication);

enum class HyperlinkOwner : std::uint16_t { Publication = 1, Portfolio = 2 };
// Writes the records that MarkUsedHyperlinks has marked for the owner.
FileError WriteUrlTable(Storage& document, Publication& publication,
                        HyperlinkOwner owner = HyperlinkOwner::Publication);
FileError ReadUrlTable(const Storage& document, const SourceFile& source, Publication& publication);

}  // namespace fv
