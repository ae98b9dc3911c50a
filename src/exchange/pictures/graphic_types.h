// The picture formats that can be imported and exported, as the machine's settings list them, and which of them a file
// has.
#pragma once

#include <string>
#include <vector>

#include "platform/desktop/dialogs/file_chooser.h"
#include "platform/files/bytes.h"

namespace fv {

struct GraphicType {
  std::string name, library, extension;  // "x": TIFF, "y": EPS
  char route = '-';                      // - read by this program, P Photo CD, I and A by the library, + by any
  char kind = 'R';                       // R raster, B bitmap, V drawing, - EPS, U all files
  int number = 0;
  int code = -1;  // of what such files begin with

  std::string fileExtension() const;
};

enum class TypeList { Import, Export };
const std::vector<GraphicType>& graphicTypes(TypeList list);  // by name; all pictures and all files end the first
const GraphicType* findGraphicType(TypeList list, std::string_view name);

// As a file dialog offers them.
std::vector<FileType> fileTypesOf(TypeList list);

// By what the file holds, whatever it is called; null for one that nobody reads.
const GraphicType* DetectGraphicType(const std::string& path);
// The type that the user chose counts where several describe the same file.
const GraphicType* RecognizeGraphicType(const std::string& path, const GraphicType* chosen);
const GraphicType* RecognizeGraphicType(Bytes start, const GraphicType* chosen);
bool isPhotoCdImage(Bytes start);

}  // namespace fv
