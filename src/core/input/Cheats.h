#pragma once

// Buttons pressed or words typed in the right order change the game: see CPad::DoCheats. The debug menu offers the same
// by name.
void AddCheatsToDebugMenu(); // once
