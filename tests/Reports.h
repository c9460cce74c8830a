#pragma once

// Failed checks of the game (KX7_CHECK) that were reported since the last call, or since the test began. A test fails
// when it ends with reports that it did not ask for.
int TakeReports();
