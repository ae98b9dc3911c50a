// What is wrong with one object on paper.
#pragma once

#include <vector>

#include "writing/layout_check/layout_request.h"

namespace fv {

// The numbers of their words, in the order in which they are told.
enum PaperProblem : int {
  NotOnPage = 202,
  TextLeftOver = 203,
  FrameIsEmpty = 204,
  LinesOutOfLine = 205,
  WordTooWide = 206,
  WordsFarApart = 207,
  Widow = 208,
  Orphan = 209,
  NotPrintable = 210,
};

// Of an object on the page shown. No text waits to be placed.
std::vector<LayoutProblem> paperProblems(PageObject& object, const LayoutRequest& request);

// These hold on the Web as well.
bool endsWithTextLeft(const PageObject& object);  // a frame behind which a story has more
std::vector<PageObject*> textsOfFrame(const PageObject& box);

}  // namespace fv
