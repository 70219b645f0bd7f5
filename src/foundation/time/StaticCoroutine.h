#pragma once

#include "foundation/core/MonoSingleton.h"

namespace game {

// Hosts routines that belong to no object: they go on through scene changes.
class StaticCoroutine : public MonoSingletonCreateableDontDestroyOnLoad<StaticCoroutine> {
  DESCRIBED(StaticCoroutine, MonoSingletonCreateableDontDestroyOnLoad<StaticCoroutine>)

 public:
  static RoutineHandle Start(Routine routine);
  static void Stop(const RoutineHandle& routine);
};

}  // namespace game
