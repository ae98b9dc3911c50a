// The rows of the tables in resources/, compiled in and searched by number.
#pragma once

#include <cstdint>
#include <span>
#include <string_view>

namespace fv {

struct TextRow {
  int id;
  std::string_view text;
};

struct CommandRow {
  int command;
  std::string_view menuText;
  std::string_view shortcut;
};

enum class MenuRowKind { Menu, SubMenu, Commands, Separator, Bars };
enum class MenuMode { Both, Paper, Web, Filled };

// The menus one behind the other, as resources/menus.txt has them.
struct MenuRow {
  int depth;  // 0 begins a menu, whose number stands in the place of a command
  MenuRowKind kind;
  int first, last;
  std::string_view text;  // empty: that of the command
  int level;              // the lowest menu level that shows it
  MenuMode mode;
  int target;  // the kind of object that the commands of a submenu change; 0: any
};

struct DialogRow {
  int dialogId;
  int helpId;
  int pageFlags;
};

// Where the help pages speak of it: of a dialog, or a subject of the Help menu.
struct HelpTopicRow {
  int topic;
  std::string_view page;   // without ".html"
  std::string_view place;  // empty: the beginning
};

enum class SettingsRoot { User, Machine, Maker };

// A name in brackets stands for any name of that kind, "%d" in a key for a number.
struct SettingRow {
  std::string_view section;
  std::string_view key;
  std::string_view preset;
  std::string_view format;
  SettingsRoot root;
};

struct ErrorRow {
  int code;
  std::string_view raisedBy;
  std::string_view condition;
};

struct BarItemRow {
  int typeId;
  int category;  // -1: not offered when bars are customised; below -200: never issues its command
  int widthTenths, heightTenths;
  int imageStrip, imageIndex;
  std::uint32_t contextMask;
  int hostMask;
  std::uint32_t flags;
  int radioGroup;
  int commandId, altCommandId;
  int mainGroup, mainGroupLabel;
  int editorGroup, editorGroupLabel;
};

// One set of items of a toolbar as it is at the first start; rows of one title are one bar. Items are numbers with "=n"
// for a value and "*n" for that many; "|" begins a group, and "W" stands before those of Web publishing.
struct ToolbarRow {
  int owner;  // a BarOwner
  int slot;
  int side;
  int row;
  std::uint32_t flags;
  std::uint32_t contexts;
  std::string_view title;
  std::string_view items;
};

extern const std::span<const TextRow> textRows;
extern const std::span<const CommandRow> commandRows;
extern const std::span<const MenuRow> menuRows;
extern const std::span<const DialogRow> dialogRows;
extern const std::span<const TextRow> dialogTexts;  // what each dialog is made of; readDialogDescription takes it
extern const std::span<const HelpTopicRow> helpTopicRows;
extern const std::span<const SettingRow> settingRows;
extern const std::span<const ErrorRow> errorRows;
extern const std::span<const BarItemRow> barItemRows;  // in the order in which bars offer them

extern const std::span<const ToolbarRow> toolbarRows;

extern const std::string_view separationHeader;  // PostScript that stands on each printing plate

// None when the table has no such row.
const TextRow* findTextRow(int id);
const CommandRow* findCommandRow(int command);
const DialogRow* findDialogRow(int dialogId);
const TextRow* findDialogText(int dialogId);
const HelpTopicRow* findHelpTopicRow(int topic);
const ErrorRow* findErrorRow(int code);
const BarItemRow* findBarItemRow(int typeId);
// Names compare without regard to case; a row with the very name comes before one for any name.
const SettingRow* findSettingRow(std::string_view section, std::string_view key);

}  // namespace fv
