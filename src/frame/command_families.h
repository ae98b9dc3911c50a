// The commands of the menus by subject; each call adds its handlers to the table.
#pragma once

#include <span>
#include <string>

#include "model/story_words.h"

namespace fv {

void addFileCommands();
void addEditCommands();
void addViewCommands();
void addDisplayCommands();
void addZoomCommands();
void addPageCommands();
void addPageSizeCommands();
void addToolsCommands();
void addInsertCommands();
void addHelpCommands();
void addArrangeCommands();
void addAttributeCommands();
void addTextCommands();
void addStyleCommands();

// Letters and line ends, for other programs.
std::string plainText(std::span<const StoryWord> words);
// To the clipboard, as plain text.
bool copyStoryText(std::span<const StoryWord> words);

// What is being edited ends before most commands of the File menu.
void HandleFileCommand(int command);

// Also a percentage. The menu item of the zoom carries the tick.
void HandleZoomCommand(int commandOrPercent);
// The pointer, the whole spread, nothing selected.
void ResetViewToFullPage();
// Both do nothing while the window is as always. Escape asks for them.
void EndPrintPreview();
void EndCleanUpView();

}  // namespace fv
