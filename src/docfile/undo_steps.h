// Steps that the user can take back, newest first. A command records a step before it changes anything; each page that
// comes into use while that step is the newest is kept in it once.
#pragma once

#include <string>

#include "model/objects.h"

namespace fv {

enum class StringId : int;
struct Publication;
struct ShownPage;

enum class UndoOperation : int {
  Clear = 0,
  HasStep = 1,  // asks only
  SavePage = 2,
  Undo = 3,
  Record = 4,
  ForgetSavedPages = 5,
  Trim = 8,  // after the number of steps was changed in the options
  Rename = 11,
  UndoQuietly = 103,  // nothing is painted, and no edit begins
};
// The name is one of the texts that begin with Undo; its "%s" takes the name of a kind of object: that of the kind
// given for a creation, else that of the selection.
bool UndoControl(ShownPage& shown, UndoOperation operation, StringId name = {},
                 ObjectKindCode kind = ObjectKindCode::None);

void savePageForUndo(Publication& publication, PageSlot slot);  // when a command visits it
void keepStylesForUndo(Publication& publication);  // and colors, before a command changes them within its step

// Rises with each step that is recorded, so that a change can tell whether its step is still the newest; 0 without one.
std::uint32_t newestUndoStep(const Publication& publication);
std::uint32_t undoneStep(const Publication& publication);  // the one that is being taken back, or was last

// Nothing happens when another one has become the newest.
void dropUndoStep(Publication& publication, std::uint32_t step);
// Whether all that the newest step would bring back is there already.
bool isNewestStepEmpty(const Publication& publication);

std::string undoMenuText(const Publication* publication);

// Nothing is recorded while it lives.
class UndoPause {
 public:
  UndoPause();
  ~UndoPause();
  UndoPause(const UndoPause&) = delete;
  UndoPause& operator=(const UndoPause&) = delete;

 private:
  bool before_;
};

int undoLimit();
void setUndoLimit(int steps);  // at least 1

}  // namespace fv
