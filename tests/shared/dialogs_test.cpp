// Every dialog of the program as it opens: it can be read, and nothing in it is cut off or hidden by a neighbour.
#include <gtest/gtest.h>

#include "platform/desktop/dialogs/property_sheet.h"
#include "platform/testing/answers.h"
#include "platform/testing/dialog_user.h"
#include "platform/testing/test_application.h"
#include "shared/resource_tables.h"

namespace fv {
namespace {

DialogDescription describe(int id) {
  DialogDescription description;
  std::string error;
  const TextRow* row = findDialogText(id);
  EXPECT_TRUE(row && readDialogDescription(row->text, description, error)) << id << ": " << error;
  return description;
}

TEST(Dialogs, OpenWithEverythingInSight) {
  TestApplication application;
  Answers answers;
  const auto look = [](Dialog dialog) {
    for (const std::string& fault : layoutFaults(dialog)) ADD_FAILURE() << dialog.id() << ": " << fault;
    // A number that stands twice would hide the second control from the program.
    for (const Control& control : dialog.items()) {
      const bool found = control.id() == 0 || control == dialog.item(control.id());
      EXPECT_TRUE(found) << dialog.id() << ": " << control.id() << " stands twice";
    }
    const Rect place = dialog.window().place();
    EXPECT_TRUE(place.width() <= 720 && place.height() <= 640)
        << dialog.id() << ": " << place.width() << " x " << place.height();
  };
  DialogListener listener;
  for (const TextRow& row : dialogTexts) {
    const DialogDescription description = describe(row.id);
    answers.dialog(look);
    if (description.kind == DialogKind::Page || description.kind == DialogKind::WizardPage)
      runSheet({}, {.wizard = description.kind == DialogKind::WizardPage, .pages = {row.id}, .describe = describe},
               listener);
    else
      runDialog({}, description, listener);
  }
}

}  // namespace
}  // namespace fv
