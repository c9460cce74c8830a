#pragma once

class CEntity;

// What the passes of a body and its contacts tell each other.

// A car on rails notices only what it runs into, and leaves its rails then.
void LeaveRails(CEntity *entity);

// While a body tries only a part of its way: which part of the frame that takes.
extern float partOfFrame;
