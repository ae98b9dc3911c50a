#pragma once

namespace fv {

// The pages on which a template asks for words, pictures, months and the colors of a Web site.
void registerTemplateQuestions();

}  // namespace fv
