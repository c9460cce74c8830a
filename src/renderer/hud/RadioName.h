#pragma once

// The name of the radio station, for a moment after it was chosen.
void DrawRadioName();
