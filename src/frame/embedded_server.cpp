#include "frame/embedded_server.h"

#include <algorithm>
#include <utility>

#include "shared/session.h"

namespace fv {

namespace {
struct ServedClasses {
  std::vector<EmbeddedClass> all;
};
}  // namespace

const std::vector<EmbeddedClass>& embeddedClasses() { return session().part<ServedClasses>().all; }

const EmbeddedClass* embeddedClass(std::string_view id) {
  const auto found = std::ranges::find(embeddedClasses(), id, &EmbeddedClass::id);
  return found == embeddedClasses().end() ? nullptr : &*found;
}

void registerEmbeddedClass(EmbeddedClass served) {
  if (!embeddedClass(served.id)) session().part<ServedClasses>().all.push_back(std::move(served));
}

}  // namespace fv
