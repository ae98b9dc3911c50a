// From the start to the first page: the start page, templates with their questions, set-up, demos, tips.
#pragma once

namespace fv {

void registerStartDialogs();

}  // namespace fv
