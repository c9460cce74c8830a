#pragma once

namespace platform {

// Tells the user something that cannot wait, and returns when he has read it. Where there is no display, or nobody in
// front of it, the text goes to standard error.
void showAlert(const char *message, const char *text, const char *button, bool isAttended = true);
// True for the first button; false also where nobody can be asked.
bool askAlert(const char *message, const char *text, const char *yes, const char *no);

} // namespace platform
