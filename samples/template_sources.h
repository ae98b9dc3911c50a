// What templates are made of, and a procedure for each of them.
#pragma once

#include <string>
#include <string_view>

#include "pages.h"

namespace fv::samples {

struct TemplateSources {
  std::string own;      // the folder of drawings and texts that only templates have
  std::string clipart;  // that from which their choices offer pictures
  std::string target;

  std::string drawing(std::string_view name) const;
  std::string picture(std::string_view name) const;
  std::string text(std::string_view name) const;
  std::string file(std::string_view name) const;  // to be made
};

bool makeTownNews(const TemplateSources& sources);
bool makeThreePanels(const TemplateSources& sources);
bool makeBirthdayCard(const TemplateSources& sources);
bool makeWallCalendar(const TemplateSources& sources);
bool makeSummerConcert(const TemplateSources& sources);
bool makeLetterhead(const TemplateSources& sources);
bool makeClubPages(const TemplateSources& sources);

inline constexpr double PageWidth = 595.3, PageHeight = 841.9;  // of A4, in points

inline constexpr int Bold = TextStyleFlags::Bold, Italic = TextStyleFlags::Italic;
}  // namespace fv::samples
