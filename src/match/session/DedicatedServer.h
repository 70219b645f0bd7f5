#pragma once

namespace game {

// Makes a world that has only just started a dedicated server, with the mode, arena and port of its command line.
void StartDedicatedServer();

}  // namespace game
