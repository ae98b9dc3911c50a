#include "docfile/records/record_upgrades.h"

#include <unordered_set>

#include "docfile/flat/flat_records.h"
#include "docfile/records/pantone_palette.h"
#include "model/colors/color_queries.h"
#include "model/objects/groups.h"
#include "model/objects/object_geometry.h"
#include "model/objects/object_kinds.h"
#include "model/objects/object_lists.h"
#include "model/objects/object_queries.h"
#include "model/pages/layout_records.h"
#include "model/publication.h"
#include "shared/strings.h"

namespace fv {

// ---- Colors

void upgradeColors(ColorTable& table, int version, bool web) {
  if (version < 93) {
    ConvertLegacyPantone(table);
    UpgradeLegacyPantone(table);
  }
  ColorTableEntry& webText = table.entries[ColorTable::WebText];
  if (version < 95) {  // the entry is new
    webText = ColorTableEntry();
    if (web) AddWebTextColor(table);
  } else if (version < 100 && !webText.name.empty() && webText.color != PublicationColor) {
    // A user's color makes room.
    const int free = table.freeEntry();
    if (free >= 0) table.entries[free] = webText;
    webText = ColorTableEntry();
  }
  for (ColorTableEntry& entry : table.entries) {
    if (entry.pantoneValue == 0) entry.pantoneValue = -1;
  }
}

ColorValue ValidateColorRef(const PageObject& object, ColorValue color) {
  if (color == NoColor || color == OwnColors) return color;
  const Publication* publication = publicationOf(&object);
  return publication && FindColorEntry(publication->colors, color) >= 0 ? color : BlackValue;
}

// ---- Pictures

void upgradePictureEntry(PictureEntry& entry, int version) {
  if (sameText(entry.formatName, "tif")) entry.formatName = "x";
  if (version < 80 && sameText(entry.formatName, "eps")) entry.formatName = "y";
}

// ---- Objects

void ConvertPageLink(PageObject* object) {
  if (!object || object->oldPageLink == 0) return;
  HyperlinkRecord link;
  link.linkKind = HyperlinkKind::Page;
  link.targetPage = PageSlot(object->oldPageLink - 1);
  const int id = AddHyperlink(publicationOf(object)->hyperlinks, link);
  object->hyperlinkId = std::uint16_t(id > 0 ? id : 0);
  object->oldPageLink = 0;
}

void upgradeObject(PageObject& object, int version) {
  if (version >= 100) return;
  if (version <= 70) object.objectFlags &= ~ObjectFlags::Locked;
  if (version < 85) ConvertPageLink(&object);
  if (version < 95) return;
  const auto validate = [&](ColorValue& color) { color = ValidateColorRef(object, color); };
  if (LineData* line = object.as<LineData>()) validate(line->style.color);
  if (PictureData* picture = object.as<PictureData>()) validate(picture->style.color);
  if (OleData* ole = object.as<OleData>()) validate(ole->style.color);
  if (ShapeData* shape = object.as<ShapeData>()) {
    validate(shape->style.lineColor);
    validate(shape->style.fillColor);
  }
}

// ---- Pages

static void dropSecondOutlines(ObjectList& page) {
  std::unordered_set<std::int32_t> owners;
  for (PageObject& outline : page.outlines) {
    const bool first = owners.insert(outline.as<OutlineData>()->ownerId.value).second;
    if (!first) FreeObjectRecord(page.outlines.take(outline));
  }
}

static void dropEmptyGroups(ObjectList& page) {
  for (PageObject& group : page.objects) {
    if (group.isGroup() && CollectGroupMembers(&group).empty()) FreeObjectRecord(page.objects.take(group));
  }
}

// Members of groups that are gone, or could not be read, stand alone.
static void leaveLostGroups(ObjectList& page) {
  std::unordered_set<std::int32_t> groups;
  for (const PageObject& object : page.objects) {
    if (object.isGroup()) groups.insert(object.id.value);
  }
  for (PageObject& object : page.objects) {
    if (!groups.contains(object.groupId.value)) object.groupId = NoObject;
  }
}

// Lines and fills of pictures got a box of their own. It shows nothing here, as nothing was there.
static void addAttributeBoxes(ObjectList& page) {
  for (PageObject& object : page.objects) {
    PictureData* picture = object.as<PictureData>();
    OleData* ole = object.as<OleData>();
    if ((!picture && !ole) || GetAttributeObject(&object) != &object) continue;
    InsertObjectCopy(&page, &object, CopyInsert::WithAttributeBox);
    ShapeStyle& box = GetAttributeObject(&object)->as<ShapeData>()->style;
    box.lineWidth = 0;
    box.fillPattern = PatternCode::None;
    UpdateLinkedBounds(&object);
    (picture ? picture->style.borderPercent : ole->style.borderPercent) = 0;
  }
}

void upgradePage(ObjectList& page, int version) {
  if (version < 73) dropSecondOutlines(page);
  if (version <= 73) dropEmptyGroups(page);
  leaveLostGroups(page);
  if (version == 73 || version <= LastFlatVersion) addAttributeBoxes(page);
  if (version < 40) {  // columns had no heights
    const LayoutScope scope(&page);
    RecomputeColumnEntries(0, false, 1);
  }
}

}  // namespace fv
