// The pictures of a PostScript file. Until its pages are complete they wait on the disk; then each stands in the file
// once: before the pages when several places show it, else where it is drawn.
#pragma once

#include <functional>
#include <map>

#include "platform/files/files.h"
#include "platform/graphics/paper/picture_packing.h"

namespace fv {

class PostScriptPictures {
 public:
  using Sink = std::function<void(std::string_view text)>;

  // One more place shows it. What it looks like is needed the first time.
  FileError use(int number, const PaperPicture* shown, const std::string& folder);

  // Both answer a failure of reading back.
  FileError define(const Sink& sink);  // all that pages share
  FileError draw(int number, bool smooth, const Sink& sink);

 private:
  struct Known {
    PackedPicture picture;  // without its bytes
    std::uint64_t at = 0;
    std::size_t dataBytes = 0, maskBytes = 0;
    int uses = 0;
    bool shared = false;
  };
  FileError text(const Known& known, bool ofMask, std::string& text) const;

  File file_;
  std::uint64_t end_ = 0;
  std::map<int, Known> known_;
};

}  // namespace fv
