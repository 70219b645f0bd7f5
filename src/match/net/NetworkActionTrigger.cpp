/*
 * Tests at chosen moments whether this process is headless, a server or a client, and applies one
 * of two actions to parts of the scene. The three callbacks lead to Check, which picks the action
 * and then its objects: the listed targets, else the listed behaviours, else its own object. The
 * Apply overloads carry it out and ignore null entries.
 */
#include "match/net/NetworkActionTrigger.h"

#include "engine/graphics/Renderer.h"
#include "engine/world/Object.h"
#include "net/NetworkClient.h"
#include "net/NetworkServer.h"

namespace game {

REGISTER(NetworkActionTrigger);

namespace {

using Action = NetworkActionTrigger::Action;

// Both overloads of Apply end here for the renderer actions; an object or component without a
// renderer is left alone.
void ToRenderer(Action action, const Ref<Renderer>& renderer) {
  if (!renderer) return;
  if (action == Action::DestroyRenderer) Destroy(Ref<Component>(renderer));
  if (action == Action::DisableRenderer) renderer->SetEnabled(false);
}

void Apply(Action action, const Ref<Object>& object) {
  if (!object) return;
  switch (action) {
    case Action::None:
      return;
    case Action::Destroy:
      // An object is deactivated before it is destroyed, whereas a component is destroyed without
      // being disabled first.
      return object->SetActive(false), Destroy(object);
    case Action::DestroyImmediate:
      return object->SetActive(false), DestroyNow(object);
    case Action::Enable:
      return object->SetActive(true);
    case Action::Disable:
      return object->SetActive(false);
    case Action::DestroyRenderer:
    case Action::DisableRenderer:
      return ToRenderer(action, object->Get<Renderer>());
  }
}

void Apply(Action action, const Ref<Component>& component) {
  if (!component) return;
  switch (action) {
    case Action::None:
      return;
    case Action::Destroy:
      return Destroy(component);
    case Action::DestroyImmediate:
      return DestroyNow(component);
    case Action::Enable:
      return component->SetEnabled(true);
    case Action::Disable:
      return component->SetEnabled(false);
    case Action::DestroyRenderer:
    case Action::DisableRenderer:
      return ToRenderer(action, component->Get<Renderer>());
  }
}

}  // namespace

void NetworkActionTrigger::OnCreate() {
  // The bits can be joined: a method of 6 checks here and again in the first frame.
  if (method & OnAwake) Check();
}
void NetworkActionTrigger::OnFirstFrame() {
  if (method & OnStart) Check();
}
void NetworkActionTrigger::OnEachFrame() {
  // Applies the action anew in each frame, not just when the answer changes.
  if (method & OnUpdate) Check();
}

void NetworkActionTrigger::Check() {
  const bool isTrue = (statement & IsHeadless && net::NetworkServer::IsHeadless()) ||
                      (statement & IsServer && net::NetworkServer::IsActive()) ||
                      (statement & IsClient && net::NetworkClient::IsActive());
  const Action action = isTrue ? onTrue : onFalse;
  const Ref<Object> own = GetObject();
  const auto objects = targets;  // it may end meanwhile
  const auto components = behaviours;
  // A list that holds only null entries still counts as filled, so the behaviours are then not
  // reached.
  if (!objects.IsEmpty()) {
    for (const Ref<Object>& object : objects)
      if (object != own) Apply(action, object);
    // Its own object comes last, so that the other targets are done before this trigger may end
    // with it. Listed twice, it is still handled once.
    if (objects.Contains(own)) Apply(action, own);
  } else if (!components.IsEmpty()) {
    for (int i = components.Count(); i-- > 0;) Apply(action, components[i]);
  } else {
    Apply(action, own);
  }
}

}  // namespace game
