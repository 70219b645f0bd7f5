#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace game {

// Ends, shows or hides parts of a scene, depending on what this process is in the match.
class NetworkActionTrigger : public Component {
  DESCRIBED(NetworkActionTrigger, Component)

 public:
  enum Method { None = 0, OnAwake = 2, OnStart = 4, OnUpdate = 8 };               // when it looks
  enum Statement { AlwaysTrue = 0, IsHeadless = 2, IsServer = 4, IsClient = 8 };  // any of them; none is false
  enum class Action { None, Destroy, DestroyImmediate, Enable, Disable, DestroyRenderer, DisableRenderer };

  FIELD(method, Method) = OnAwake;
  FIELD(statement, Statement) = IsHeadless;
  FIELD(onTrue, Action) = Action::Destroy;
  FIELD(onFalse, Action) = Action::None;
  // The first that are there: these objects, these components, its own object.
  FIELD(targets, List<Ref<Object>>);
  FIELD(behaviours, List<Ref<Component>>);

  void OnCreate() override;
  void OnFirstFrame() override;
  void OnEachFrame() override;

 private:
  void Check();
};
ENUM_NAMES(NetworkActionTrigger::Method, None, OnAwake, OnStart, OnUpdate)
ENUM_NAMES(NetworkActionTrigger::Statement, AlwaysTrue, IsHeadless, IsServer, IsClient)
ENUM_NAMES(NetworkActionTrigger::Action, None, Destroy, DestroyImmediate, Enable, Disable, DestroyRenderer,
           DisableRenderer)

}  // namespace game
