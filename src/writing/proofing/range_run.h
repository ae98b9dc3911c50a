// A check or search goes through the text that it was asked for, in the open story editor.
#pragma once

#include "platform/desktop/dialogs/dialog.h"
#include "writing/proofing/proof_options.h"

namespace fv {

class RangeRun {
 public:
  void begin(const CheckRange& range, PassUnit unit);
  // Where the text is used up: on from the start of the story, when the user wants it, or with the next one. False: all
  // is done.
  bool goOn(const Dialog& asking);
  void repeat();  // all of it again, also in stories that were left
  void stopAsking() { asked_ = true; }

 private:
  CheckRange range_;
  bool asked_ = false;
};

}  // namespace fv
