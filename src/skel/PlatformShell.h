#pragma once

// What the event layer asks of the machine. Only src/skel calls these, and the few places that need the user's folder.

// Milliseconds of a clock that neither stands still nor is set by anybody.
double psTimer();

// Folder of settings, saves and replays: always an absolute path, made with its parents when it is not there.
const char *_psGetUserFilesFolder();

// 0 when the folder exists or was made. Makes missing parents too.
int _psCreateFolder(const char *path);
