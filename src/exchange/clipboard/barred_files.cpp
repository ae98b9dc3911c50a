#include "exchange/clipboard/barred_files.h"

#include <algorithm>
#include <string>

#include "model/doors.h"
#include "model/publication.h"

namespace fv {

static constexpr std::string_view BarredFiles = "Folvanta Barred Files";  // paths, each ended by a zero byte

void addBarredFiles(DataObject& data) {
  DataObject::Bytes paths;
  for (const std::string& path : openPublication()->barredLinks)
    paths.insert(paths.end(), path.c_str(), path.c_str() + path.size() + 1);
  if (!paths.empty()) data.add(BarredFiles, std::move(paths));
}

void keepFilesBarred(const DataObject& data) {
  const DataObject::Bytes paths = data.read(BarredFiles);
  for (auto path = paths.begin(); path != paths.end();) {
    const auto end = std::find(path, paths.end(), 0);
    openPublication()->barredLinks.emplace(path, end);
    path = end == paths.end() ? end : end + 1;
  }
}

}  // namespace fv
