#pragma once

#include "foundation/core/Engine.h"

namespace game {

// Matches on this device, against bots or for others. Their arenas and modes are those of the GameServerConnector.
namespace MatchHost {

bool HasArena(const Text& modeId);
void Start(const Text& modeId);        // against bots
void StartServer(const Text& modeId);  // for others, match after match
void Host(const Text& modeId);         // in the present scene

void CallBots();            // of a selected mode, once the player's ticket is cancelled
double SecondsUntilBots();  // for who doesn't find others in time

}  // namespace MatchHost

}  // namespace game
