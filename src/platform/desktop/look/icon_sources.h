// The drawings that the build compiles in.
#pragma once

#include <span>
#include <string_view>

namespace fv {

struct IconSource {
  std::string_view name;
  int size;  // of its drawing, in pixels; 0: a larger drawing, see pictures.h
  std::string_view svg;
};

struct ItemIcon {
  int item;
  std::string_view icon;
};

extern const std::span<const IconSource> iconSources;  // by name, then size
extern const std::span<const ItemIcon> itemIcons;      // by item

}  // namespace fv
