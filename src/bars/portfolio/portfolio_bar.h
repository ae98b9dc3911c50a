// The Portfolio's bar: pictures of all designs, and their names. A design is dragged from here to the page, an object
// from the page to here.
#pragma once

#include <string>

#include "platform/desktop/windows/canvas.h"

namespace fv {

class BarField;

Canvas createPreviews(const Canvas& bar);  // which owns it
const BarField& designNames();

int chosenDesign();  // its number; 0: none
void chooseDesign(int number);
void showDesigns();  // anew, after they changed

// Asked for on the bar's menu, and kept with it.
enum class PortfolioChoice { PromptsForName, ConfirmsDelete };
int& portfolioChoice(PortfolioChoice choice);

// For the page, on which objects are dragged.
bool isPointerOverPortfolio();
void dropOnPortfolio(bool copy);

}  // namespace fv
