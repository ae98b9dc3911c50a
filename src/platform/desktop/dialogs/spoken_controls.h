// What screen readers hear of a control beyond its own words: the question that choices answer, the unit and the
// heading of a field, the words of a new wizard page.
#pragma once

#include <string>

class QButtonGroup;
class QWidget;

namespace fv {

struct ControlState;
struct DialogState;

void installControlAccess();  // once

std::string spokenText(QWidget* words);  // without the mark of its letter

// Asked once, not again at each of the choices.
void setQuestion(QButtonGroup& choices, QWidget* words);
void setAsked(QButtonGroup* choices, bool asked);
void describeFocused(ControlState& control);  // as it gets the focus
void namePage(const DialogState& page);       // after what it says by itself

}  // namespace fv
