#pragma once

// Between the camera's begin and end.
void Render2dStuff(); // what lies in front of the world
void RenderMenus();
