/*
 * Forwards physics events from one object to a receiver that may live elsewhere. Each use of the
 * macro makes an interface with a single method and a component that overrides one engine hook and
 * calls that method. An invoker holds one receiver, so a second Set replaces the first, and
 * without a receiver the event is dropped. The interface's destructor is protected, so nobody can
 * delete a receiver through it.
 */
#pragma once

#include "engine/physics/Contact.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace game {

// Components that pass on what their object runs into, each to a receiver anywhere:
//   struct Alarm : Component, IOnTriggerEnterCallback { void OnTriggerEnterCallback(Collider& other) override; ... };
//   door->AddComponent<OnTriggerEnterCallbackInvoker>()->Set(alarm);
#define CALLBACK_INVOKER(Name, Hook, Argument)                      \
  struct I##Name {                                                  \
    virtual void Name(Argument met) = 0;                            \
                                                                    \
   protected:                                                       \
    ~I##Name() = default;                                           \
  };                                                                \
  class Name##Invoker : public Component {                          \
    DESCRIBED(Name##Invoker, Component)                             \
                                                                    \
   public:                                                          \
    FIELD(receiver, Ref<I##Name>);                                  \
    void Set(const Ref<I##Name>& listener) { receiver = listener; } \
    void Hook(Argument met) override {                              \
      if (receiver) receiver->Name(met);                            \
    }                                                               \
  };

// The first name yields both types, here IOnCollisionEnterCallback and
// OnCollisionEnterCallbackInvoker. The second must be a virtual method of Component with the same
// argument, or the override doesn't compile.
CALLBACK_INVOKER(OnCollisionEnterCallback, OnContactBegin, const Contact&)
CALLBACK_INVOKER(OnCollisionStayCallback, OnContactStay, const Contact&)
CALLBACK_INVOKER(OnCollisionExitCallback, OnContactEnd, const Contact&)
CALLBACK_INVOKER(OnTriggerEnterCallback, OnTriggerBegin, Collider&)
CALLBACK_INVOKER(OnTriggerStayCallback, OnTriggerStay, Collider&)
CALLBACK_INVOKER(OnTriggerExitCallback, OnTriggerEnd, Collider&)
#undef CALLBACK_INVOKER

}  // namespace game
