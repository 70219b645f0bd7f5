#pragma once

#include <memory>

namespace engine {
class World;
struct WorldSettings;
}  // namespace engine

namespace game {

namespace tessel {
class LocalBackend;
}

// The backends that the program runs itself.
namespace Backends {

// For a player without another one: -endpoint then names it. None where it can't have its store or its port.
std::unique_ptr<tessel::LocalBackend> StartOwn();

// One for many players, with its console, until it is ended. The result is the program's.
int Serve(engine::World& world, const engine::WorldSettings& settings);

}  // namespace Backends
}  // namespace game
