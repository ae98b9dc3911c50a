#include "platform/files/machine.h"

#include <malloc.h>

#include <cinttypes>
#include <cstdio>
#include <fstream>
#include <limits>

namespace fv {

std::uint64_t availableMemory() {
  std::uint64_t kilobytes = std::numeric_limits<std::uint64_t>::max() / 1024;
  FILE* facts = std::fopen("/proc/meminfo", "re");
  if (!facts) return kilobytes * 1024;
  char line[128];
  while (std::fgets(line, sizeof line, facts)) {
    if (std::sscanf(line, "MemAvailable: %" SCNu64, &kilobytes) == 1) break;
  }
  std::fclose(facts);
  return kilobytes * 1024;
}

void returnLargeBlocksAtOnce() {
  mallopt(M_MMAP_THRESHOLD, 4 << 20);
  mallopt(M_TRIM_THRESHOLD, 16 << 20);  // what is smaller may stay for a while
}

std::string machineRun() {
  std::string id;
  std::ifstream("/proc/sys/kernel/random/boot_id") >> id;
  return id;
}

}  // namespace fv
