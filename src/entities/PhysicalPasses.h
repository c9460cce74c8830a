#pragma once

// What the passes of a body tell its contacts: while it tries only a part of its way, which part of the frame that
// takes.
extern float partOfFrame;
