// Embedded objects that somebody works with, here or in another program. What is saved there comes onto the page by
// itself, as a step that the user can take back.
#pragma once

#include <optional>
#include <string_view>

#include "platform/desktop/windows/clipboard.h"
#include "textedit/objects/paste_buffer.h"

namespace fv {

struct PageObject;
struct FileHooks;

// By double click, menu or after it was inserted. False: the user knows why it can't be.
bool openEmbedded(PageObject& object, int verb);
bool canOpenEmbedded(const PageObject& object);
bool isOpenInWindow(const PageObject& object);
// Something for it from the program, as what a template fills in; a step of its own. False: it has no use for that.
bool giveToEmbedded(PageObject& object, const DataObject& data);

// A new one of the class, which waits for its place on the page: with data it is made at once, else by the user in the
// window of its program. False when there is no such class or the data is nothing for it.
// What is made at once can come to a corner instead.
bool placeEmbedded(std::string_view classId, const DataObject& data = {}, std::optional<Point> corner = {});

// What is open elsewhere and was cut goes on there as what is pasted first, also in another publication: its file
// belongs to whoever is on a page.
void addOpenObjects(const PasteBuffer& copied, DataObject& data);
bool pasteCopied(const DataObject& data, PasteBuffer objects, std::optional<Point> corner);

// Before the publication is saved or left.
void takeEmbeddedChanges();

void connectEmbeddedSites(FileHooks& files);

}  // namespace fv
