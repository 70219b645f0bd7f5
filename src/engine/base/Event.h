#pragma once

#include <memory>
#include <vector>

#include "engine/base/Tracked.h"

namespace engine {

template <class... Args>
class Event;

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
      : m_Body(std::make_shared<Method<Class, Result (Class::*)(Taken...)>>(owner, method)) {}
  template <class Owner, class Class, class Result, class... Taken>
  requires std::is_invocable_v<Result (*)(Taken...), const Args&...> Callback(Owner* owner,
                                                                              Result (Class::*method)(Taken...) const)
      : m_Body(std::make_shared<Method<Class, Result (Class::*)(Taken...) const>>(owner, method)) {}
  template <class Owner, class Function>
  requires std::is_invocable_v<Function&, const Args&...> Callback(Owner* owner, Function function)
      : m_Body(std::make_shared<Owned<Function>>(owner, std::move(function))) {}
  template <class Function>
  requires(std::is_invocable_v<Function&, const Args&...> && !std::is_same_v<Function, Callback>)
      Callback(Function function)
      : m_Body(std::make_shared<Free<Function>>(std::move(function))) {}

  // Does nothing when empty or when the owner is gone.
  void operator()(const Args&... args) const {
    if (!CanRun()) return;
    std::shared_ptr<Body> body = m_Body;  // it may replace itself
    body->Run(args...);
  }
  bool CanRun() const { return m_Body && m_Body->CanRun(); }

  explicit operator bool() const { return m_Body != nullptr; }
  bool IsCopyOf(const Callback& other) const { return m_Body == other.m_Body; }

 private:
  friend class Event<Args...>;

  struct Body {
    virtual ~Body() = default;
    virtual void Run(const Args&... args) = 0;
    virtual bool CanRun() const { return true; }
    virtual bool Equals(const Body&) const { return false; }
  };

  template <class Class, class Pointer>
  struct Method : Body {
    Method(Class* owner, Pointer method) : owner(owner), method(method) {}
    void Run(const Args&... args) override { (owner.Get()->*method)(args...); }
    bool CanRun() const override { return bool(owner); }
    bool Equals(const Body& other) const override {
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
    bool Equals(const Body& other) const override {
      if constexpr (std::is_pointer_v<Function>) {
        auto same = dynamic_cast<const Free*>(&other);
        return same && same->function == function;
      }
      return false;
    }
    Function function;
  };

  std::shared_ptr<Body> m_Body;
};

// Names one subscription, for taking it out again.
class Listener {
 public:
  Listener() = default;
  explicit operator bool() const { return !m_Body.expired(); }

 private:
  template <class...>
  friend class Event;
  explicit Listener(const std::shared_ptr<void>& body) : m_Body(body) {}
  std::weak_ptr<void> m_Body;
};

// Listeners in order of subscription, duplicates allowed. A raise calls whoever was in when it began, but never a dead
// owner. Everything may be done inside a raise, destroying the event included.
//   Hero::OnReady->Add(this, &HudTimer::OnHeroReady);
template <class... Args>
class Event {
  using Function = Callback<Args...>;
  using Functions = std::vector<Function>;

 public:
  Event() = default;
  Event(const Event&) = delete;
  Event& operator=(const Event&) = delete;

  Listener Add(Function function) {
    if (!function) return {};
    Functions& functions = Change();
    if (functions.size() == functions.capacity())
      std::erase_if(functions, [](const Function& entry) { return !entry.CanRun(); });
    functions.push_back(std::move(function));
    return Listener(functions.back().m_Body);
  }
  template <class Owner, class Target>
  Listener Add(Owner* owner, Target target) {
    return Add(Function(owner, std::move(target)));
  }

  // The last equal entry, if there is one.
  void Remove(const Function& function) {
    RemoveLast([&](const Function& entry) {
      return entry.m_Body == function.m_Body || (function.m_Body && entry.m_Body->Equals(*function.m_Body));
    });
  }
  template <class Owner, class Target>
  void Remove(Owner* owner, Target target) {
    Remove(Function(owner, target));
  }
  void Remove(Listener& listener) {
    if (auto body = listener.m_Body.lock()) RemoveLast([&](const Function& entry) { return entry.m_Body == body; });
    listener = {};
  }
  void Clear() { m_Functions = nullptr; }

  int Count() const {
    int count = 0;
    if (m_Functions)
      for (const Function& entry : *m_Functions) count += entry.CanRun() ? 1 : 0;
    return count;
  }
  bool HasListeners() const { return Count() > 0; }
  // Raises for those who listen now, whoever comes or goes until it is called.
  Function Snapshot() const {
    return [functions = m_Functions](const Args&... args) { Call(functions, args...); };
  }

  // A listener's fault ends the raise and reaches the raiser.
  void Raise(const Args&... args) const { Call(m_Functions, args...); }
  // A listener's fault is logged and ends the raise; the raiser goes on.
  void RaiseGuarded(const Args&... args) const {
    Guard("a listener", [&] { Raise(args...); });
  }
  // A listener's fault is logged; the next one is called.
  void RaiseEach(const Args&... args) const {
    std::shared_ptr<const Functions> functions = m_Functions;
    if (!functions) return;
    for (const Function& function : *functions)
      if (function.CanRun()) Guard("a listener", [&] { function.m_Body->Run(args...); });
  }

 private:
  static void Call(std::shared_ptr<const Functions> functions, const Args&... args) {
    if (!functions) return;
    for (const Function& function : *functions)
      if (function.CanRun()) function.m_Body->Run(args...);
  }

  // A raise under way keeps the list that it began with.
  Functions& Change() {
    if (!m_Functions)
      m_Functions = std::make_shared<Functions>();
    else if (m_Functions.use_count() > 1)
      m_Functions = std::make_shared<Functions>(*m_Functions);
    return *m_Functions;
  }
  template <class Test>
  void RemoveLast(Test test) {
    if (!m_Functions) return;
    for (size_t i = m_Functions->size(); i-- > 0;)
      if (test((*m_Functions)[i])) {
        Functions& functions = Change();
        functions.erase(functions.begin() + long(i));
        return;
      }
  }

  std::shared_ptr<Functions> m_Functions;
};

}  // namespace engine
