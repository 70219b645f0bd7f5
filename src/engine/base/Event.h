#pragma once

#include <memory>
#include <vector>

#include "engine/base/FunctionRef.h"
#include "engine/base/Tracked.h"

namespace engine {

template <class... Args>
class Event;

// What callbacks and events do whatever their arguments, so that it is compiled once.
class CallbackBody {
 public:
  using Handle = std::shared_ptr<CallbackBody>;
  static Handle Hold(CallbackBody* made);

  virtual ~CallbackBody();
  virtual bool CanRun() const;
  virtual bool Equals(const CallbackBody& other) const;
};

// A function that comes back later, with the owner whose end silences it. Copies are the same callback.
//   Callback<Text> done{this, &Shop::OnAnswer};      done(text);
template <class... Args>
class Callback {
 public:
  Callback() = default;
  Callback(std::nullptr_t) {}
  template <class Owner, class Class, class Result, class... Taken>
  requires std::is_invocable_v<Result (*)(Taken...), const Args&...> Callback(Owner* owner,
                                                                              Result (Class::*method)(Taken...))
      : m_Body(CallbackBody::Hold(new Method<Class, Result (Class::*)(Taken...)>(owner, method))) {}
  template <class Owner, class Class, class Result, class... Taken>
  requires std::is_invocable_v<Result (*)(Taken...), const Args&...> Callback(Owner* owner,
                                                                              Result (Class::*method)(Taken...) const)
      : m_Body(CallbackBody::Hold(new Method<Class, Result (Class::*)(Taken...) const>(owner, method))) {}
  template <class Owner, class Function>
  requires std::is_invocable_v<Function&, const Args&...> Callback(Owner* owner, Function function)
      : m_Body(CallbackBody::Hold(new Owned<Function>(owner, std::move(function)))) {}
  template <class Function>
  requires(std::is_invocable_v<Function&, const Args&...> && !std::is_same_v<Function, Callback>)
      Callback(Function function)
      : m_Body(CallbackBody::Hold(new Free<Function>(std::move(function)))) {}

  // Does nothing when empty or when the owner is gone.
  void operator()(const Args&... args) const {
    if (!CanRun()) return;
    CallbackBody::Handle body = m_Body;  // it may replace itself
    static_cast<Body&>(*body).Run(args...);
  }
  bool CanRun() const { return m_Body && m_Body->CanRun(); }

  explicit operator bool() const { return m_Body != nullptr; }
  bool IsCopyOf(const Callback& other) const { return m_Body == other.m_Body; }

 private:
  friend class Event<Args...>;

  struct Body : CallbackBody {
    virtual void Run(const Args&... args) = 0;
  };

  template <class Class, class Pointer>
  struct Method : Body {
    Method(Class* owner, Pointer method) : owner(owner), method(method) {}
    void Run(const Args&... args) override { (owner.Get()->*method)(args...); }
    bool CanRun() const override { return bool(owner); }
    bool Equals(const CallbackBody& other) const override {
      auto same = dynamic_cast<const Method*>(&other);
      return same && same->owner == owner && same->method == method;
    }
    Ref<Class> owner;
    Pointer method;
  };

  template <class Function>
  struct Owned : Body {
    Owned(const Tracked* owner, Function function)
        : owner(const_cast<Tracked*>(owner)), function(std::move(function)) {}
    void Run(const Args&... args) override { function(args...); }
    bool CanRun() const override { return bool(owner); }
    Ref<Tracked> owner;
    Function function;
  };

  template <class Function>
  struct Free : Body {
    explicit Free(Function function) : function(std::move(function)) {}
    void Run(const Args&... args) override { function(args...); }
    bool Equals(const CallbackBody& other) const override {
      if constexpr (std::is_pointer_v<Function>) {
        auto same = dynamic_cast<const Free*>(&other);
        return same && same->function == function;
      }
      return false;
    }
    Function function;
  };

  CallbackBody::Handle m_Body;
};

// Names one subscription, for taking it out again.
class Listener {
 public:
  Listener() = default;
  explicit operator bool() const { return !m_Body.expired(); }

 private:
  friend class ListenerList;
  std::weak_ptr<CallbackBody> m_Body;
};

// An event's listeners. Copies share them until one is changed: a raise under way keeps the list that it began with.
class ListenerList {
 public:
  Listener Add(const CallbackBody::Handle& body);
  void RemoveEqual(const CallbackBody::Handle& body);
  void Remove(Listener& listener);
  void Clear();
  int Count() const;

  void Call(FunctionRef<void(CallbackBody&)> run) const {
    if (m_Bodies) CallAll(run, false);
  }
  void CallGuarded(FunctionRef<void(CallbackBody&)> run) const {
    if (m_Bodies) CallAll(run, true);
  }

 private:
  using Bodies = std::vector<CallbackBody::Handle>;
  void CallAll(FunctionRef<void(CallbackBody&)> run, bool isGuarded) const;
  Bodies& Change();
  void RemoveLast(FunctionRef<bool(const CallbackBody&)> test);

  std::shared_ptr<Bodies> m_Bodies;
};

// Listeners in order of subscription, duplicates allowed. A raise calls whoever was in when it began, but never a dead
// owner. Everything may be done inside a raise, destroying the event included.
//   Hero::OnReady->Add(this, &HudTimer::OnHeroReady);
template <class... Args>
class Event {
  using Function = Callback<Args...>;

 public:
  Event() = default;
  Event(const Event&) = delete;
  Event& operator=(const Event&) = delete;

  Listener Add(const Function& function) { return m_Listeners.Add(function.m_Body); }
  template <class Owner, class Target>
  Listener Add(Owner* owner, Target target) {
    return Add(Function(owner, std::move(target)));
  }

  // The last equal entry, if there is one.
  void Remove(const Function& function) { m_Listeners.RemoveEqual(function.m_Body); }
  template <class Owner, class Target>
  void Remove(Owner* owner, Target target) {
    Remove(Function(owner, target));
  }
  void Remove(Listener& listener) { m_Listeners.Remove(listener); }
  void Clear() { m_Listeners.Clear(); }

  int Count() const { return m_Listeners.Count(); }
  bool HasListeners() const { return Count() > 0; }
  // Raises for those who listen now, whoever comes or goes until it is called.
  Function Snapshot() const {
    return [listeners = m_Listeners](const Args&... args) { Call(listeners, args...); };
  }

  // A listener's fault ends the raise and reaches the raiser.
  void Raise(const Args&... args) const { Call(m_Listeners, args...); }
  // A listener's fault is logged; the next one is called.
  void RaiseGuarded(const Args&... args) const {
    m_Listeners.CallGuarded([&](CallbackBody& body) { Run(body, args...); });
  }

 private:
  static void Run(CallbackBody& body, const Args&... args) { static_cast<typename Function::Body&>(body).Run(args...); }
  static void Call(const ListenerList& listeners, const Args&... args) {
    listeners.Call([&](CallbackBody& body) { Run(body, args...); });
  }

  ListenerList m_Listeners;
};

}  // namespace engine
