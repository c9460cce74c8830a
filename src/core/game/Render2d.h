#pragma once

void InitPerFrame2d(); // before anything flat is drawn or printed in a frame
// Between the camera's begin and end.
void Render2dStuff(); // what lies in front of the world
void RenderMenus();
