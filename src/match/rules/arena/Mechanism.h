#pragma once

#include "engine/base/Bounds.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace game {

struct SoundIdentityReference;

// What the moving parts of arenas have in common.
namespace Mechanism {

bool IsShownOnly();  // on a pure client, where bodies belong to the host's stream

// Without heroes and props. Nothing pushes a hero out of solid ground, so what comes back waits for this.
bool IsPlaceFree(const Bounds& place);

void PlayForAll(const SoundIdentityReference& sound, Vector3 position);  // by the host, if it names a sound

// A place beside the component's object, in the space of what holds it: a template's root.
Vector3 FromParent(const Component& component, Vector3 local);

}  // namespace Mechanism
}  // namespace game
