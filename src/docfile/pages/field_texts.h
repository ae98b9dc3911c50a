// What the text fields of stories show: the number of their page, dates and times, and what the publication's file
// tells of it.
#pragma once

#include <string>

#include "docfile/records/field_codes.h"
#include "model/shown_page.h"

namespace fv {

struct PageObject;
struct Publication;
struct ShownPage;

// The text is the one that holds the field; none in a dialog.
std::string FieldText(const ShownPage& shown, const PageObject* text, int list, int field, FieldMode mode);

// False when the list that it names is closed, lost or another one. What it showed is all that is left of it then.
bool isFieldKnown(Publication* publication, int list, int field);

// The letters show the values of that record, on all pages in memory and on those whose fields are marked as out of
// date, or of none any more (-1), wherever they stand.
void showMergeRecord(Publication& publication, int record);

}  // namespace fv
