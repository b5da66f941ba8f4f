#!/usr/bin/python3
"""Makes a database of font metrics from the TrueType fonts in some folders.

    make_font_database.py DATABASE FOLDER ...

Fonts that the library shall find a substitute for have to be in it, installed or not.
"""
import pathlib
import sqlite3
import sys

from fontTools.ttLib import TTFont

UNICODE = 0x14B00000
# The character sets that a font serves, by the bits of the two code page fields in its OS/2 table ...
CODE_PAGES = (
    {0: 0x14E40100, 1: 0x14E20100, 2: 0x14E30100, 3: 0x14E50100, 4: 0x14E60100, 5: 0x14E70100, 6: 0x14E80100, 7: 0x14E90100,
     16: 0x136A0100, 17: 0x13A40000, 18: 0x13A80000, 19: 0x13B50000, 20: 0x13B60000, 21: 0x15510000, 30: 0x80000100},
    {16: 0x13650100, 17: 0x13620100, 18: 0x13610100, 19: 0x13600100, 20: 0x135F0100, 21: 0x135E0100, 22: 0x135D0100, 23: 0x135C0100,
     24: 0x13590100, 25: 0x13570100, 26: 0x13540100, 27: 0x13070100, 28: 0x12E10100, 29: 0x12C40100, 30: 0x13520100, 31: 0x11B50100},
)
# ... by those of its Unicode ranges, and by the encoding of a Windows cmap.
RANGES = ({15: 0x81170100, 28: 0x81250100}, {20: 0x81480100, 24: 0x814C0000, 31: 0x815A0100}, {3: 0x815F0100})
ENCODINGS = {0: 0x201B0100, 1: UNICODE, 2: 0x13A40000, 3: 0x13A80000, 4: 0x13B60000, 5: 0x13B50000, 6: 0x15510000}

METRICS = """xAvgCharWidth usWeightClass usWidthClass fsType ySubscriptXSize ySubscriptYSize ySubscriptXOffset ySubscriptYOffset
    ySuperscriptXSize ySuperscriptYSize ySuperscriptXOffset ySuperscriptYOffset yStrikeoutSize yStrikeoutPosition sFamilyClass
    ulUnicodeRange1 ulUnicodeRange2 ulUnicodeRange3 ulUnicodeRange4 achVendID fsSelection usFirstCharIndex usLastCharIndex sTypoAscender
    sTypoDescender sTypoLineGap usWinAscent usWinDescent ulCodePageRange1 ulCodePageRange2 sxHeight sCapHeight""".split()
TEXTS = METRICS[15:20]
PANOSE = "FamilyType SerifStyle Weight Proportion Contrast StrokeVariation ArmStyle LetterForm Midline XHeight".split()
POST = """formatType italicAngle underlinePosition underlineThickness isFixedPitch minMemType42 maxMemType42 minMemType1
    maxMemType1""".split()


def columns(names, texts=()):
    return ", ".join(f"{name} {'TEXT' if name in texts else 'INTEGER'}" for name in names)


# Between fonts that are equally close the order of the rows decides, which depends on the indexes.
SCHEMA = f"""
CREATE TABLE font_names_tbl (fontName TEXT, fk INTEGER);
CREATE TABLE qel_charsets_tbl (fk INTEGER, charset INTEGER);
CREATE TABLE metric_tbl (pk INTEGER PRIMARY KEY, {columns(METRICS, TEXTS)});
CREATE TABLE panose_tbl (pk INTEGER PRIMARY KEY, fk INTEGER, {columns(PANOSE)});
CREATE TABLE post_tbl (pk INTEGER PRIMARY KEY, fk INTEGER, {columns(POST)});
CREATE INDEX font_names_by_name ON font_names_tbl (fontName);
CREATE INDEX font_names_by_font ON font_names_tbl (fk);
CREATE INDEX charsets_by_charset ON qel_charsets_tbl (charset);
CREATE INDEX panose_by_font ON panose_tbl (fk);
CREATE INDEX post_by_font ON post_tbl (fk);
"""


def charsets(font):
    os2 = font["OS/2"]
    fields = [(getattr(os2, f"ulCodePageRange{i + 1}", 0), bits) for i, bits in enumerate(CODE_PAGES)]
    fields += [(getattr(os2, f"ulUnicodeRange{i + 1}"), bits) for i, bits in enumerate(RANGES)]
    found = {charset for field, bits in fields for bit, charset in bits.items() if field >> bit & 1}
    found |= {ENCODINGS[t.platEncID] for t in font["cmap"].tables if t.platformID == 3 and t.platEncID in ENCODINGS}
    # They are asked for as numbers with a sign.
    return sorted(charset - (charset >> 31 << 32) for charset in found)


def letter_height(font, letter):
    """What OS/2 tables of old versions don't say."""
    glyph = font.getBestCmap().get(ord(letter)) if "glyf" in font and font.getBestCmap() else None
    return getattr(font["glyf"][glyph], "yMax", 0) if glyph else 0


def insert(database, table, row):
    database.execute(f"INSERT INTO {table} VALUES ({', '.join('?' * len(row))})", row)


def add(database, key, font):
    os2, post = font["OS/2"], font["post"]
    insert(database, "font_names_tbl", [font["name"].getDebugName(1), key])
    for charset in charsets(font):
        insert(database, "qel_charsets_tbl", [key, charset])
    if os2.version < 2:
        os2.sxHeight, os2.sCapHeight = letter_height(font, "x"), letter_height(font, "H")
    insert(database, "metric_tbl", [key] + [getattr(os2, name, 0) for name in METRICS])
    insert(database, "panose_tbl", [key, key] + [getattr(os2.panose, "b" + name) for name in PANOSE])
    fixed = [round(value * 65536) for value in (post.formatType, post.italicAngle)]
    insert(database, "post_tbl", [key, key] + fixed + [getattr(post, name) for name in POST[2:]])


def main(path, *folders):
    files = sorted(file for folder in folders for file in pathlib.Path(folder).rglob("*.tt?"))
    database = sqlite3.connect(path)
    database.executescript(SCHEMA)
    for key, file in enumerate(files, 1):
        with TTFont(file, lazy=True, fontNumber=0) as font:
            add(database, key, font)
    database.commit()


if __name__ == "__main__":
    main(*sys.argv[1:])
