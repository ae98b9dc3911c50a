// Data that goes from program to program, through the clipboard or by dragging: an ordered list of formats, each with
// its bytes, the best one first.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "platform/desktop/windows/canvas.h"
#include "platform/desktop/windows/events.h"
#include "platform/graphics/image.h"
#include "platform/graphics/types.h"

namespace fv {

// Formats that other programs know. Any other name is one of our own; only programs of this system understand it.
namespace formats {
inline constexpr std::string_view Text = "Text";  // UTF-8
inline constexpr std::string_view RichText = "Rich Text Format";
inline constexpr std::string_view Html = "HTML";
inline constexpr std::string_view Bitmap = "Bitmap";  // a BMP file
inline constexpr std::string_view Png = "PNG";
inline constexpr std::string_view Metafile = "Metafile";
inline constexpr std::string_view EnhancedMetafile = "Enhanced Metafile";
inline constexpr std::string_view Files = "Files";                         // paths, each ended by a line feed
inline constexpr std::string_view EmbeddedObject = "Embedded Object";      // a document of an office program
inline constexpr std::string_view ObjectDescriptor = "Object Descriptor";  // what that document is
}  // namespace formats

class DataObject {
 public:
  using Bytes = std::vector<std::uint8_t>;

  void add(std::string_view format, Bytes bytes);
  // Made only when somebody asks for it, and then kept.
  void add(std::string_view format, std::function<Bytes()> make);

  bool empty() const { return entries_.empty(); }
  std::vector<std::string> formats() const;
  bool has(std::string_view format) const;
  Bytes read(std::string_view format) const;  // empty when the format isn't there or can't be had any more

  std::string text() const;
  void addText(std::string_view text);
  std::vector<std::string> files() const;
  void addFiles(const std::vector<std::string>& paths);

 private:
  struct Entry {
    std::string format;
    std::shared_ptr<std::function<Bytes()>> make;
    std::shared_ptr<Bytes> bytes;
  };
  std::vector<Entry> entries_;
};

struct ObjectDescriptor {
  std::string classId;   // "8BC6B165-B1B2-4EDD-aa47-dae2ee689dd6"
  std::string typeName;  // "OpenOffice Text Document"
  std::string file;      // from which it was copied; empty while that was never saved
  Size size;             // hundredths of a millimetre
};
std::optional<ObjectDescriptor> objectDescriptorOf(const DataObject& data);
void addObjectDescriptor(const ObjectDescriptor& descriptor, DataObject& data);

// What the clipboard holds now. Bytes of other programs are fetched when they are read.
DataObject clipboardData();
bool clipboardHas(std::string_view format);
void setClipboard(DataObject data);
void clearClipboard();
// Called after each change, also by other programs.
void setClipboardWatch(std::function<void()> changed);

enum class DropEffect : std::uint8_t { None = 0, Copy = 1, Move = 2, Link = 4 };
enum class DropPhase : std::uint8_t { Enter, Over, Leave, Drop };

struct DropEvent {
  DropPhase phase = DropPhase::Over;
  Point position;  // in the canvas
  Modifiers modifiers;
  std::uint8_t allowed = 0;  // effects that the giver takes part in, added up
  const DataObject& data;    // empty when the drag leaves
  bool allows(DropEffect effect) const { return (allowed & std::uint8_t(effect)) != 0; }
};

// Waits until the data is dropped somewhere, here or in another program, or the drag is given up (None). The picture
// hangs at the pointer, held at the given point.
DropEffect dragData(const Canvas& from, DataObject data, std::uint8_t allowed, const Image& picture = {},
                    Point heldAt = {});

}  // namespace fv
