#include "dialogs/options/language_and_units.h"

#include "docfile/preferences.h"
#include "docfile/proof_language.h"
#include "drawing/view/ruler_marks.h"
#include "drawing/view/view_area.h"
#include "shared/attribute_ids.h"
#include "shared/strings.h"
#include "textedit/guides/grid.h"

namespace fv {

void listLanguages(const Control& list, std::string_view selected) {
  const std::vector<ProofLanguage>& languages = proofLanguages();
  for (std::size_t i = 0; i < languages.size(); ++i) list.add(languages[i].name, std::int64_t(i));
  for (int place = 0; place < list.count(); ++place) {
    if (languages[std::size_t(list.data(place))].tag == selected) list.select(place);
  }
  list.enable(!languages.empty());
}

const ProofLanguage* chosenLanguage(const Control& list) {
  return list.selected() < 0 ? nullptr : &proofLanguages()[std::size_t(list.data(list.selected()))];
}

static UnitType unitInUse(Axis axis) { return GetAttributeUnit(axis, AttributeId::PageMeasure); }

void listUnits(const Control& list, Axis axis) {
  for (const MeasurementUnit& unit : measurementUnits()) {
    const bool onlyForWeb = unit.type == UnitType::Pixels;
    if (unit.unitClass != UnitClass::Length || unit.type == UnitType::Meters) continue;
    if (onlyForWeb && publishingMode() != PublishingMode::Web) continue;
    const int place = list.add(LoadStringRes(unit.longName), std::int64_t(unit.type));
    if (unit.type == unitInUse(axis)) list.select(place);
  }
}

UnitType chosenUnit(const Control& list, Axis axis) {
  return list.selected() < 0 ? unitInUse(axis) : UnitType(list.data(list.selected()));
}

void useUnits(UnitPair units) {
  if (units == UnitPair{unitInUse(Axis::Horizontal), unitInUse(Axis::Vertical)}) return;
  SetMeasurementAttributeUnits(units);
  keepDefaultUnits(publishingMode(), units);
  RefreshLayoutGrid();
  invalidateRulers();
  RefreshPageView(ViewRefresh::Later);
}

}  // namespace fv
