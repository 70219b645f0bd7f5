#pragma once

#include "engine/base/Described.h"
#include "engine/world/Lookup.h"
#include "engine/world/Routine.h"

namespace engine {

class Collider;
class Object;
class Transform;
struct Contact;

// A piece of behaviour on an object. It overrides the hooks that it needs; only those are called.
class Component : public Tracked, public Lookup<Component> {
  DESCRIBED(Component)

 public:
  ~Component() override;

  int Id() const { return m_Id; }  // never used again in a world
  const Text& Name() const;        // its object's
  Object* GetObject() const { return m_Object; }
  Transform* GetTransform() const { return m_Transform; }
  const ClassInfo& Info() const { return *m_Info; }
  bool IsBuiltIn() const;  // the engine's, not the game's

  bool IsEnabled() const { return enabled; }
  void SetEnabled(bool value);
  bool IsActiveAndEnabled() const { return m_IsOn; }
  bool IsEnding() const;  // marked for destruction, or closed

  // Work that spans frames and ends with this component or when its object is switched off.
  //   Start(Open("gate"));
  RoutineHandle Start(Routine routine);
  void Stop(const RoutineHandle& routine);
  void StopRoutines();

  virtual void OnCreate() {}
  virtual void OnEnabled() {}
  virtual void OnFirstFrame() {}
  virtual void OnPhysicsStep() {}
  virtual void OnEachFrame() {}
  virtual void OnLateFrame() {}
  virtual void OnDisabled() {}
  virtual void OnDestroying() {}  // where OnCreate ran, or ExpectDestroying

  virtual void OnContactBegin(const Contact&) {}
  virtual void OnContactStay(const Contact&) {}
  virtual void OnContactEnd(const Contact&) {}
  virtual void OnTriggerBegin(Collider&) {}
  virtual void OnTriggerStay(Collider&) {}
  virtual void OnTriggerEnd(Collider&) {}

  enum HookKind {
    FirstFrame,
    PhysicsStep,
    EachFrame,
    LateFrame,
    ContactBegin,
    ContactStay,
    ContactEnd,
    TriggerBegin,
    TriggerStay,
    TriggerEnd,
  };
  bool Overrides(HookKind hook) const { return m_Info->hooks >> hook & 1; }

  const Object& LookupRoot_() const { return *m_Object; }
  static constexpr int kOrder_ = 0;
  template <class T>
  static void Prepare_(ClassInfo& info);  // fills what concerns components in the class's table

 protected:
  // From now on OnDestroying comes even if OnCreate never does: for who holds something on an object that sleeps.
  void ExpectDestroying() { m_ExpectsDestroying = true; }

 private:
  friend class Object;
  friend class Life;
  friend class HookList;
  friend class Routines;

  bool NeedsDestroying() const { return m_Created || m_ExpectsDestroying; }

  FIELD(enabled, bool) = true;
  int m_Id = 0;
  int m_Place = 0;  // in the world's list of all components
  Object* m_Object = nullptr;
  Transform* m_Transform = nullptr;
  const ClassInfo* m_Info = nullptr;
  bool m_Created = false;  // OnCreate was called
  bool m_ExpectsDestroying = false;
  bool m_IsOn = false;  // OnEnabled was called, OnDisabled not yet
  bool m_HadFirstFrame = false;
  bool m_Marked = false;  // to be destroyed
  bool m_Closed = false;
  bool m_HasRoutines = false;
};

// Frame hooks run by this number, then by age. In the class's body: ORDER(1000)
#define ORDER(number) static constexpr int kOrder_ = number;

// Every object that bears such a component has that kind of transform. In the class's body: NEEDS_TRANSFORM(UiRect)
#define NEEDS_TRANSFORM(Class) using TransformClass_ = Class;

namespace detail {

inline void IsOwnHook(void (Component::*)()) {}
inline void IsOwnContactHook(void (Component::*)(const Contact&)) {}
inline void IsOwnTriggerHook(void (Component::*)(Collider&)) {}

}  // namespace detail

template <class T>
void Component::Prepare_(ClassInfo& info) {
  Describe::ReadMarks<T>(info);
  // A hook that is not overridden still is Component's own; whatever else a name means counts as overridden.
  auto set = [&](HookKind hook, bool inherited) { info.hooks |= uint32_t(!inherited) << hook; };
  set(
      FirstFrame, requires { detail::IsOwnHook(&T::OnFirstFrame); });
  set(
      PhysicsStep, requires { detail::IsOwnHook(&T::OnPhysicsStep); });
  set(
      EachFrame, requires { detail::IsOwnHook(&T::OnEachFrame); });
  set(
      LateFrame, requires { detail::IsOwnHook(&T::OnLateFrame); });
  set(
      ContactBegin, requires { detail::IsOwnContactHook(&T::OnContactBegin); });
  set(
      ContactStay, requires { detail::IsOwnContactHook(&T::OnContactStay); });
  set(
      ContactEnd, requires { detail::IsOwnContactHook(&T::OnContactEnd); });
  set(
      TriggerBegin, requires { detail::IsOwnTriggerHook(&T::OnTriggerBegin); });
  set(
      TriggerStay, requires { detail::IsOwnTriggerHook(&T::OnTriggerStay); });
  set(
      TriggerEnd, requires { detail::IsOwnTriggerHook(&T::OnTriggerEnd); });
}

}  // namespace engine
