// The server that has templates. The program has no connection to one: a local imitation, which only tests turn on,
// takes a folder of this machine for the server's, and takes the time that a slow line would.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/files/folders.h"

namespace fv {

enum class StringId : int;

void imitateInternet(bool on);
bool hasInternetAccess();

// Numbers that the system's network functions give.
enum InternetError : int {
  NoInternetError = 0,
  UnableToComplete = 997,
  InternetTimeout = 12002,
  NameNotResolved = 12007,
  CannotConnect = 12029,
};

int OpenInternetSession();
int ConnectInternetServer(const std::string& folder);  // where the server has its files
int CloseInternetConnection();
int CloseInternetSession();

// Names may hold "*" and "?".
std::vector<FileInfo> FindInternetFiles(const std::string& pattern);
// Into a file that is there. False when the server has none of that name, or the disk is full.
bool GetInternetFile(const std::string& remote, const std::string& local);

std::string FormatInternetError(int error);
void ShowInternetError(StringId message, int error);

}  // namespace fv
