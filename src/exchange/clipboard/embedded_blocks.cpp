#include "exchange/clipboard/embedded_blocks.h"

#include <utility>

#include "docfile/streams/object_streams.h"
#include "exchange/clipboard/picture_blocks.h"
#include "exchange/embedded/embedded_objects.h"
#include "platform/files/compound_file.h"

namespace fv {

void writeEmbeddedBlock(ByteWriter& to, const PageObject& object, const PageObject* attributeBox,
                        const PageObject* outline) {
  writeObjectBlock(to, object);
  to.u16(attributeBox != nullptr);
  if (attributeBox) writeObjectBlock(to, *attributeBox);
  to.u16(outline != nullptr);
  if (outline) writeOutlineBlock(to, *outline);
  Storage copy = createCompoundInMemory();
  std::vector<std::uint8_t> image;
  if (copyEmbedded(object, copy) == FileError::None) compoundImage(copy, image);
  for (const std::vector<std::uint8_t>& bytes : {image, object.as<OleData>()->colorMap}) {
    to.u32(std::uint32_t(bytes.size()));
    to.append(bytes);
  }
}

bool readEmbeddedBlock(ByteReader& from, PasteBuffer& to) {
  OwnedObject object = readObject(from);
  OleData* ole = object ? object->as<OleData>() : nullptr;
  if (!ole) return false;
  ole->geometry.storageNumber = -1;
  ole->style.attributeObjectId = NoObject;
  if (from.u16() != 0) {
    OwnedObject box = readObject(from);
    if (!box || !box->as<ShapeData>()) return false;
    box->as<ShapeData>()->geometry.linkedObjectId = object->id;
    ole->style.attributeObjectId = box->id;
    to.objects.push_back(std::move(box));
  }
  if (from.u16() != 0 && !readOutlineBlock(from, *object, to)) return false;
  const Bytes image = from.take(from.u32()), colors = from.take(from.u32());
  ole->colorMap.assign(colors.begin(), colors.end());
  Storage storage;
  if (!from.good() || openCompoundInMemory({image.begin(), image.end()}, storage) != FileError::None) return false;
  changeStorage(*object, storeEmbedded(storage));
  to.objects.push_back(std::move(object));
  return bool(embeddedStorage(*to.objects.back()));
}

}  // namespace fv
