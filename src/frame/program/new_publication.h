// A new, untitled publication in place of the open one.
#pragma once

#include "shared/publishing_mode.h"

namespace fv {

enum class UnsavedChanges { Ask, Drop };

// False when the user goes on with the open one.
bool ResetToUntitledPublication(UnsavedChanges changes);
bool ResetToUntitledPublication(UnsavedChanges changes, PublishingMode mode);  // which may be the other one

// What the user chose to keep, at the end or before the other way of publishing: each has page sizes and defaults of
// its own.
void saveChosenSettings();

// Asks about unsaved changes. False when the user goes on with the open publication.
bool userAgreesToClose();

// Before another one takes its place: ends what is under way in the open publication.
void leavePublication();
bool userLeavesPublication();  // once the user has agreed to close it

// Asks about files of embedded objects that are open in other programs. False when the user saves there first.
bool userGivesUpOpenFiles();

// Another publication is the open one: it is shown from its beginning, with the pointer tool, and the way of publishing
// follows it.
void publicationWasOpened();

// What is being dragged or edited ends before commands that need whole pages.
void endInteraction();

}  // namespace fv
