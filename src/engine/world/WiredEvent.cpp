/*
 * Turns calls that content names into calls on live targets, and raises them ahead of the
 * listeners that code adds. Reading settles the target and refuses an operation it lacks; running
 * looks the operation up by name again, so only target, name and constant are kept.
 */
#include "engine/world/WiredEvent.h"

#include "engine/world/Object.h"

namespace engine {

REGISTER(WiredCall);
REGISTER(WiredEvent);

void WiredCall::ReadJson(const Value& value, JsonReader& reader) {
  const Value::Array* parts = value.AsArray();
  if (!parts || parts->Count() < 2 || parts->Count() > 3 || !(*parts)[1].AsText())
    reader.Fail("[target, operation] or [target, operation, constant]", value);
  operation = (*parts)[1].ToText();
  constant = value[2];
  reader.ReadValue(TypeOf<Ref<Tracked>>(), &target, (*parts)[0]);

  // An object stands for its component that has the operation.
  if (auto object = dynamic_cast<Object*>(target.Get()); object && operation != "SetActive")
    for (Component* component : object->Components())
      if (component->Info().FindCallable(operation)) target = component;
  auto component = dynamic_cast<Component*>(target.Get());
  // A component passes with SetEnabled or a callable of that name. Whatever is no component, an
  // empty target included, passes with SetActive alone.
  if (component ? operation != "SetEnabled" && !component->Info().FindCallable(operation) : operation != "SetActive")
    throw FormatFault(reader.Path() + ": the target has no operation \"" + operation.Str() + "\".");
}

void WiredCall::Run() const {
  if (auto object = dynamic_cast<Object*>(target.Get())) return object->SetActive(constant.ToBool());
  auto component = dynamic_cast<Component*>(target.Get());
  // The target may be gone by now; then the call does nothing.
  if (!component) return;
  if (const CallableMember* callable = component->Info().FindCallable(operation))
    callable->Call(dynamic_cast<void*>(component), constant);
  else
    component->SetEnabled(constant.ToBool());
}

void WiredEvent::Raise() const {
  for (const WiredCall& call : List(calls)) call.Run();
  m_Listeners.Raise();
}

// Guards each call on its own, so a fault in one doesn't keep the next from running.
void WiredEvent::RaiseGuarded() const {
  for (const WiredCall& call : List(calls)) Guard("a wired call", [&] { call.Run(); });
  m_Listeners.RaiseGuarded();
}

}  // namespace engine
