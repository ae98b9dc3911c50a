// Texts that show page numbers, dates and the like, after those changed.
#pragma once

#include <cstdint>

#include "model/object_lists.h"

namespace fv {

// The kinds of fields as StoryFieldKinds gives them.
inline constexpr std::uint32_t PageNumberFields = 1, AllFields = ~0u;

// Gives the fields of a text, or of all texts of a page, their present values.
void refreshFields(PageObject& text, std::uint32_t kinds);
// 0 counts as page numbers.
void recomposePageFields(ObjectList* list, std::uint32_t kinds);

// The page shown and the one beside it; the first with the kinds that wait.
void RefreshPageFields();
void refreshFieldsInView(std::uint32_t kinds);
// All pages marked as out of date.
void RefreshOutdatedFields();

// A text of a master page stands on several pages, and is to be drawn on this one.
void showFieldsOf(PageObject& text, PageSlot page);

enum class CachesOf { TextsWithFields = 0, AllTexts = 1 };
void ResetTextFrameCaches(CachesOf what);

}  // namespace fv
