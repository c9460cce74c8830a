#pragma once

#include <string>

// A newer version of the game, offered when the program starts. `resources` is the bundle's folder of that name, and
// `server` an https address. Every failure only means that nothing is offered. Main thread; may take some seconds.
//
// tools/publish writes what this needs: version.sha and update.pem, the public key, into the bundle; version.sha,
// updater and updater.sig onto the server.

// Does the server publish another version than the one that lies in the bundle?
bool FindUpdate(const std::string &resources, const std::string &server);
// Fetches what installs it into a folder of its own and returns its path; empty, and nothing is left of it, unless it
// was signed with the key whose public half lies in the bundle.
std::string FetchUpdater(const std::string &resources, const std::string &server);
// Asks the player, when the settings name a server. Ends the program when the updater runs.
void OfferUpdate(const std::string &resources);
