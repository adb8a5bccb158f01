// This program runs without the phone app that surrounds the client on a phone.
#pragma once

namespace client {

// The client plays that app itself: signs in a player of its own, or the one of the command line. Unless the command
// line says otherwise, the backend is sought on this machine.
void playHostShell();

} // namespace client
