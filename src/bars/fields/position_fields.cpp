#include <array>

#include "bars/bar_fields.h"
#include "drawing/view/readouts.h"
#include "frame/page/geometry_boxes.h"
#include "model/edit_state.h"
#include "platform/desktop/look/icons.h"
#include "textedit/drags/keyboard_steps.h"

namespace fv {

namespace {

class PositionField : public BarField {
 public:
  ControlDescription describe(const FieldPlace& place) const override {
    const int type = place.its().type;
    ControlDescription control{.kind = ControlKind::Edit, .id = type, .spin = true};
    control.picture = iconOfItem(type);
    return control;
  }

  void show(const FieldPlace& place, bool enabled) const override {
    const PageObject* object = enabled ? GetCurrentObject().get() : nullptr;
    if (!object) return showText(place.control(), {});
    const ObjectReadouts now = FormatObjectReadouts(*object);
    const std::array shown{&now.x, &now.y, &now.width, &now.height, &now.angle};
    showText(place.control(), *shown[std::size_t(place.its().type - GeometryBox::Left)]);
  }

  void type(const FieldPlace& place) const override { HandleGeometryBox(place.its().type); }
  bool isWhole(const FieldPlace& place) const override {
    return typedMeasure(place.control(), place.its().type, BadInput::Ignore).has_value();
  }
  void enter(const FieldPlace&) const override { HandleGeometryBox(GeometryBox::Apply); }

  void step(const FieldPlace& place, int steps) const override {
    using enum NudgeCode;
    static constexpr std::pair<NudgeCode, NudgeCode> Codes[] = {
        {Left, Right}, {Down, Up}, {Narrower, Wider}, {Lower, Higher}, {TurnRight, TurnLeft}};
    if (steps == 0) return EndNudge();
    const auto& [less, more] = Codes[std::size_t(place.its().type - GeometryBox::Left)];
    NudgeSelection(steps > 0 ? more : less, true);
  }
};

}  // namespace

const BarField& positionField() {
  static const PositionField kind;
  return kind;
}

}  // namespace fv
