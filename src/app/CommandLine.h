#pragma once

#include "engine/base/Text.h"
#include "engine/world/WorldSettings.h"

// The flags that the program knows. Each is read where it acts, from the `WorldSettings`.
namespace game::CommandLine {

engine::Text Help();

// What is wrong, in one line; empty when nothing is. Modes and scenes are looked up in the current world's content.
engine::Text Complaint(const engine::WorldSettings& settings);

}  // namespace game::CommandLine
