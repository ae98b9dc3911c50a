// The values that commands of menus and bars give to an attribute, and how their items show them.
#pragma once

#include <functional>
#include <optional>
#include <span>
#include <string>

#include "model/objects/objects.h"
#include "platform/desktop/windows/menu.h"
#include "shared/attribute_ids.h"

namespace fv {

enum class CommandId : int;

struct CommandRecord {
  CommandId command;
  int value;
};

enum class CommandValues {
  LineWeights,
  LineStyles,
  Fills,  // patterns, and the two that stand for no fill and white
  Shades,
  TextSizes,
  Corners,  // radius
  Leadings,
  CharacterWidths,
  AutosaveMinutes,
};
std::span<const CommandRecord> commandRecords(CommandValues values);
const CommandRecord* recordOfCommand(CommandValues values, int command);
const CommandRecord* recordOfValue(CommandValues values, int value);

// Page sizes by their codes; the sides of a wide page are exchanged.
struct PaperRecord {
  CommandId command;  // none for a size that has no item
  int tall;
  int wide;
};
std::span<const PaperRecord> paperRecords();
const PaperRecord* paperOfCode(int code);

// What patterns, shades and colors change of lines, text, pictures, and the inside of all others.
struct FillAttributes {
  AttributeId pattern{};  // pictures have none
  AttributeId tint{};
  AttributeId color{};
};
FillAttributes fillAttributes(ObjectKindCode target);

// Of the selection; none where it is mixed, or nothing is selected.
std::optional<int> selectedValue(AttributeId attribute);
// Whether this is the value that a command gives to the attribute.
std::function<bool(int command)> showsValue(AttributeId attribute, CommandValues values);

// Black, white and the first colors that the publication has beside them.
ColorValue colorOfCommand(int command);

// The item's text where it shows its value; empty for others.
std::string valueText(int command);
// A sample of lines, patterns, shades, corners and colors. None for others.
MenuFace valueFace(int command);
void drawValueSample(Surface& surface, const Rect& rect, int command, Color color);

}  // namespace fv
