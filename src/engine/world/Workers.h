#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <stop_token>

#include "engine/base/Event.h"
#include "engine/world/Routine.h"

namespace engine {

// Work on other threads. It touches no object, no Ref and nothing that belongs to a world; Files, Log, Post and Random
// know for which world it runs.
//   Workers::Run(this, [path] { return Files::Read(path); },
//                [this](const std::optional<Bytes>& bytes) { ... });
class Workers {
  template <class Work>
  static decltype(auto) Call(Work& work, const std::stop_token& stop) {
    if constexpr (std::is_invocable_v<Work&, std::stop_token>)
      return work(stop);
    else
      return work();
  }
  template <class Work>
  using Result = std::remove_cvref_t<decltype(Call(std::declval<Work&>(), std::stop_token()))>;

 public:
  // What `then` gets: nothing when the work threw. Work without a result tells whether it went through.
  template <class Work>
  using Answer = std::conditional_t<std::is_void_v<Result<Work>>, bool, std::optional<Result<Work>>>;

  // A routine can co_await it.
  class Job final : public Wait {
   public:
    bool IsDone() const;  // from the frame of its answer on

   private:
    friend class Workers;
    bool IsOver() override { return IsDone(); }
    std::shared_ptr<struct WorkerJob> m_Job;
  };

  // `then` runs on the main thread in a later frame, unless the owner is gone. Without owner: nullptr. The work always
  // runs; if it takes a std::stop_token, that tells when nobody waits for its answer any more.
  template <class Work>
  static Job Run(Tracked* owner, Work work, Callback<Answer<Work>> then = {}) {
    return Start(false, owner, std::move(work), std::move(then));
  }
  // For what waits for others, as reading from a network does: it gets a thread of its own, and neither the frames of
  // driven worlds nor the end of the program wait for it.
  template <class Work>
  static Job RunBlocking(Tracked* owner, Work work, Callback<Answer<Work>> then = {}) {
    return Start(true, owner, std::move(work), std::move(then));
  }

  // For what will be needed later: it takes only cores that are idle, pictures before sounds, and what hasn't begun
  // when the world ends is left out. Driven worlds make no difference.
  enum class Ahead { Pictures, Sounds };
  template <class Work>
  static Job RunAhead(Ahead kind, Work work) {
    return StartAhead(kind, [work = std::move(work)](const std::stop_token& stop) mutable { Call(work, stop); });
  }
  static void Hurry(const Job& job);  // by now somebody waits for it

  static void WaitForShortJobs();  // the current world's; a driven one does so before each frame
  static void Finish();            // tells all jobs to stop, waits for the short ones; nobody gets an answer

 private:
  template <class Work>
  static Job Start(bool blocking, Tracked* owner, Work work, Callback<Answer<Work>> then) {
    auto answer = std::make_shared<Answer<Work>>();
    return StartJob(
        blocking, owner,
        [answer, work = std::move(work)](const std::stop_token& stop) mutable {
          if constexpr (std::is_void_v<Result<Work>>) {
            Call(work, stop);
            *answer = true;
          } else {
            *answer = Call(work, stop);
          }
        },
        [answer, then = std::move(then)] { then(*answer); });
  }
  static Job StartJob(bool blocking, Tracked* owner, std::function<void(const std::stop_token&)> work,
                      std::function<void()> answer);
  static Job StartAhead(Ahead kind, std::function<void(const std::stop_token&)> work);
  static Job Add(std::shared_ptr<struct WorkerJob> job);
};

}  // namespace engine
