#pragma once

// Walks over a text in memory, which ends with a zero, and cuts its parts off in place. All answer null at the end.
char *TakeLine(char *&text); // without the line's end
char *TakeWord(char *&line); // words are parted by blanks and tabs

// Files of tables: the next line that is neither empty nor a comment ("#"), from its first letter on. Commas and tabs
// become blanks.
char *TakeDataLine(char *&text);
char *CleanDataLine(char *line); // the same for a line by itself; it may be left empty
