#pragma once

class CPed;

// The states of somebody on his way to a place or to somebody, and what he does when he is there.
void ProcessSeekStates(CPed &ped);
