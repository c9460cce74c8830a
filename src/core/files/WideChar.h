#pragma once

// One character of the game's texts: 16 bits on every platform, which wchar_t is not. Literals are written u"...".
typedef char16_t wchar;
