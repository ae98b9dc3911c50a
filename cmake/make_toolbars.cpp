// Writes the toolbars that come along with the program.
#include <cstdio>

#include "bars/bar_file.h"
#include "platform/files/files.h"

int main(int count, char** arguments) {
  const fv::Session session;
  if (count == 2 && fv::replaceWholeFile(arguments[1], fv::fileOfFirstBars()) == fv::FileError::None) return 0;
  std::fprintf(stderr, "make_toolbars: the file could not be written\n");
  return 1;
}
