// The publication as an attachment of a new letter in the user's mail program.
#pragma once

namespace fv {

void addMailCommand();

}  // namespace fv
