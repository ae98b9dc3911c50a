// Texts that show page numbers, dates and the like, after those changed.
#pragma once

#include <cstdint>

#include "model/object_lists.h"

namespace fv {

// All fields of a text; true when it has another extent then.
bool recomposeFields(PageObject* text);
// The kinds of fields as StoryFieldKinds gives them; 0 counts as page numbers.
void recomposePageFields(ObjectList* list, std::uint32_t kinds);
// The page shown, with the kinds that wait; and all pages marked as out of date.
void RefreshPageFields();
void RefreshOutdatedFields();

enum class CachesOf { TextsWithFields = 0, AllTexts = 1 };
void ResetTextFrameCaches(CachesOf what);

}  // namespace fv
