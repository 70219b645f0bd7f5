#pragma once

#include <filesystem>

#include "engine/world/WorldSettings.h"

// Where a game keeps its things: the usual folder for who plays alone, one below "at" for each friend's address, and
// "shared" for a backend that others use. Whoever names a folder by -data gets that one as it is.
namespace game::DataFolders {

inline constexpr const char* kGameLock = "game-lock";  // of the one game that has the folder

std::filesystem::path Of(const engine::WorldSettings& settings);

std::filesystem::path OfSharedBackend(const engine::WorldSettings& settings);  // unless -data names another

// All of them are one device, so that a backend knows its player at whatever address it is. To be called before
// anything asks for the device's id.
void KeepDevice(const engine::WorldSettings& settings);

// A friend's new address goes on where the last one was left: nobody knows yet whether it is the same backend, and a
// log-in to another account forgets what was the former one's. To be called by who has the folder's lock, before
// anything reads a preference.
void GoOn(const engine::WorldSettings& settings);

// A shared backend used to have the player's own store. The first one with a folder of its own begins with a copy; the
// player keeps his. Throws FileFault.
void TakeSharedStore(const engine::WorldSettings& settings);

}  // namespace game::DataFolders
