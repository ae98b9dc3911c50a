#!/usr/bin/env python3
"""Puts the icons that resources/icons.tsv names and the drawings in resources/pictures/ into one source file.

make_icons.py RESOURCES THEME OUTPUT
A drawing in resources/icons/ comes first, the desktop's icon theme second. Small buttons use the theme's size 16.
"""
import glob
import os
import re
import sys

TOOLS_ONLY = re.compile(r"<\?xml.*?\?>|<!--.*?-->|<metadata.*?</metadata>|<sodipodi:namedview[^>]*/>|"
                        r"<sodipodi:namedview.*?</sodipodi:namedview>", re.DOTALL)


def drawing(path):
    with open(path, encoding="utf-8") as file:
        return re.sub(r"\s+", " ", TOOLS_ONLY.sub("", file.read())).strip()


def drawings(folder, theme, name, at):
    own = os.path.join(folder, "icons", name + ".svg")
    if os.path.exists(own):
        return [(name, 24, drawing(own))]
    found = [(name, size, drawing(path)) for size in (16, 22)
             for path in glob.glob(os.path.join(theme, "*", str(size), name + ".svg"))[:1]]
    if not any(size == 22 for _, size, _ in found):
        sys.exit(f"{at}: error: neither resources/icons/ nor {theme} has a drawing of {name}")
    return found


def main():
    folder, theme, output = sys.argv[1:4]
    table = os.path.join(folder, "icons.tsv")
    sources, items = [], {}
    with open(table, encoding="utf-8") as file:
        for number, line in enumerate(file.read().splitlines()[1:], 2):
            name, bar_items = line.split("\t")
            sources += drawings(folder, theme, name, f"{table}:{number}")
            for item in map(int, bar_items.split()):
                if items.setdefault(item, name) != name:
                    sys.exit(f"{table}:{number}: error: bar item {item} has the icon {items[item]} already")
    # Larger drawings have a size of their own, written as 0.
    sources += [(os.path.basename(path)[:-4], 0, drawing(path))
                for path in glob.glob(os.path.join(folder, "pictures", "*.svg"))]
    text = ["// Made by the build from resources/icons.tsv.", '#include "platform/desktop/look/icon_sources.h"', "", "namespace fv {", "",
            "namespace {", "",
            "constexpr IconSource sources[] = {"]
    text += [f'    {{"{name}", {size}, R"svg({svg})svg"}},' for name, size, svg in sorted(sources)]
    text += ["};", "", "constexpr ItemIcon items[] = {"]
    text += [f'    {{{item}, "{name}"}},' for item, name in sorted(items.items())]
    text += ["};", "", "}  // namespace", "", "const std::span<const IconSource> iconSources = sources;",
             "const std::span<const ItemIcon> itemIcons = items;", "", "}  // namespace fv", ""]
    with open(output, "w", encoding="utf-8") as file:
        file.write("\n".join(text))


main()
