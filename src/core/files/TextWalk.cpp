#include "core/files/TextWalk.h"

#include <cstring>

// Ends the part before the first of these letters, and moves on behind that.
static char *CutAtAny(char *&text, const char *letters) {
    char *part = text;
    text += strcspn(text, letters);
    if(*text)
        *text++ = '\0';
    return part;
}

char *TakeLine(char *&text) { return *text ? CutAtAny(text, "\n") : nullptr; }

char *TakeWord(char *&line) {
    line += strspn(line, " \t");
    return *line ? CutAtAny(line, " \t") : nullptr;
}

char *CleanDataLine(char *line) {
    for(char *c = line; *c; c++)
        if(static_cast<unsigned char>(*c) < ' ' || *c == ',')
            *c = ' ';
    return line + strspn(line, " ");
}

char *TakeDataLine(char *&text) {
    while(char *line = TakeLine(text)) {
        line = CleanDataLine(line);
        if(*line && *line != '#')
            return line;
    }
    return nullptr;
}
