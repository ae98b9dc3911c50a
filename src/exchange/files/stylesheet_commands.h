// Text styles taken from other publications and stylesheets, and saved as a stylesheet.
#pragma once

namespace fv {

bool ImportStylesCommand();
bool SaveStylesheetCommand();

void addStylesheetCommands();

}  // namespace fv
