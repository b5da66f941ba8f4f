#pragma once

#include <cstddef>

namespace qel {

class AbstractObject;
class String;

// How text leaves the library as bytes: in paths, logs, addresses and names inside other files. 8-bit text has joined UTF-16 with a unit
// for each byte, so units that spell a character of UTF-8 byte by byte are written as these bytes. Every other unit is encoded as the
// character that it is. So both "ü" as two bytes and "ü" as the unit U+00FC leave as the same two bytes.
// Real text can spell such a character by chance, as "LIBERTÉ !" does with a no-break space. It is told from bytes by what stands around
// it. In a few cases, such as "»Ä«", that fails: so pass text that is known to be real to appendDecoded().

/// Writes the character at `text`, at most 4 bytes, and returns the place behind them. `text` moves behind the character; it must be before
/// `end`. What stands before it, from `begin` on, helps to tell text from bytes. A lone surrogate becomes "?".
unsigned char* writeOutgoing(unsigned char* out, unsigned short const* begin, unsigned short const*& text, unsigned short const* end);

/// Writes `count` units, "?" for zeros among them, at most `room` bytes with the terminator, and returns the length of the whole result:
/// `room` or more means that it was cut, maybe within a character.
std::size_t textToBytes(unsigned short const* text, std::size_t count, char* bytes, std::size_t room);

/// Writes as many whole characters of a terminated text as fit into `room` bytes, and returns the place behind them. Nothing terminates
/// them.
unsigned char* writeFitting(unsigned char* out, std::size_t room, unsigned short const* text);

/// Appends text that was read from UTF-8, so that no unit of it can be a byte.
String& appendDecoded(String& bytes, unsigned short const* text, int count);

/// The text of an object: its toString(), but a text in UTF-16, whose toString() has only Latin-1, is encoded into `area`.
String const& outgoingText(AbstractObject const& object, String& area);

}
