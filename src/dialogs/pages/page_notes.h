// The notes that users pin onto pages: read, written and thrown away.
#pragma once

namespace fv {

void registerPageNotes();  // with the command that makes a new one

}  // namespace fv
