#include "frame/page/embedded_server.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "shared/command_ids.h"
#include "shared/session.h"
#include "shared/string_ids.h"
#include "shared/strings.h"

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

std::string_view classOfCommand(int command) {
  struct Inserted {
    CommandId command;
    StringId classId;
  };
  using enum CommandId;
  static constexpr Inserted Classes[] = {
      {InsertTextEffects, StringId::FVGlyphora},     {InsertTable, StringId::FVVarloTbl},
      {InsertDrawing, StringId::VarloZentrel},       {InsertPhoto, StringId::Pixmora},
      {Insert3dObject, StringId::VarloSolidex},      {InsertCalendar, StringId::MondelioDocument},
      {InsertOfficeObject, StringId::BremlityObject}};
  const auto found = std::ranges::find(Classes, CommandId(command), &Inserted::command);
  return found == std::end(Classes) ? std::string_view() : LoadStringRes(found->classId);
}

void registerEmbeddedClass(EmbeddedClass served) {
  if (!embeddedClass(served.id)) session().part<ServedClasses>().all.push_back(std::move(served));
}

}  // namespace fv
