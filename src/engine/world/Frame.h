#pragma once

#include "engine/base/Event.h"
#include "engine/base/PerWorld.h"

namespace engine {

// Where the engine's layers join a frame, in this order. The game uses the hooks of its components instead.
class Frame {
 public:
  static inline PerWorld<Event<>> OnSystem;      // what the system tells; also while the application is paused
  static inline PerWorld<Event<>> OnBegin;       // before anything; driven worlds wait for their jobs
  static inline PerWorld<Event<>> OnInput;       // pointer events, application notices
  static inline PerWorld<Event<>> OnReceive;     // network
  static inline PerWorld<Event<>> OnBeforeStep;  // each physics step: before the step hooks (planners advance)
  static inline PerWorld<Event<>> OnSimulate;    // each physics step: bodies, then contact hooks
  static inline PerWorld<Event<>> OnStepped;     // once, after the steps: bodies show where they are by now
  static inline PerWorld<Event<>> OnTweens;      // after routines, before late hooks
  static inline PerWorld<Event<>> OnRig;         // cameras follow
  static inline PerWorld<Event<>> OnLayout;      // interface
  static inline PerWorld<Event<>> OnSend;        // network
  static inline PerWorld<Event<>> OnDraw;
  static inline PerWorld<Event<>> OnEnd;  // after destruction and a requested scene load
};

// Called once in each world as it is made, before any object: how a layer of the engine joins the frame.
//   static const engine::EngineLayer s_Physics([] { Frame::OnSimulate->Add(&Simulate); });
class EngineLayer {
 public:
  explicit EngineLayer(void (*start)());
  static void StartAll();
};

}  // namespace engine
