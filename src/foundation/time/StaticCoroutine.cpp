/*
 * Forwards to the single instance. The Component:: prefix is needed, as a plain Start or Stop
 * would call itself.
 */
#include "foundation/time/StaticCoroutine.h"

namespace game {

REGISTER(StaticCoroutine);

RoutineHandle StaticCoroutine::Start(Routine routine) { return Inst()->Component::Start(std::move(routine)); }
void StaticCoroutine::Stop(const RoutineHandle& routine) { Inst()->Component::Stop(routine); }

}  // namespace game
