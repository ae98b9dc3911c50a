#include "platform/graphics/paper/postscript_pictures.h"

#include <cstdio>

#include "platform/graphics/paper/postscript_drawing.h"

namespace fv {

using Colors = PackedPicture::Colors;

FileError PostScriptPictures::use(int number, const PaperPicture* shown, const std::string& folder) {
  Known& known = known_[number];
  if (known.uses++ > 0 || !shown) return FileError::None;
  if (file_ == NoFile) {
    const FileError error = createNamelessFile(folder, file_);
    if (error != FileError::None) return error;
  }
  known.picture = packed(*shown);
  known.at = end_;
  known.dataBytes = known.picture.data.size();
  known.maskBytes = known.picture.mask.size();
  for (std::string* part : {&known.picture.data, &known.picture.mask}) {
    const FileError error = writeFile(file_, asBytes(*part));
    if (error != FileError::None) return error;
    end_ += part->size();
    part->clear();
    part->shrink_to_fit();
  }
  return FileError::None;
}

FileError PostScriptPictures::text(const Known& known, bool ofMask, std::string& text) const {
  std::vector<std::uint8_t> bytes(ofMask ? known.maskBytes : known.dataBytes);
  std::size_t count = 0;
  const FileError error = readFileAt(file_, known.at + (ofMask ? known.dataBytes : 0), bytes, count);
  if (error != FileError::None) return error;
  appendAscii85(text, asText(bytes).substr(0, count));
  return FileError::None;
}

FileError PostScriptPictures::define(const Sink& sink) {
  std::size_t left = 64 << 20;  // of a printer's memory
  sink("FvDrawing begin\n");
  for (auto& [number, known] : known_) {
    const std::size_t bytes = known.dataBytes + known.maskBytes;
    if (known.uses < 2 || bytes > left) continue;
    left -= bytes;
    known.shared = true;
    for (const bool ofMask : {false, true}) {
      if (ofMask && !known.maskBytes) continue;
      std::string definition = (ofMask ? "/Y" : "/X") + std::to_string(number) +
                               " currentfile/ASCII85Decode filter/ReusableStreamDecode filter\n";
      const FileError error = text(known, ofMask, definition);
      if (error != FileError::None) return error;
      sink(definition + "def\n");
    }
  }
  sink("end\n");
  return FileError::None;
}

static std::string colorSpace(const PackedPicture& picture) {
  switch (picture.colors) {
    case Colors::Stencil:
      return colorOperands(picture.first, true) + "\n";
    case Colors::Two: {
      char table[13];
      const Color &a = picture.first, &b = picture.second;
      std::snprintf(table, sizeof table, "%02x%02x%02x%02x%02x%02x", a.red, a.green, a.blue, b.red, b.green, b.blue);
      return "[/Indexed/DeviceRGB 1<" + std::string(table) + ">]setcolorspace\n";
    }
    case Colors::Gray:
      return "/DeviceGray setcolorspace\n";
    case Colors::Rgb:
      break;
  }
  return "/DeviceRGB setcolorspace\n";
}

FileError PostScriptPictures::draw(int number, bool smooth, const Sink& sink) {
  const Known& known = known_.at(number);
  const PackedPicture& picture = known.picture;
  const std::string width = std::to_string(picture.size.width), height = std::to_string(picture.size.height);
  const std::string size =
      "<</ImageType 1/Width " + width + "/Height " + height + "/ImageMatrix[" + width + " 0 0 " + height + " 0 0]";
  const bool bits = picture.colors <= Colors::Two, stencil = picture.colors == Colors::Stencil;
  const std::string decode = stencil ? "[1 0]" : picture.colors == Colors::Rgb ? "[0 1 0 1 0 1]" : "[0 1]";
  const std::string filter = picture.packing == PackedPicture::Packing::Jpeg ? "/DCTDecode" : "/FlateDecode";
  const auto sharedData = [&](char kind, const std::string& filter) {
    return "/DataSource " + (kind + std::to_string(number)) + filter + " U";
  };

  std::string image = size + "/BitsPerComponent " + (bits ? "1" : "8") + "/Decode" + decode +
                      (smooth && !bits ? "/Interpolate true" : "");
  if (known.shared) image += sharedData('X', filter);
  image += ">>";
  std::string drawing = colorSpace(picture);
  if (known.maskBytes) {
    std::string mask = size + "/BitsPerComponent 1/Decode[0 1]";
    if (known.shared) {
      mask += sharedData('Y', "/FlateDecode");
    } else {  // it comes first and is kept, since both can't be read from the page at once
      drawing += "/Mask/FlateDecode B\n";
      const FileError error = text(known, true, drawing);
      if (error != FileError::None) return error;
      mask += "/DataSource Mask";
    }
    image = "<</ImageType 3/InterleaveType 3/DataDict" + image + "/MaskDict" + mask + ">>>>";
  }
  if (known.shared) {
    sink(drawing + image + (stencil ? "imagemask\n" : "image\n"));
    return FileError::None;
  }
  drawing += image + filter + (stencil ? " K\n" : known.maskBytes ? " J\n" : " I\n");
  const FileError error = text(known, false, drawing);
  if (error == FileError::None) sink(drawing);
  return error;
}

}  // namespace fv
