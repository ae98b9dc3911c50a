#include "bars/value_fields.h"

#include <algorithm>
#include <map>

#include "bars/editor_bars.h"
#include "bars/item_states.h"
#include "frame/attribute_lists.h"
#include "frame/command_records.h"
#include "model/color_list.h"
#include "model/publication.h"
#include "platform/desktop/hosted_controls.h"
#include "platform/desktop/icons.h"
#include "shared/program_state.h"
#include "shared/string_ids.h"
#include "shared/strings.h"
#include "shared/unit_fields.h"
#include "text/font_table.h"
#include "textedit/named_styles.h"
#include "textedit/object_editing.h"
#include "textedit/selection_attributes.h"
#include "textedit/selection_bracket.h"

namespace fv {

namespace {

enum Type {
  PointSize = 600,
  FontName = 603,
  LineKind = 653,
  LineWidth = 654,
  PictureColor = 655,
  Shade = 656,
  Pattern = 664,
  Styles = 519,
  EditorStyles = 643
};

struct FieldKind {
  int type;
  int list;  // of attribute_lists.h; 0: named styles
  AttributeId attribute;
  bool typed = false;  // a number may be typed, too
};
constexpr FieldKind Kinds[] = {
    {Styles, 0, {}},
    {EditorStyles, 0, {}},
    {FontName, 215, AttributeId::TextFont},
    {PointSize, 205, AttributeId::TextSize, true},
    {LineWidth, 204, AttributeId::LineWidth, true},
    {LineKind, 203, AttributeId::LineKind},
    {Pattern, 200, AttributeId::FillPattern},
    {PictureColor, 201, AttributeId::PictureColor},
    {Shade, 202, AttributeId::PictureTint, true},
};
const FieldKind* kindOf(int type) {
  const auto found = std::ranges::find(Kinds, type, &FieldKind::type);
  return found == std::end(Kinds) ? nullptr : &*found;
}

std::string fontNameOf(int font) {
  const FontEntry* entry = fontTable().find(FontId(font));
  return entry ? entry->name : std::string();
}

// As it stands in the field. Empty where the selection has several.
std::string shownValue(const FieldKind& kind) {
  if (kind.type == Styles) {
    const PageObject* object = selectedRecord();
    if (!object) return {};
    return object->name.empty() ? std::string(LoadStringRes(StringId::NoStyle)) : object->name;
  }
  const std::optional<int> value = selectedValue(kind.attribute);
  if (!value) return {};
  if (kind.type == FontName) return fontNameOf(*value);
  if (kind.type == PictureColor) {
    const int entry = FindColourTableEntry(ColorValue(*value));
    return entry < 0 ? ColourListItemText({}, ColorItem::Original).text
                     : ColourEntryName(openPublication()->colors, entry);
  }
  return FormatUnitValue(kind.attribute, Axis::Single, *value);
}

// One listener for all fields of a window's bars.
class Fields : public HostedListener {
 public:
  explicit Fields(BarOwner owner) : owner_(owner) {}

  void command(Control field, int notification) override;
  bool key(Control field, const KeyEvent& event) override;

  bool applyTyped();
  bool isTyping() const { return bool(typing_); }
  bool isTyping(const Control& field) const { return typing_ && typing_ == field; }
  void forgetTyped() { typing_ = {}; }
  std::string shown(const FieldKind& kind) const {
    return owner_ == BarOwner::Main ? shownValue(kind) : editorBars().value(kind.type);
  }

 private:
  void fill(const Control& field, const FieldKind& kind);
  void choose(const Control& field, const FieldKind& kind);
  void giveBack() {
    typing_ = {};
    owner_ == BarOwner::Main ? programState().pageView.focus() : editorBars().focus();
  }

  BarOwner owner_;
  Control typing_;  // holds what was not taken over yet
  bool filling_ = false;
};

void Fields::fill(const Control& field, const FieldKind& kind) {
  filling_ = true;
  toolState().attributeTargetKind = owner_ == BarOwner::Main ? kindForBars() : ObjectKindCode::Text;
  const std::string shown = field.text();
  if (kind.list != 0) {
    fillAttributeList(field, kind.list, false);
  } else {
    field.clear();
    const bool ofText = toolState().attributeTargetKind == ObjectKindCode::Text;
    for (const std::string& name : styleNames(ofText ? StyleClass::Text : StyleClass::Graphic)) field.add(name);
    field.add(LoadStringRes(StringId::NoStyle));
  }
  const int now = field.find(shown);
  if (now >= 0) field.select(now);
  filling_ = false;
}

// Their entries are drawn.
bool showsSample(const FieldKind& kind) { return kind.type == LineKind || kind.type == Pattern; }

int valueAt(const Control& field, int place, const FieldKind& kind) {
  const int data = int(field.data(place));
  switch (kind.type) {
    case FontName:
      return data * 4;  // the face's regular font
    case LineKind:
      return commandRecords(CommandValues::LineStyles)[std::size_t(data)].value;
    case Pattern:
      return commandRecords(CommandValues::Fills)[std::size_t(data)].value;
    case PictureColor:
      return data < 0 ? int(NoColor) : int(openPublication()->colors.entries[std::size_t(data)].color);
    default:
      return data;
  }
}

void Fields::choose(const Control& field, const FieldKind& kind) {
  if (field.selected() < 0) return;
  const std::string text = kind.list == 0 && field.selected() == field.count() - 1 ? "" : field.text();  // no style
  if (owner_ == BarOwner::StoryEditor) {
    editorBars().enter(kind.type, text, kind.list == 0 ? 0 : valueAt(field, field.selected(), kind));
  } else if (kind.list == 0) {
    ApplyNamedStyle(text);
  } else {
    changeSelection(kind.attribute, valueAt(field, field.selected(), kind));
  }
  giveBack();
}

bool Fields::applyTyped() {
  const Control field = std::exchange(typing_, {});
  const FieldKind* kind = field ? kindOf(field.id()) : nullptr;
  if (!kind) return false;
  const std::optional<int> value = GetUnitEditValue(field, Axis::Single, kind->attribute);
  if (value && owner_ == BarOwner::Main) changeSelection(kind->attribute, *value);
  if (value && owner_ == BarOwner::StoryEditor) editorBars().enter(kind->type, field.text(), *value);
  field.setText(shown(*kind));
  typing_ = {};  // the field reported its new text
  return value.has_value();
}

void Fields::command(Control field, int notification) {
  const FieldKind* kind = kindOf(field.id());
  if (!kind || filling_) return;
  if (notification == ListOpened && !showsSample(*kind)) fill(field, *kind);
  if (notification == Chosen) choose(field, *kind);
  if (notification == Changed && kind->typed && field.hasFocus()) typing_ = field;
  if (notification == FocusLost && isTyping(field)) applyTyped();
}

bool Fields::key(Control field, const KeyEvent& event) {
  if (!event.down || (event.key != Key::Enter && event.key != Key::Escape)) return false;
  const FieldKind* kind = kindOf(field.id());
  if (event.key == Key::Enter) applyTyped();
  if (kind && event.key == Key::Escape) field.setText(shown(*kind));
  giveBack();
  return true;
}

struct AllFields {
  Fields main{BarOwner::Main};
  Fields editor{BarOwner::StoryEditor};
};
Fields& fieldsOf(BarOwner owner) {
  AllFields& all = session().part<AllFields>();
  return owner == BarOwner::Main ? all.main : all.editor;
}

}  // namespace

bool isField(const BarItem& item) { return kindOf(item.type) != nullptr; }

void placeField(Bar& bar, BarItem& item) {
  const FieldKind* kind = kindOf(item.type);
  if (!kind) return;
  if (!item.control) {
    ControlDescription description;
    description.kind = ControlKind::Combo;
    description.id = item.type;
    description.editable = kind->typed;
    item.control = createHosted(bar.canvas, description, fieldsOf(bar.owner));
  }
  if (!item.rect.empty()) placeHosted(item.control, item.rect);
  item.control.show(!item.rect.empty());
}

void hideFields(const std::vector<BarItem>& items) {
  for (const BarItem& item : items) {
    if (item.control) item.control.show(false);
  }
}

static void showSample(const Control& field, const FieldKind& kind) {
  if (field.count() == 0) fillAttributeList(field, kind.list, false);
  const std::optional<int> value = selectedValue(kind.attribute);
  int place = value ? field.count() - 1 : -1;
  while (place >= 0 && valueAt(field, place, kind) != *value) --place;
  if (field.selected() != place) field.select(place);
}

void refreshField(const Bar& bar, BarItem& item, bool enabled) {
  const Fields& fields = fieldsOf(bar.owner);
  if (!item.control || fields.isTyping(item.control)) return;
  if (item.control.isEnabled() != enabled) item.control.enable(enabled);
  if (showsSample(*kindOf(item.type))) return showSample(item.control, *kindOf(item.type));
  const std::string shown = enabled ? fields.shown(*kindOf(item.type)) : std::string();
  if (item.control.text() != shown) {
    // A closed list shows only what is in it.
    if (!kindOf(item.type)->typed) {
      item.control.clear();
      if (!shown.empty()) item.control.add(shown);
      item.control.select(shown.empty() ? -1 : 0);
    } else {
      item.control.setText(shown);
    }
  }
}

bool applyTypedValues() { return fieldsOf(BarOwner::Main).applyTyped(); }

bool isTypingValue() { return fieldsOf(BarOwner::Main).isTyping(); }

void forgetTypedValues() { fieldsOf(BarOwner::Main).forgetTyped(); }

}  // namespace fv
