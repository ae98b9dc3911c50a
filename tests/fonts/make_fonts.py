#!/usr/bin/env python3
"""Makes the fonts that tests measure with: round widths, so that expected lines can be worked out by eye.

Every character is 50 hundredths of the em wide, but the space 25, "i" and "l" 20, "m" and "W" 80. Bold letters are 10
wider. "AV", "VA" and "To" stand 10 closer. A letter fills the box from 5 to 5 before its advance, from the baseline to
70; "o" is a circle of quadratic arcs in that box. Ascent 80, descent 20.
"""
from pathlib import Path

from fontTools.feaLib.builder import addOpenTypeFeaturesFromString
from fontTools.fontBuilder import FontBuilder
from fontTools.pens.ttGlyphPen import TTGlyphPen

WIDTHS = {" ": 250, "\u00a0": 250, "i": 200, "l": 200, "m": 800, "W": 800}


def box(width):
    pen = TTGlyphPen(None)
    pen.moveTo((50, 0))
    for point in ((50, 700), (width - 50, 700), (width - 50, 0)):
        pen.lineTo(point)
    pen.closePath()
    return pen.glyph()


def ring(width):
    pen = TTGlyphPen(None)
    left, right, middle = 50, width - 50, width // 2
    pen.moveTo((left, 350))
    for control, end in (((left, 700), (middle, 700)), ((right, 700), (right, 350)),
                         ((right, 0), (middle, 0)), ((left, 0), (left, 350))):
        pen.qCurveTo(control, end)
    pen.closePath()
    return pen.glyph()


def make(path, style, bold, italic):
    characters = [c for code in range(32, 256) for c in bytes([code]).decode("cp1252", "ignore")]
    names = {ord(c): f"uni{ord(c):04X}" for c in characters}
    extra = 100 if bold else 0
    advances = {".notdef": 500 + extra}
    glyphs = {".notdef": box(500 + extra)}
    for c in characters:
        name, width = names[ord(c)], WIDTHS.get(c, 500)
        if c.strip():
            width += extra
        advances[name] = width
        glyphs[name] = TTGlyphPen(None).glyph() if not c.strip() else ring(width) if c == "o" else box(width)
    font = FontBuilder(1000, isTTF=True)
    font.setupGlyphOrder(list(glyphs))
    font.setupCharacterMap(names)
    font.setupGlyf(glyphs)
    font.setupHorizontalMetrics({name: (advance, 50) for name, advance in advances.items()})
    font.setupHorizontalHeader(ascent=800, descent=-200)
    font.setupNameTable({"familyName": "Round Widths", "styleName": style, "fullName": f"Round Widths {style}",
                         "psName": f"RoundWidths-{style.replace(' ', '')}", "version": "1"})
    font.setupOS2(usWinAscent=800, usWinDescent=200, sTypoAscender=800, sTypoDescender=-200, xAvgCharWidth=500,
                  usWeightClass=700 if bold else 400, fsSelection=(0x20 if bold else 0) | (1 if italic else 0) or 0x40)
    font.setupPost(underlinePosition=-100, underlineThickness=50, italicAngle=-12 if italic else 0)
    font.font["head"].macStyle = (1 if bold else 0) | (2 if italic else 0)
    font.font["head"].created = font.font["head"].modified = 0
    font.font.recalcTimestamp = False
    pairs = "".join(f"pos {names[ord(a)]} {names[ord(b)]} -100; " for a, b in ("AV", "VA", "To"))
    addOpenTypeFeaturesFromString(font.font, "feature kern { " + pairs + "} kern;")
    font.save(path)


folder = Path(__file__).parent
for style, bold, italic in (("Regular", False, False), ("Bold", True, False), ("Italic", False, True),
                            ("Bold Italic", True, True)):
    make(folder / f"round_{style.lower().replace(' ', '_')}.ttf", style, bold, italic)
