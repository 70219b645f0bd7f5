#pragma once

#include "engine/base/Event.h"
#include "engine/base/PerWorld.h"
#include "engine/base/Text.h"

namespace engine {

class App {
 public:
  static inline PerWorld<Event<bool>> OnPaused;  // minimised
  static inline PerWorld<Event<bool>> OnHalted;  // and so without frames, see World::ReasonsToGoOn
  static inline PerWorld<Event<bool>> OnFocused;
  static inline PerWorld<Event<>> OnQuitting;
  static inline PerWorld<Event<>> OnClosed;  // the scenes are gone: finish jobs, write what is left
  static inline PerWorld<Event<Text>> OnDeepLink;

  static void Quit();  // at the end of the frame
  static bool IsQuitting();
};

// Load hooks, once in each world: before the first scene is built (message encoders), or after its creation hooks
// (expired preferences).
//   static const engine::LoadHook s_Encoders = engine::BeforeFirstScene(&RegisterEncoders);
struct LoadHook {};
LoadHook BeforeFirstScene(void (*hook)());
LoadHook AfterFirstScene(void (*hook)());

}  // namespace engine
