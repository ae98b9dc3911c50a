// The rows of tables: each becomes a paragraph with a tab between its cells, and a stop for each column.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "exchange/texts/rtf_looks.h"

namespace fv {

class RtfRow {
 public:
  void describe(RtfAction action, std::int32_t length);  // its edges, and the gap between cells
  void endCell(const RtfShape& shape);
  void end();

  // That of the first cell, but for its alignment; none outside of rows, and before a cell has ended.
  const std::optional<RtfShape>& shape() const { return shape_; }
  bool firstOnStop() const;  // aligned in its column, not as the whole line would be
  int tabs() const;          // in front of text in the present cell, at the start of a line
  TabTable stops() const;

 private:
  std::optional<RtfShape> shape_;
  std::vector<TextAlignment> cells_;
  std::vector<std::int16_t> edges_;
  int gap_ = 0;
};

}  // namespace fv
