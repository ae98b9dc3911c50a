// Records that fill up to a border. Only a picture knows where that is, so the metafile is drawn into one beside the
// real surface.
#pragma once

#include <optional>

#include "platform/graphics/metafiles/metafile_player.h"

namespace fv {

struct FloodFill {
  PointF at;  // in the coordinates of the records
  Color color;
  bool upToColor = true;  // else over all that has it
};
std::optional<FloodFill> floodFillOf(const Metafile& metafile, const MetafileRecord& record);
bool hasFloodFills(const Metafile& metafile);

class FloodFiller {
 public:
  FloodFiller(const Metafile& metafile, const RectF& target);

  void play(Bytes record) { player_.play(record); }
  // What is filled, in the coordinates of the records; from then on it has the brush's color. Nothing any more when the
  // fills before took as much work as no sound drawing asks for.
  Path fill(const FloodFill& fill);

 private:
  Image image_;
  std::unique_ptr<Surface> surface_;
  MetafilePlayer player_;
  std::int64_t pixelsLeft_;
};

}  // namespace fv
