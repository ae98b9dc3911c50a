#include "model/objects/objects.h"

namespace fv {

bool sameLine(const ParagraphLine& a, const ParagraphLine& b) { return a == b || (a && b && *a == *b); }

bool operator==(const TextData& a, const TextData& b) {
  return a.words == b.words && a.origin == b.origin && a.corners == b.corners && a.fullRect == b.fullRect &&
         a.visibleRect == b.visibleRect && sameLine(a.lineAbove, b.lineAbove) && sameLine(a.lineBelow, b.lineBelow) &&
         a.drawMode == b.drawMode && a.backgroundMode == b.backgroundMode && a.wrapWord == b.wrapWord &&
         a.contentsLevel == b.contentsLevel && a.spaceAbove == b.spaceAbove &&
         a.spaceAbovePercent == b.spaceAbovePercent && a.spaceAboveMode == b.spaceAboveMode && a.color == b.color &&
         a.pattern == b.pattern && a.tint == b.tint && a.framePageId == b.framePageId && a.frameFlags == b.frameFlags;
}

static PageObject::Data dataOf(ObjectKindCode kind) {
  switch (kind) {
    case ObjectKindCode::Line:
      return LineData();
    case ObjectKindCode::Ole:
      return OleData();
    case ObjectKindCode::Text:
      return TextData();
    case ObjectKindCode::Picture:
      return PictureData();
    case ObjectKindCode::Outline:
      return OutlineData();
    case ObjectKindCode::Group:
      return GroupData();
    default:
      return ShapeData();
  }
}

PageObject::PageObject(ObjectKindCode code) : kind(code), data(dataOf(code)) {}

}  // namespace fv
