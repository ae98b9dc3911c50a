#include "textedit/selection_attributes.h"

#include <algorithm>

#include "drawing/invalidation.h"
#include "model/frame_pages.h"
#include "model/groups.h"
#include "model/object_kinds.h"
#include "model/object_queries.h"
#include "model/standard_objects.h"
#include "model/text_objects.h"
#include "shared/busy_cursor.h"
#include "text/reflow_queue.h"

namespace fv {

AttributeTargets& attributeTargets() { return session().part<AttributeTargets>(); }

static constexpr int AppliesStyleToMember = 5150;

static bool equal(const ParagraphLine& a, const ParagraphLine& b) { return a == b || (a && b && *a == *b); }

static bool equal(const std::optional<AttributeValue>& a, const std::optional<AttributeValue>& b) {
  if (!a || !b || a->index() != b->index()) return !a && !b;
  return std::visit(
      [&b](const auto& one) {
        using Value = std::decay_t<decltype(one)>;
        const Value& other = std::get<Value>(*b);
        if constexpr (std::is_same_v<Value, ParagraphLines>) {
          return equal(one.above, other.above) && equal(one.below, other.below);
        } else {
          return one == other;
        }
      },
      *a);
}

// ---- Reading

static const AttributeRow* rowFor(AttributeId id, const PageObject* object) {
  return object ? GetAttributeRow(id, kindBit(object)) : nullptr;
}

static bool has(AttributeId id, const PageObject& object) {
  return id == AttributeId::StyleName ? !object.isGroup() : rowFor(id, &object) != nullptr;
}

// An object may have several colours: of its line, its fill or its letters.
static std::vector<AttributeId> coloursOf(const PageObject& object) {
  if (IsPageBox(&object)) return {};
  if (object.as<LineData>()) return {AttributeId::LineTint};
  if (object.isShape()) return {AttributeId::LineTint, AttributeId::FillTint};
  if (object.isText()) return {AttributeId::TextTint};
  return {AttributeId::PictureTint};
}

static PageObject* commonMember(AttributeId id, PageObject* group) {
  PageObject* last = nullptr;
  std::optional<AttributeValue> common;
  for (PageObject* member : CollectGroupMembers(group, true)) {
    if (member->isGroup() || HasLinkedObject(member)) continue;
    if (id == AttributeId::StyleName) {
      if (last && last->name != member->name) return nullptr;
      last = member;
      continue;
    }
    const std::vector<AttributeId> ids = id == AttributeId::AnyColor ? coloursOf(*member) : std::vector{id};
    for (AttributeId each : ids) {
      const AttributeRow* row = rowFor(each, member);
      if (!row) continue;
      last = member;
      const std::optional<AttributeValue> value = row->get(member);
      if (!value) continue;
      if (common && !equal(common, value)) return nullptr;
      common = value;
    }
  }
  return last;
}

PageObject* GetSelectionAttributes(AttributeId id) {
  if (toolState().currentCommandId == AppliesStyleToMember) return nullptr;
  const AttributeTargets& targets = attributeTargets();
  PageObject* object = targets.lineEdit    ? targets.lineEdit
                       : targets.styleEdit ? targets.styleEdit
                                           : GetCurrentObject().get();
  if (!object || has(id, *object)) return object;
  return object->isGroup() ? commonMember(id, object) : nullptr;
}

std::optional<AttributeValue> selectionAttribute(AttributeId id) {
  const PageObject* object = GetSelectionAttributes(id);
  const AttributeRow* row = rowFor(id, object);
  return row ? row->get(object) : std::nullopt;
}

// ---- What a value becomes

static BulletFormat merged(const BulletFormat& now, BulletFormat next) {
  constexpr int Numbered = 2, KindNotSet = 4, SizeNotSet = -2, IndentNotSet = -32001, Dot = 183;
  if (next.kind & KindNotSet) next.kind = now.kind;
  if (next.punctuation == -1) next.punctuation = now.punctuation;
  if (next.font == -1) next.font = now.font;
  if (next.size == SizeNotSet) next.size = now.size;
  if (next.firstLineIndent == IndentNotSet) next.firstLineIndent = now.firstLineIndent;
  if (next.allLinesIndent == -1) next.allLinesIndent = now.allLinesIndent;
  if (next.character == 0) next.character = now.kind & Numbered ? std::int16_t(Dot) : now.character;
  return next;
}

static DropCapFormat merged(const DropCapFormat& now, DropCapFormat next) {
  constexpr int FlagsNotSet = 16, DistanceNotSet = -32001;
  if (next.flags & FlagsNotSet) next.flags = now.flags;
  if (next.font == -1) next.font = now.font;
  if (next.lines == -1) next.lines = now.lines;
  if (next.distance == DistanceNotSet) next.distance = now.distance;
  return next;
}

static std::optional<AttributeValue> mergedNumber(AttributeId id, const PageObject* object, int now, int given) {
  constexpr int Drawn = 2, Outlined = 3, BoldItalic = 24;
  const bool explicitly = toolState().attributeSetMode;
  switch (id) {
    case AttributeId::LineTintSwitch:
      return asNumber(getAttribute(AttributeId::LineTint, object).value_or(0)) != 0 ? 0 : 100;
    case AttributeId::FillColor:
      if (given == int(WhiteValue) && (object->as<PictureData>() || object->as<OleData>())) return std::nullopt;
      return given;
    case AttributeId::TextStyle:
      return explicitly ? given : now ^ given;
    case AttributeId::BoldItalic:
      return given != 0 ? now ^ (given & BoldItalic) : now & ~BoldItalic;
    case AttributeId::TextDrawMode:
      if (!explicitly) return now == Outlined ? Drawn : Outlined;
      return given != 0 ? Outlined : now == Outlined ? Drawn : now;
    case AttributeId::Hyphenation:
      return now == 0 ? 1 : 0;
    default:
      return given;
  }
}

std::optional<AttributeValue> mergedValue(AttributeId id, const PageObject* object, const AttributeValue& value) {
  const std::optional<AttributeValue> now = getAttribute(id, object);
  std::optional<AttributeValue> next = value;
  if (const BulletFormat* bullet = std::get_if<BulletFormat>(&value)) {
    const BulletFormat* before = now ? std::get_if<BulletFormat>(&*now) : nullptr;
    if (before) next = merged(*before, *bullet);
  } else if (const DropCapFormat* capital = std::get_if<DropCapFormat>(&value)) {
    const DropCapFormat* before = now ? std::get_if<DropCapFormat>(&*now) : nullptr;
    if (before) next = merged(*before, *capital);
  } else if (std::holds_alternative<std::int32_t>(value)) {
    next = mergedNumber(id, object, now ? asNumber(*now) : 0, asNumber(value));
  }
  return equal(next, now) ? std::nullopt : next;
}

// ---- Writing

static void placeText(AttributeId id, PageObject* text) {
  if (!text->isText() || !text->chain() || IsObjectMarked(text)) return;
  const AttributeReflowRow* row = findReflowRow(id);
  const ReflowRule rule = row ? row->rule : ReflowRule::No;
  if (rule == ReflowRule::No || (rule == ReflowRule::IfFitChanges && !CheckFrameFit(text))) return;
  SetFrameFlag(text, FrameFlags::ChangedSincePlaced);
  if (!QueueReflowIfAuto(text)) MeasureFrameText(text, MeasureFlags::AllLines);
}

static bool applyTo(AttributeId id, PageObject* object, const AttributeValue& value) {
  const AttributeRow* row = rowFor(id, object);
  if (!row || !row->setter) return false;
  const std::optional<AttributeValue> next = mergedValue(id, object, value);
  if (!next || !row->set(ChangeMode::Set, object, *next)) return false;
  DiscardObjectCache(object);
  placeText(id, object);
  return true;
}

// Whether the member still looks as the style did before it was changed.
static bool followsReplacedStyle(AttributeId id, const PageObject& member) {
  const AttributeTargets& targets = attributeTargets();
  if (!targets.replacedStyle || targets.forceMembers || member.isText()) return true;
  return equal(getAttribute(id, &member), getAttribute(id, targets.replacedStyle));
}

static PageObject* writeTarget(AttributeId id) {
  const AttributeTargets& targets = attributeTargets();
  if (targets.applyObject) return targets.applyObject;
  return targets.lineEdit || targets.styleEdit ? GetSelectionAttributes(id) : GetCurrentObject().get();
}

bool ApplySelectionAttribute(AttributeId id, const AttributeValue& value) {
  PageObject* target = writeTarget(id);
  if (!target) return false;
  const BusyScope busy;
  bool changed = applyTo(id, target, value);
  if (target->isGroup()) {
    for (PageObject* member : CollectGroupMembers(target, true)) {
      if (HasLinkedObject(member) || !followsReplacedStyle(id, *member)) continue;
      changed |= applyTo(id, member, value);
    }
  }
  return changed;
}

}  // namespace fv
