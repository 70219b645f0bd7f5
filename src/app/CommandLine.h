#pragma once

#include <filesystem>

#include "engine/base/Text.h"
#include "engine/world/WorldSettings.h"

// The flags that the program knows. Each is read where it acts, from the `WorldSettings`.
namespace game::CommandLine {

engine::Text Help();

// What is wrong, in one line; empty when nothing is. Modes and scenes are looked up in the current world's content.
engine::Text Complaint(const engine::WorldSettings& settings);

// That of `-data`, else one that others don't disturb.
std::filesystem::path DataFolder(const engine::WorldSettings& settings);

// A friend's backend has a folder of its own, on the same device: who used to play there with the usual one finds his
// account. To be called before anything asks for the device's id.
void KeepDevice(const engine::WorldSettings& settings);

}  // namespace game::CommandLine
