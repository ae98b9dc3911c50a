#include "docfile/flat/flat_embedded.h"

#include <cstdlib>
#include <string_view>

#include "docfile/flat/flat_bytes.h"
#include "shared/storages.h"

namespace fv {

namespace {

// ---- Versions up to 56: one stream, whose blocks stand behind their lengths

class OldStream {
 public:
  OldStream(FlatBytes& file, std::uint64_t place) : file_(file), place_(place) {}

  std::uint32_t number() {
    const Bytes bytes = file_.take(place_, 4);
    place_ += 4;
    return ByteReader(bytes).u32();
  }
  Bytes block() {
    const std::uint32_t size = number();
    const Bytes bytes = file_.take(place_, size);
    place_ += size;
    return bytes;
  }

 private:
  FlatBytes& file_;
  std::uint64_t place_;
};

enum OldFormat : std::uint32_t { Link = 1, Document = 2, Picture = 5 };

// The name of the class, behind what other programs look for it with.
FileError writeClass(Storage& data, Bytes name) {
  constexpr std::size_t NameAt = 28;
  ByteWriter to;
  for (const std::uint32_t number : {0xFFFE0001u, 0x00000A03u, 0xFFFFFFFFu}) to.u32(number);
  to.bytes.resize(NameAt);
  to.u32(std::uint32_t(name.size()));
  to.append(name);
  return writeWholeStream(data, "\1CompObj", to.bytes);
}

FileError writeDocument(Storage& data, Bytes document) {
  ByteWriter to;
  to.bytes.reserve(4 + document.size());
  to.u32(std::uint32_t(document.size()));
  to.append(document);
  return writeWholeStream(data, "\1Ole10Native", to.bytes);
}

// Its size is in hundredths of a millimetre.
FileError writePicture(Storage& data, std::uint32_t width, std::uint32_t height, Bytes metafile) {
  constexpr std::uint32_t Head[] = {0xFFFFFFFF, 3, 4, 1, 0xFFFFFFFF, 2, 0};
  ByteWriter to;
  for (const std::uint32_t number : Head) to.u32(number);
  to.u32(width);
  to.u32(height);
  to.u32(std::uint32_t(metafile.size()));
  to.append(metafile);
  return writeWholeStream(data, "\2OlePres000", to.bytes);
}

FileError convertOldStream(FlatBytes& file, std::uint64_t place, Storage& data) {
  OldStream from(file, place);
  from.number();  // the stream's version
  const std::uint32_t format = from.number();
  if (format != Link && format != Document) return FileError::Damaged;
  FileError error = writeClass(data, from.block());
  from.block();  // what it was made from, and which part of that
  from.block();
  if (format == Document && error == FileError::None) error = writeDocument(data, from.block());
  if (format == Link) {
    from.block();
    from.number();
    from.number();
  }
  from.number();
  if (from.number() != Picture || !asText(from.block()).starts_with("METAFILEPICT")) return error;
  const auto length = [&from] { return std::uint32_t(std::abs(std::int64_t(std::int32_t(from.number())))); };
  const std::uint32_t width = length(), height = length();
  const Bytes picture = from.block();
  constexpr std::size_t SizeAgain = 8;
  const bool isThere = error == FileError::None && picture.size() > SizeAgain;
  return isThere ? writePicture(data, width, height, picture.subspan(SizeAgain)) : error;
}

}  // namespace

FileError convertEmbedded(FlatBytes& file, std::uint64_t behindObject, Storage& data) {
  constexpr int FirstWithStorages = 57;
  if (file.version() < FirstWithStorages) return convertOldStream(file, behindObject, data);
  const Bytes image = file.takeCounted(behindObject);
  Storage source;
  const FileError error = openCompoundInMemory({image.begin(), image.end()}, source);
  return error == FileError::None ? CopyStorageTo(source, data) : error;
}

}  // namespace fv
