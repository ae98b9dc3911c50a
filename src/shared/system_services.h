// What the program asks of the system around it: keys held now, temporary files, the Web browser, help, screens.
#pragma once

#include <string>
#include <string_view>

#include "platform/desktop/windows/events.h"
#include "platform/files/folders.h"

namespace fv {

// At the time of the event being handled. While a tour plays everything reads as up.
bool SafeGetKeyState(Key key);
bool SafeGetKeyState(MouseButton button);

// Files of one run, in a folder that only this user can open and that goes when the program ends. Number 0 makes an
// empty file; another number names the file that got it. An empty path: none could be made.
struct TempFile {
  int number = 0;
  std::string path;
};
TempFile MakeTempFileName(std::string_view prefix = {}, int number = 0);
std::string MakeTempFileNameLike(std::string_view sourcePath, std::string_view extension);
void dropTempFile(const std::string& path);  // nobody waits for the disk
void dropTempFiles();                        // for an end without the usual steps

DosTime GetFileDosTime(const std::string& path);  // of the last change; 0, 0 without such a file

// Web and file addresses and paths of files; what has no scheme and is no file is a place on the Web. Without an
// address: whether the desktop has a program for Web pages.
bool LaunchWebBrowser(std::string_view address = {});

enum class HelpCommand : int { Topic = 1, Quit = 2, Contents = 3, Index = 11, Search = 261 };
bool ShowHelpTopic(HelpCommand command, int topic = 0);  // false: no help is installed
bool hasHelpTopic(int topic);                            // else its place is taken by the contents
std::string helpFile(std::string_view name);             // its path; empty: it is not installed

// Scanners are served by a program that Folvanta doesn't have; the user is told so.
bool AcquireScannedImage();
void SelectScannerSource();

Rect GetFullScreenArea();  // of the screen with the main window, without the panels of the desktop
bool IsRectOnScreen(const Rect& rect);

// How often the program reminds its user of its Web site.
int GetWebVisitDays();
void SetWebVisitDays(int days);

}  // namespace fv
