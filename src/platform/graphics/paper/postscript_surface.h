// Drawing as PostScript that any printer of level 3 turns into the same page: fonts come along as outlines of
// the glyphs used, and raw text of the program may stand in between.
#pragma once

#include <memory>
#include <string>

#include "platform/graphics/paper/page_document.h"

namespace fv {

struct PostScriptOptions {
  std::string title;
  bool encapsulated = false;         // one page to be placed in others
  RectF boundingBox = {0, 0, 0, 0};  // points from the lower left of the sheet, bottom before top; empty: the sheet
};

// The file appears whole, under its name, when the document is finished.
std::unique_ptr<PageDocument> makePostScriptDocument(const std::string& path, const PageFormat& format,
                                                     const PostScriptOptions& options = {});

// Raw text has painted there, in device pixels. Nobody can mix with what only the printer sees: soft pictures above it
// print as dots, between which it shows.
void notePaintedByText(Surface& surface, const Rect& area);

}  // namespace fv
