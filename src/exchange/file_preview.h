// A picture of the file under the cursor, beside the list of a file dialog. It comes half a second after the selection
// has settled, so that moving through the list stays quick.
#pragma once

#include <functional>
#include <optional>
#include <string>

#include "platform/desktop/dialog.h"
#include "platform/graphics/image.h"

namespace fv {

// The largest rectangle of these proportions in the middle of the box.
Rect FitRectToAspect(const Rect& box, int width, int height);

class FilePreview {
 public:
  using Maker = std::function<std::optional<Image>(const std::string& path)>;
  explicit FilePreview(Maker make) : make_(std::move(make)) {}

  // The dialog hands these events on.
  void selectionChanged(const Dialog& dialog, const std::string& path);
  void timer(const Dialog& dialog, int number);
  void paint(const Dialog& dialog, int id, Surface& surface) const;

 private:
  Maker make_;
  std::string wanted_;
  std::string shown_;
  std::optional<Image> picture_;
  bool tried_ = false;  // nothing is said before the first file
};

}  // namespace fv
