// What is wrong with an object or a page on the Web.
#pragma once

#include <set>
#include <vector>

#include "writing/layout_check/layout_request.h"

namespace fv {

// The numbers of their words, in the order in which they are told.
enum WebProblem : int {
  LooksAreLost = 202,
  FontIsLost = 203,
  TextOverlaps = 204,
  TextIsTurned = 205,
  TextIsCropped = 206,
  LargePicture = 207,
  LargeGroup = 208,
  NotOnWebPage = 209,
  CroppedOverlaps = 210,
  WebTextLeftOver = 211,
  CroppedToOutline = 212,
  BlankAtTop = 220,
  NotReached = 221,
  PageTooWide = 222,
  PageTooHigh = 223,
  PageTooLarge = 224,
};

// Of an object on the page shown.
std::vector<LayoutProblem> webProblems(PageObject& object, const LayoutRequest& request);
// A text of its own, or those of a frame on its page.
std::vector<PageObject*> webTexts(PageObject& object);
bool isLargePicture(const Rect& bounds);  // takes long to come

// Those to which links lead from the first one, from page to page.
std::set<PageNumber> pagesReached();
std::vector<LayoutProblem> webPageProblems(PageNumber shown, const std::set<PageNumber>& reached);
std::vector<LayoutProblem> pageSizeProblems();  // of all pages together

}  // namespace fv
