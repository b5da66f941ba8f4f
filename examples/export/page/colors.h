#pragma once

// The colours of the page and its charts, as 0xBBGGRR.
constexpr unsigned int TEXT = 0x40301F;
constexpr unsigned int SMALL_TEXT = 0x6B5F54;
constexpr unsigned int PAPER = 0xFBF9F7;
constexpr unsigned int LINES = 0xE4DFDA;
constexpr unsigned int AXIS = 0x8A7F74;
constexpr unsigned int RAIN = 0xC68C4B;
constexpr unsigned int WETTEST = 0x66390F;
