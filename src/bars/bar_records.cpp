#include "bars/bar_records.h"

#include <algorithm>
#include <array>

#include "bars/item_layout.h"
#include "platform/desktop/look/theme.h"
#include "shared/item_types.h"
#include "shared/record_layout.h"
#include "shared/resource_tables.h"
#include "shared/strings.h"

namespace fv {

namespace {

constexpr int CurrentVersion = 22, FirstWithRows = 20;
constexpr std::size_t MostBytes = 1 << 20, MostBars = 200;
constexpr int MostSets = 10, SetsBegin = 100;  // a lower number is older than sets

struct Header {
  std::int32_t version = CurrentVersion;
  std::int32_t options = 0;
};
constexpr auto headerLayout = layout<Header>(12, field(0, &Header::version), field(4, &Header::options));

struct MetricsRecord {
  std::array<std::int32_t, 18> values{};
};
constexpr auto metricsLayout = layout<MetricsRecord>(72, length(0, &MetricsRecord::values));

struct BarRecord {
  std::string title;
  std::int32_t sets = 0;
  std::array<std::int32_t, MostSets> counts{};
  std::array<std::uint32_t, MostSets> contexts{};
  Rect place;
  std::int32_t slot = 0;
  std::int32_t current = 0;
};

// Users name bars in any language; older files have letters of code page 1252.
std::string titleIn(Bytes field) {
  const std::string title(field.begin(), std::ranges::find(field, 0));
  return isUtf8(title) ? title : utf8OfLatin(title);
}
constexpr std::size_t TitleBytes = 30;
constexpr stored::Field titleField{0, TitleBytes,
                                   [](const std::uint8_t* from, BarRecord& record) {
                                     record.title = titleIn({from, TitleBytes});
                                   },
                                   [](std::uint8_t* to, const BarRecord& record) {
                                     stored::storePath({to, TitleBytes}, record.title);
                                   }};

constexpr auto barLayout = layout<BarRecord>(
    142, titleField, field(30, &BarRecord::sets), field(34, &BarRecord::counts), field(74, &BarRecord::contexts),
    field(114, &BarRecord::place), field(130, &BarRecord::slot), field(134, &BarRecord::current));

struct StandRecord {
  std::int32_t side = 0;
  std::uint8_t rowBreak = 0;
  std::int32_t width = 0, height = 0;
  std::int32_t rowOffset = 0;
  std::uint32_t flags = 0;
  std::int32_t id = 0;
};
constexpr auto standLayout = layout<StandRecord>(37, field(0, &StandRecord::side), field(4, &StandRecord::rowBreak),
                                                 length(5, &StandRecord::width), length(9, &StandRecord::height),
                                                 length(13, &StandRecord::rowOffset), field(17, &StandRecord::flags),
                                                 field(21, &StandRecord::id));
// Before bars had rows.
constexpr auto oldStandLayout =
    layout<StandRecord>(40, field(0, &StandRecord::side), length(12, &StandRecord::width),
                        length(16, &StandRecord::height), field(24, &StandRecord::flags), field(28, &StandRecord::id));

struct ItemRecord {
  std::int32_t type = 0;
  Rect rect;
  std::int32_t position = 0;
  std::int32_t gap = 0;
  std::uint32_t flags = 0;
  std::int32_t value = 0;
};
constexpr auto itemLayout =
    layout<ItemRecord>(48, field(0, &ItemRecord::type), field(4, &ItemRecord::rect), field(24, &ItemRecord::position),
                       field(28, &ItemRecord::gap), field(32, &ItemRecord::flags), field(36, &ItemRecord::value));

// What a bar keeps of its flags.
constexpr std::uint32_t KeptFlags = BarFlags::Shown | BarFlags::HiddenWhenTidy | BarFlags::NotListed |
                                    BarFlags::RolledUp | BarFlags::RolledUpByItself | BarFlags::RollsUpByItself |
                                    BarFlags::SlidersTab | BarFlags::ValuesTab;

// ---- Writing

template <class Layout, class Record>
void append(std::vector<std::uint8_t>& bytes, const Layout& layout, const Record& record) {
  const RecordImage image = layout.image(record);
  bytes.insert(bytes.end(), image.begin(), image.end());
}

MetricsRecord metrics() {
  const Measures& m = theme().measures;
  return {{m.caption, 0, 0, m.floatingMargin, m.floatingMargin, m.dockGapAlong, m.dockGapAcross, m.button, m.button,
           m.separator, 14, m.progress, m.groupLabel, m.caption, m.caption, 2, 0, 3 * m.caption}};
}

// Other programs that know the file find the buttons of a caption among the items.
std::vector<BarItem> storedItems(const Bar& bar, const BarSet& set) {
  std::vector<BarItem> items = set.items;
  if (bar.side != DockSide::Floating || bar.slot == BarSlot::QuickHelp) return items;
  items.insert(items.begin(), {{.type = ItemType::RollUpBar}, {.type = ItemType::CloseBar}});
  return items;
}

void appendBar(std::vector<std::uint8_t>& bytes, const Bar& bar) {
  BarRecord record{.title = bar.title,
                   .sets = int(std::min<std::size_t>(bar.sets.size(), MostSets)),
                   .place = bar.floating,
                   .slot = int(bar.slot),
                   .current = SetsBegin + int(bar.current)};
  for (int i = 0; i < record.sets; ++i) {
    record.counts[std::size_t(i)] = int(storedItems(bar, bar.sets[std::size_t(i)]).size());
    record.contexts[std::size_t(i)] = bar.sets[std::size_t(i)].contexts;
  }
  append(bytes, barLayout, record);
  const std::uint32_t flags = bar.is(BarFlags::ComesBack) ? bar.flags | BarFlags::Shown : bar.flags;
  append(bytes, standLayout,
         StandRecord{int(bar.side), bar.rowBreak, bar.floating.width(), bar.floating.height(), bar.rowOffset,
                     flags & KeptFlags, bar.id});
  for (int i = 0; i < record.sets; ++i) {
    int position = 0;
    for (const BarItem& item : storedItems(bar, bar.sets[std::size_t(i)])) {
      append(bytes, itemLayout, ItemRecord{item.type, {}, position++, item.gap, item.flags, item.value});
    }
  }
}

// ---- Reading

class Reader {
 public:
  explicit Reader(Bytes bytes) : rest_(bytes) {}
  bool atEnd() const { return rest_.empty(); }
  bool holds(std::size_t records, std::size_t size) const { return records <= rest_.size() / size; }
  template <class Layout, class Record>
  bool read(const Layout& layout, Record& record) {
    if (!layout.read(rest_, record)) return false;
    rest_ = rest_.subspan(layout.size);
    return true;
  }

 private:
  Bytes rest_;
};

bool isSlot(int slot) {
  using enum BarSlot;
  static constexpr std::array Known{Tools,     Colors,  Properties, Insert,  Portfolio,
                                    QuickHelp, Context, Accept,     BarList, None};
  return std::ranges::count(Known, BarSlot(slot)) > 0;
}

// The colors of a publication and their number are no matter of the file.
std::vector<BarItem> colorItems() {
  std::vector<BarItem> items{{.type = ItemType::EarlierColors}};
  items.insert(items.end(), FloatingColors, {.type = ItemType::Color, .value = 16});
  items.push_back({.type = ItemType::LaterColors, .value = 45});
  items.push_back({.type = ItemType::Shade, .gap = 2});
  items.insert(items.end(), 9, {.type = ItemType::Shade});
  return items;
}

bool isKept(const Bar& bar, const std::vector<BarItem>& before, int type) {
  if (type == ItemType::RollUpBar || type == ItemType::CloseBar || type == ItemType::GroupObjects ||
      !findBarItemRow(type))
    return false;
  const auto isThere = [&before](int other) { return std::ranges::count(before, other, &BarItem::type) > 0; };
  if (type == ItemType::Previews || type == ItemType::Tabs) return !isThere(type);
  // The pages of the properties once had buttons.
  return bar.slot != BarSlot::Properties || type < ItemType::SlidersPage || type > ItemType::PositionPage;
}

bool readItems(Reader& in, int version, int count, const Bar& bar, std::vector<BarItem>& items) {
  if (count < 0 || !in.holds(std::size_t(count), itemLayout.size)) return false;
  for (ItemRecord record; count > 0; --count) {
    in.read(itemLayout, record);
    if (!isKept(bar, items, record.type)) continue;
    std::uint32_t flags = record.flags & BarItem::ShowsText;
    if (version < FirstWithRows) flags &= ~BarItem::ShowsText;
    const int gap = items.empty() ? 0 : std::clamp(record.gap, 0, 5);
    items.push_back({.type = record.type, .gap = gap, .flags = flags, .value = record.value});
  }
  return true;
}

bool readBar(Reader& in, int version, Bar& bar) {
  BarRecord record;
  StandRecord stand{.rowBreak = 1};
  if (!in.read(barLayout, record)) return false;
  if (!(version < FirstWithRows ? in.read(oldStandLayout, stand) : in.read(standLayout, stand))) return false;
  const int current = record.current < SetsBegin ? 0 : record.current - SetsBegin;
  const bool known = record.sets >= 1 && record.sets <= MostSets && current < record.sets && isSlot(record.slot) &&
                     stand.side >= 0 && stand.side <= int(DockSide::Right) && !record.title.empty();
  if (!known) return false;
  bar.slot = BarSlot(record.slot);
  bar.id = stand.id;
  bar.title = record.title;
  bar.side = DockSide(stand.side);
  bar.rowBreak = stand.rowBreak != 0;
  bar.rowOffset = std::max(0, stand.rowOffset);
  bar.flags = stand.flags & KeptFlags;
  if (stand.width > 0 && stand.height > 0) {
    const Point corner{record.place.left, record.place.top};
    bar.floating = {corner.x, corner.y, corner.x + stand.width, corner.y + stand.height};
  }
  bar.sets.resize(std::size_t(record.sets));
  bar.current = std::size_t(current);
  for (std::size_t i = 0; i < bar.sets.size(); ++i) {
    bar.sets[i].contexts = record.contexts[i];
    if (!readItems(in, version, record.counts[i], bar, bar.sets[i].items)) return false;
  }
  if (bar.slot == BarSlot::Colors) bar.items() = colorItems();
  return true;
}

}  // namespace

std::vector<std::uint8_t> bytesOfBars(const StoredBars& bars) {
  std::vector<std::uint8_t> bytes;
  append(bytes, headerLayout, Header{.options = bars.options});
  append(bytes, metricsLayout, metrics());
  for (const BarRef& bar : bars.all) appendBar(bytes, *bar);
  return bytes;
}

BarsRead readBars(Bytes bytes, BarOwner owner, StoredBars& bars) {
  Reader in(bytes);
  Header header;
  MetricsRecord sizes;  // all bars are laid out anew, whatever it says
  if (bytes.size() > MostBytes || !in.read(headerLayout, header)) return BarsRead::Damaged;
  if (header.version > CurrentVersion) return BarsRead::OfLaterVersion;
  if (header.version < 1 || !in.read(metricsLayout, sizes) || in.atEnd()) return BarsRead::Damaged;
  bars.options = header.options;
  while (!in.atEnd()) {
    const BarRef bar = std::make_shared<Bar>();
    bar->owner = owner;
    if (bars.all.size() == MostBars || !readBar(in, header.version, *bar)) return BarsRead::Damaged;
    const bool isTaken = std::ranges::any_of(
        bars.all, [&bar](const BarRef& other) { return bar->slot != BarSlot::None && other->slot == bar->slot; });
    if (isTaken) return BarsRead::Damaged;
    bars.all.push_back(bar);
  }
  return BarsRead::Done;
}

}  // namespace fv
