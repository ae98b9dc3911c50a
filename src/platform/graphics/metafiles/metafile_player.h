// Draws metafiles onto a surface, whole or record by record, and turns each kind into the other.
#pragma once

#include <functional>
#include <memory>

#include "platform/graphics/metafiles/metafile_records.h"
#include "platform/graphics/surface.h"

namespace fv {

// Keeps what the records build up: pens, brushes, fonts, mapping, clip, path. The surface gets its state back at the
// end.
class MetafilePlayer {
 public:
  // The picture's frame comes to lie on the target, in the surface's coordinates.
  MetafilePlayer(Surface& surface, const Metafile& metafile, const RectF& target);
  ~MetafilePlayer();
  MetafilePlayer(const MetafilePlayer&) = delete;
  MetafilePlayer& operator=(const MetafilePlayer&) = delete;

  // One record, as it stands in the metafile or rewritten. False when it is unsound or asks for something that is not
  // drawn; the next ones can still be played.
  bool play(Bytes record);

  void fillRegion(const Path& area);  // with the brush of now; in the coordinates of the records

  // From the coordinates of the records, as they are now, to those of the surface.
  Matrix mapping() const;

 private:
  struct State;
  std::unique_ptr<State> state_;
};

// False when some record could not be played; all others are drawn, unless it is told to end before.
bool playMetafile(Surface& surface, const Metafile& metafile, const RectF& target,
                  const std::function<bool()>& goesOn = {});

// The size is the one a plain metafile gets, in hundredths of a millimetre; others know theirs.
Metafile enhancedMetafile(const Metafile& windows, Size size = {});
// A placeable one with the same physical size.
Metafile windowsMetafile(const Metafile& enhanced);

}  // namespace fv
