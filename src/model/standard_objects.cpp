#include "model/standard_objects.h"

#include <algorithm>

#include "model/hooks.h"
#include "model/object_kinds.h"
#include "model/object_queries.h"
#include "shared/progress_meter.h"
#include "shared/string_ids.h"
#include "shared/strings.h"

namespace fv {

static ObjectChain* standardObjects() { return openPublication() ? &openPublication()->standardObjects : nullptr; }

static PageObject* prototype(ObjectChain& list, ObjectKindCode kind) {
  const auto found =
      std::ranges::find_if(list, [kind](const PageObject& object) { return object.kind == kind && !object.marked; });
  return found == list.end() ? nullptr : &*found;
}

PageObject* FindObjectOfType(ObjectKindCode kind) {
  return standardObjects() ? prototype(*standardObjects(), kind) : nullptr;
}

void makeStandardObjects(Publication& publication) {
  for (ObjectKindCode kind : {ObjectKindCode::Text, ObjectKindCode::Box, ObjectKindCode::RoundedBox,
                              ObjectKindCode::Oval, ObjectKindCode::Line, ObjectKindCode::Ole}) {
    if (prototype(publication.standardObjects, kind)) continue;
    PageObject* made = publication.standardObjects.append(CreateObject(kind));
    // Text in frames flows around objects; free text gives that up when it is made.
    if (TextData* text = made->as<TextData>()) text->wrapWord = 0x0101;
  }
}

void numberStandardObjects(Publication& publication) {
  int number = publication.standardObjects.size();
  for (PageObject& object : publication.standardObjects) object.id = ObjectId(number--);
}

bool IsObjectMarked(const PageObject* object) { return object && object->marked; }

void MarkObject(PageObject* object) {
  if (!object) return;
  object->marked = true;
  object->objectFlags = 0;
  object->viewFlags &= ~ViewFlags::StyleFromPortfolio;
}

static PageObject* findStyle(ObjectChain& list, std::string_view name, const PageObject* skipped = nullptr) {
  if (name.empty()) return nullptr;
  for (PageObject& object : list) {
    if (&object == skipped || !object.marked || object.state == ObjectState::Deleted) continue;
    if (sameText(object.name, name)) return &object;
  }
  return nullptr;
}

PageObject* FindMarkedObject(const std::string& name, const PageObject* skipped) {
  return standardObjects() ? findStyle(*standardObjects(), name, skipped) : nullptr;
}

static PageObject* addInFront(ObjectChain& list, OwnedObject style) {
  const PageObject* head = list.first();
  style->id = ObjectId(head && head->marked ? head->id.value + 1 : 1);
  return list.prepend(std::move(style));
}

static PageObject* addStyle(ObjectChain& list, ObjectKindCode kind, std::string_view name) {
  const PageObject* standard = prototype(list, kind);
  OwnedObject style = standard ? duplicateObject(*standard) : CreateObject(kind);
  MarkObject(style.get());
  style->name = name.substr(0, MaxStyleName);
  return addInFront(list, std::move(style));
}

PageObject* AddStyle(ObjectKindCode kind, const std::string& name) {
  return standardObjects() ? addStyle(*standardObjects(), kind, name) : nullptr;
}
PageObject* AddStyle(OwnedObject style) {
  return standardObjects() ? addInFront(*standardObjects(), std::move(style)) : nullptr;
}

void EnsureStandardStyles(Publication& publication) {
  struct Style {
    StringId name;
    int contentsLevel;
  };
  static constexpr Style Styles[] = {
      {StringId::Header, 0},         {StringId::Footer, 0},       {StringId::ContentsTitle, -100},
      {StringId::Contents1st, -1},   {StringId::Contents2nd, -2}, {StringId::IndexTitle, 0},
      {StringId::IndexSeparator, 0}, {StringId::IndexMain, 0},    {StringId::IndexSub, 0}};
  for (const Style& wanted : Styles) {
    const std::string base(LoadStringRes(wanted.name));
    std::string name = base;
    PageObject* style = findStyle(publication.standardObjects, name);
    for (int number = 1; style && !style->isText(); ++number) {  // a style of another kind has the name
      name = base + std::to_string(number);
      style = findStyle(publication.standardObjects, name);
    }
    if (!style) style = addStyle(publication.standardObjects, ObjectKindCode::Text, name);
    if (wanted.contentsLevel) style->as<TextData>()->contentsLevel = std::int16_t(wanted.contentsLevel);
  }
}

void PurgeDeadObjects(ObjectChain& list) {
  for (PageObject& object : list) {
    if (object.state == ObjectState::Deleted) FreeObjectRecord(list.take(object));
  }
}

bool ImportTextStyles(const std::string& file) {
  Publication* publication = openPublication();
  if (!publication) return false;
  const ProgressScope progress(StringId::ImportingStyles);
  ObjectChain read;
  if (!modelHooks().importStylesheet(file, read)) {
    FreeObjectList(read);
    return false;
  }
  while (PageObject* last = read.last()) {  // so that they keep their order
    OwnedObject style = read.take(*last);
    if (style->marked && !FindMarkedObject(style->name)) {
      addInFront(publication->standardObjects, std::move(style));
    } else {
      FreeObjectRecord(std::move(style));
    }
  }
  return true;
}

static bool containsText(std::string_view text, std::string_view part) {
  for (std::size_t i = 0; i + part.size() <= text.size(); ++i) {
    if (sameText(text.substr(i, part.size()), part)) return true;
  }
  return false;
}

int FindPortfolioDesign(int start, const std::string& text) {
  const std::vector<std::string> designs = modelHooks().portfolioDesigns();
  for (std::size_t i = std::size_t(std::max(-1, start) + 1); i < designs.size(); ++i) {
    if (containsText(designs[i], text)) return int(i);
  }
  return -1;
}

}  // namespace fv
