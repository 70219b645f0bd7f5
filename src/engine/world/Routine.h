#pragma once

#include <coroutine>
#include <exception>
#include <functional>
#include <memory>

#include "engine/base/Tracked.h"

namespace engine {

class Component;

// What a routine waits for; lives in its frame. Asked once a frame, at the earliest in the next one.
class Waiting {
 public:
  virtual bool IsOver() = 0;
  virtual bool IsForStep() const { return false; }  // asked after each physics step instead

 protected:
  ~Waiting() = default;
};

// Work that spans frames:
//   Routine Open(Text key) { co_await Seconds(0.5); co_await Slide(); co_await Until([&] { return m_Ready; }); }
// Parameters by value. No lambda may be a routine: its captures die with it.
class Routine {
 public:
  struct promise_type;
  using Handle = std::coroutine_handle<promise_type>;

  // One started routine with whatever it waits for.
  struct Run {
    Ref<Component> host;
    Handle root;
    Handle current;  // the innermost child
    Waiting* waiting = nullptr;
    int since = 0;  // the frame, or step, in which the wait began
    bool isRunning = false;
    bool isStopped = false;
    bool isDone = false;
  };

  struct promise_type {
    std::shared_ptr<Run> run;
    Handle parent;
    std::exception_ptr fault;

    Routine get_return_object() { return Routine(Handle::from_promise(*this)); }
    std::suspend_always initial_suspend() noexcept { return {}; }
    void return_void() {}
    void unhandled_exception() { fault = std::current_exception(); }

    // The parent goes on at once, in the same frame.
    struct Finish {
      bool await_ready() noexcept { return false; }
      std::coroutine_handle<> await_suspend(Handle ended) noexcept {
        promise_type& promise = ended.promise();
        promise.run->current = promise.parent;
        if (promise.parent) return promise.parent;
        return std::noop_coroutine();
      }
      void await_resume() noexcept {}
    };
    Finish final_suspend() noexcept { return {}; }
  };

  Routine(Routine&& other) noexcept : m_Handle(std::exchange(other.m_Handle, nullptr)) {}
  Routine& operator=(Routine&& other) noexcept {
    std::swap(m_Handle, other.m_Handle);
    return *this;
  }
  ~Routine() {
    if (m_Handle) m_Handle.destroy();
  }

  // As a child of another routine.
  bool await_ready() { return false; }
  Handle await_suspend(Handle parent) {
    m_Handle.promise().run = parent.promise().run;
    m_Handle.promise().parent = parent;
    m_Handle.promise().run->current = m_Handle;
    return m_Handle;
  }
  void await_resume() {
    if (m_Handle.promise().fault) std::rethrow_exception(m_Handle.promise().fault);
  }

 private:
  friend class Routines;
  explicit Routine(Handle handle) : m_Handle(handle) {}
  Handle m_Handle;
};

class RoutineHandle {
 public:
  RoutineHandle() = default;
  bool IsRunning() const { return m_Run && !m_Run->isDone && !m_Run->isStopped; }
  friend bool operator==(const RoutineHandle&, const RoutineHandle&) = default;

 private:
  friend class Component;
  friend class Routines;
  explicit RoutineHandle(std::shared_ptr<Routine::Run> run) : m_Run(std::move(run)) {}
  std::shared_ptr<Routine::Run> m_Run;
};

// The base of everything a routine can co_await besides another routine.
class Wait : public Waiting {
 public:
  bool await_ready() { return false; }
  void await_suspend(Routine::Handle handle);
  void await_resume() {}
};

class NextFrame final : public Wait {
  bool IsOver() override { return true; }
};

class NextStep final : public Wait {
  bool IsOver() override { return true; }
  bool IsForStep() const override { return true; }
};

class Seconds final : public Wait {  // of game time
 public:
  explicit Seconds(double seconds);
  bool IsOver() override;

 private:
  double m_End;
};

class RealSeconds final : public Wait {
 public:
  explicit RealSeconds(double seconds);
  bool IsOver() override;

 private:
  double m_End;
};

class Until final : public Wait {
 public:
  explicit Until(std::function<bool()> test) : m_Test(std::move(test)) {}
  bool IsOver() override { return m_Test(); }

 private:
  std::function<bool()> m_Test;
};

// All routines of a world, in order of start.
class Routines {
 public:
  RoutineHandle Start(Component& host, Routine routine);
  void Stop(const RoutineHandle& routine);
  void StopAll(const Component& host);
  void RunFrame() { Resume(false); }
  void RunStep() { Resume(true); }
  int Count() const;
  void Clear();

 private:
  void Resume(bool afterStep);
  void Continue(const std::shared_ptr<Routine::Run>& run);
  static void End(Routine::Run& run);

  std::vector<std::shared_ptr<Routine::Run>> m_Runs;
};

}  // namespace engine
