/*
 * Destroys its own component on creation and does nothing else.
 */
#include "telemetry/consent/TrackingIDManager.h"

namespace game {

REGISTER(TrackingIDManager);

void TrackingIDManager::OnCreate() { Destroy(Ref<Component>(this)); }

}  // namespace game
