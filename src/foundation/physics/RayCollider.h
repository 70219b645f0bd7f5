#pragma once

#include "engine/world/Component.h"
#include "foundation/physics/CRay.h"

namespace game {

// A sensor: it casts from its object at a steady rate. Those that are made together take turns.
class RaySensor : public Component {
  DESCRIBED(RaySensor, Component)

 public:
  FIELD(updateRate, int) = 60;  // checks a second, but one a frame at most
  FIELD(triggerInteraction, Triggers) = Triggers::Ignore;
  FIELD(layerMask, LayerMask);
  FIELD(isActive, bool) = false;

  void SetIdleTime(float seconds) { m_IdleTime = seconds; }  // no checks for so long

  void OnCreate() override;  // overrides call it, and OnEachFrame as well
  void OnEachFrame() override;

 protected:
  virtual void OnCheck() = 0;

 private:
  double m_LastCheckTime = 0;
  float m_TimeRandomOffset = 0, m_IdleTime = 0;
};

template <class T>
struct IOnHitEnter {
  virtual void OnHitEnter(const T& heap) = 0;

 protected:
  ~IOnHitEnter() = default;
};
template <class T>
struct IOnHitStay {
  virtual void OnHitStay(const T& heap) = 0;

 protected:
  ~IOnHitStay() = default;
};
template <class T>
struct IOnHitExit {
  virtual void OnHitExit(const T& heap) = 0;

 protected:
  ~IOnHitExit() = default;
};

// The first listener sets the sensor going, the last one that leaves stops it. T is what they are given.
template <class T>
class RayCollider : public RaySensor {
 public:
  using HitEnterListener = Ref<IOnHitEnter<T>>;
  using HitStayListener = Ref<IOnHitStay<T>>;
  using HitExitListener = Ref<IOnHitExit<T>>;

  void AddOnEnterListener(const HitEnterListener& listener) { Add(m_OnEnter, listener); }
  void AddOnStayListener(const HitStayListener& listener) { Add(m_OnStay, listener); }
  void AddOnExitListener(const HitExitListener& listener) { Add(m_OnExit, listener); }
  void RemoveOnEnterListener(const HitEnterListener& listener) { Remove(m_OnEnter, listener); }
  void RemoveOnStayListener(const HitStayListener& listener) { Remove(m_OnStay, listener); }
  void RemoveOnExitListener(const HitExitListener& listener) { Remove(m_OnExit, listener); }

 protected:
  void TellEnter(const T& heap) { Tell(m_OnEnter, &IOnHitEnter<T>::OnHitEnter, heap); }
  void TellStay(const T& heap) { Tell(m_OnStay, &IOnHitStay<T>::OnHitStay, heap); }
  void TellExit(const T& heap) { Tell(m_OnExit, &IOnHitExit<T>::OnHitExit, heap); }
  void Tell(const T ray) {  // a copy: listeners may cast it again
    if (ray.HitEnter()) TellEnter(ray);
    if (ray.HitStay()) TellStay(ray);
    if (ray.HitExit()) TellExit(ray);
  }

 private:
  template <class Listener>
  void Add(List<Listener>& listeners, const Listener& listener) {
    if (!listener) return;
    listeners.Add(listener);
    if (listeners.Count() == 1) isActive = true;
  }
  template <class Listener>
  void Remove(List<Listener>& listeners, const Listener& listener) {
    if (listeners.Remove(listener) && listeners.IsEmpty())
      isActive = !m_OnEnter.IsEmpty() || !m_OnStay.IsEmpty() || !m_OnExit.IsEmpty();
  }
  template <class Listener, class Method>
  static void Tell(const List<Listener>& listeners, Method method, const T& heap) {
    for (int i = 0; i < listeners.Count(); ++i)  // some may join or leave meanwhile
      if (auto* listener = listeners[i].Get()) (listener->*method)(heap);
  }

  List<HitEnterListener> m_OnEnter;
  List<HitStayListener> m_OnStay;
  List<HitExitListener> m_OnExit;
};

}  // namespace game
