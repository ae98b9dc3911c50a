// Fields in texts that were copied.
#pragma once

namespace fv {

struct PageObject;

// Each publication keeps words that its fields show, as the name of a newsletter. Where this one has others, a text
// from elsewhere keeps what it shows as letters.
void keepFieldTexts(PageObject& text);

}  // namespace fv
