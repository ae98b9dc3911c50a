#include <array>
#include <utility>

#include "bars/bar_fields.h"
#include "bars/bar_items.h"
#include "bars/bar_refresh.h"
#include "bars/bar_window.h"
#include "bars/editor_bars.h"
#include "docfile/addresses/address_lists.h"
#include "docfile/doors.h"
#include "docfile/records/field_codes.h"
#include "platform/desktop/dialogs/hosted_controls.h"
#include "shared/command_ids.h"
#include "shared/item_types.h"
#include "shared/number_of.h"
#include "shared/program_hub.h"
#include "shared/string_ids.h"
#include "shared/strings.h"
#include "textedit/caret/typing.h"

namespace fv {

namespace {

struct Offer {
  int type;  // of the item
  StringId name;
};
constexpr std::array Offers{Offer{ItemType::AddressFields, StringId::Database},
                            Offer{ItemType::TextFields, StringId::PowerFields},
                            Offer{ItemType::Signs, StringId::Symbols}};

void addTextFields(const Control& list) {
  static constexpr int Last = DateFormatCount + TimeFormatCount + int(FieldKind::RevisionCount) - int(FieldKind::Time);
  for (int number = 1; number <= Last; ++number) {
    const int code = FieldCodeFromNumber(number);
    list.add(FieldText(nullptr, FieldList::Document, code, FieldMode::Value), code);
  }
}

void addAddressFields(const Control& list) {
  const AddressList* addresses = GetAddressList(UserAddressList);
  if (!addresses) return;
  for (std::size_t i = 0; i < addresses->fields.size(); ++i) {
    list.add(fieldDisplayName(addresses->fields[i]), std::int64_t(i));
  }
}

// What the list behind the choice offers goes into the text at the caret.
class InsertField : public BarField {
 public:
  ControlDescription describe(const FieldPlace& place) const override {
    const int type = place.its().type;
    const bool open = type != ItemType::InsertType && place.bar.side == DockSide::Floating;
    return {.kind = open ? ControlKind::List : ControlKind::Combo, .id = type};
  }

  void fill(const FieldPlace& place) const override {
    const Control& list = place.control();
    list.clear();
    switch (place.its().type) {
      case ItemType::InsertType:
        for (const Offer& offer : Offers) list.add(LoadStringRes(offer.name), offer.type);
        return list.select(placeOfOffer(place));
      case ItemType::TextFields:
        return addTextFields(list);
      case ItemType::AddressFields:
        return addAddressFields(list);
      default:
        for (int sign = numberOf(StringId::Bullet); sign <= numberOf(StringId::EmSpace); ++sign) {
          list.add(LoadStringRes(StringId(sign)));
        }
    }
  }

  void show(const FieldPlace& place, bool) const override {
    if (place.control().count() == 0) fill(place);
  }

  void choose(const FieldPlace& place) const override {
    const Control list = place.control();
    const int chosen = list.selected(), type = place.its().type;
    if (type == ItemType::InsertType) return offer(place, Offers[std::size_t(chosen)].type);
    if (place.ofStory()) {
      editorBars().enter(type, {}, type == ItemType::Signs ? chosen : int(list.data(chosen)));
      return list.select(-1);
    }
    switch (type) {
      case ItemType::TextFields:
        InsertTextField(FieldList::Document, int(list.data(chosen)), true);
        break;
      case ItemType::AddressFields:
        InsertTextField(UserAddressList, int(list.data(chosen)), true);
        break;
      default:
        DispatchMenuCommand(numberOf(CommandId::InsertBullet) + chosen);
    }
    list.select(-1);  // the same may be wanted again
  }

 private:
  static int placeOfOffer(const FieldPlace& place) {
    const bool last = place.item + 1 >= place.items().size();
    for (std::size_t i = 0; i < Offers.size() && !last; ++i) {
      if (Offers[i].type == place.items()[place.item + 1].type) return int(i);
    }
    return -1;
  }

  // The list stands behind the choice, and comes there when it was put onto the bar alone.
  static void offer(const FieldPlace& place, int type) {
    if (placeOfOffer(place) < 0) InsertBarItem(place.bar, place.item + 1, {.type = type});
    BarItem& list = place.items()[place.item + 1];
    list.type = type;
    destroyHosted(std::exchange(list.control, {}));
    relayoutBars(place.bar.owner);
    noteOldBars();
  }
};

}  // namespace

const BarField& insertField() {
  static const InsertField kind;
  return kind;
}

}  // namespace fv
