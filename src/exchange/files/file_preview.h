// A picture of the file under the cursor, beside the list of a file dialog. It comes half a second after the selection
// has settled, so that moving through the list stays quick.
#pragma once

#include <functional>
#include <optional>
#include <string>

#include "platform/desktop/dialogs/file_chooser.h"
#include "platform/graphics/image.h"

namespace fv {

// The largest rectangle of these proportions in the middle of the box.
Rect FitRectToAspect(const Rect& box, int width, int height);

class PreviewListener : public FileListener {
 public:
  using Maker = std::function<std::optional<Image>(const std::string& path)>;
  explicit PreviewListener(Maker make) : make_(std::move(make)) {}

  bool opening(Dialog dialog) override;
  void selectionChanged(FileChooser& chooser) override;
  void timer(Dialog dialog, int number) override;
  void paint(Dialog dialog, int id, Surface& surface) override;

 protected:
  Dialog dialog_;

 private:
  Maker make_;
  std::string wanted_;
  std::string shown_;
  std::optional<Image> picture_;
  bool tried_ = false;  // nothing is said before the first file
};

}  // namespace fv
