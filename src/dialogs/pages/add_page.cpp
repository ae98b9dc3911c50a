#include "dialogs/pages/add_page.h"

#include <optional>

#include "dialogs/pages/page_check.h"
#include "docfile/preferences.h"
#include "frame/dialog_kit/dialog_registry.h"
#include "platform/files/trimmed.h"
#include "shared/attribute_units.h"
#include "shared/dialog_ids.h"
#include "shared/dialog_items.h"
#include "shared/program_hub.h"
#include "shared/session.h"
#include "shared/string_ids.h"

namespace fv {

namespace {

constexpr int Name = 50;

struct EditedPageSize {
  PageSizeEntry entry;
};
PageSizeEntry& edited() { return session().part<EditedPageSize>().entry; }

std::string nameIn(const Dialog& dialog) { return trimmed(dialog.item(Name).text()); }

// Papers and screens keep theirs.
void enableSides(const Dialog& dialog) {
  const std::optional<PageSizeEntry> known = GetPageSize(nameIn(dialog));
  const bool fixed = known && known->code != CustomPage;
  for (const LayoutField field : {WidthField, HeightField}) {
    if (fixed) showLayoutValue(dialog, field, field == WidthField ? known->width : known->height);
    dialog.item(field).enable(!fixed);
  }
}

bool open(const Dialog& dialog) {
  const PageSizeEntry& entry = edited();
  const bool unnamed = entry.flags & BuiltInPageSize;
  dialog.item(Name).setText(unnamed ? std::string_view() : std::string_view(entry.name));
  showLayoutValues(dialog, {.width = entry.width,
                            .height = entry.height,
                            .margins = entry.margins,
                            .columns = entry.columns,
                            .gap = entry.columnGap});
  enableSides(dialog);
  return true;
}

// One of the other kind of publishing has it, or one that no list shows.
bool isTaken(const std::string& name, unsigned flags) {
  const std::optional<PageSizeEntry> known = GetPageSize(name);
  return known && known->flags != flags;
}

void add(const Dialog& dialog) {
  const std::string name = nameIn(dialog);
  const unsigned flags = edited().flags & WebPageSize;
  if (name.empty() || isTaken(name, flags)) {
    refuseField(dialog, Name, StringId::InvalidInput);
    return;
  }
  const std::optional<LayoutValues> values = readLayoutValues(dialog);
  if (!values || !isSoundPage(dialog, *values)) return;
  edited() = {.name = name,
              .width = values->width,
              .height = values->height,
              .margins = values->margins,
              .columns = values->columns,
              .columnGap = values->gap,
              .flags = flags};
  AddPageSize(edited());
  dialog.close(DialogOk);
}

void command(const Dialog& dialog, int id, int notification) {
  if (id == Name && notification == Changed) enableSides(dialog);
  if (notification != Clicked) return;
  if (id == DialogOk) add(dialog);
  if (id == DialogCancel) dialog.close(DialogCancel);
}

}  // namespace

void registerAddPage() {
  registerDialogs({DialogId::AddPage, DialogId::AddWebPage}, {.opening = open, .command = command});
}

std::string addPageSize(const Window& owner, const PageSizeEntry& from) {
  static constexpr AttributeId Length = AttributeId::PageMeasure;
  edited() = from;
  const bool web = from.flags & WebPageSize;
  const UnitPair before{GetAttributeUnit(Axis::Horizontal, Length), GetAttributeUnit(Axis::Vertical, Length)};
  // A wizard may ask for a page of the other way of publishing.
  const PublishingMode mode = web ? PublishingMode::Web : PublishingMode::Paper;
  if (mode != publishingMode()) SetAttributeUnitById(Length, Axis::Both, defaultUnits(mode));
  const int answer = RunModalDialog(owner, web ? DialogId::AddWebPage : DialogId::AddPage);
  SetAttributeUnitById(Length, Axis::Both, before);
  return answer == DialogOk ? edited().name : std::string();
}

}  // namespace fv
