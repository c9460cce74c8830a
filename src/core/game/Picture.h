#pragma once

void InitPerFrame2d(); // before anything flat is drawn or printed in a frame

// Between these two the scene's camera draws. False when it cannot; then nothing of the frame is drawn.
bool DoRWStuffStartOfFrame(int topRed, int topGreen, int topBlue, int bottomRed, int bottomGreen, int bottomBlue,
                           int alpha);
void DoRWStuffEndOfFrame();
