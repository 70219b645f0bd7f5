#pragma once

#include "engine/base/Event.h"
#include "foundation/core/Engine.h"

namespace game {

// Runs through the scheduler and is cancelled as itself: Listeners.Remove(this).
class ITaskListener {
 public:
  virtual void TaskInvoke() = 0;

 protected:
  ~ITaskListener() = default;
};

// Pending work of one kind, the last added first. Adding under an id replaces what waits under it.
template <class TAction>
class TaskContainer {
 public:
  static constexpr int kNoId = INT_MIN;

  // Once, `delay` seconds of game time from now.
  int AddDelayed(TAction action, double delay) { return AddDelayed(std::move(action), delay, GenerateUniqueId()); }
  int AddDelayed(TAction action, double delay, int id);

  // Once, in the frame that is so many frames from now.
  int AddFrameDelayed(TAction action, int frames = 1, bool generateUniqueId = false) {
    return AddFrameDelayed(std::move(action), frames, generateUniqueId ? GenerateUniqueId() : kNoId);
  }
  int AddFrameDelayed(TAction action, int frames, int id);

  // First after `initialDelay`, then each time when so many seconds have passed since the last run.
  int AddRepeating(TAction action, double repeatRateInSeconds, int maxRepeatCount = INT_MAX, double initialDelay = 0,
                   bool generateUniqueId = false) {
    return AddRepeating(std::move(action), repeatRateInSeconds, maxRepeatCount, initialDelay,
                        generateUniqueId ? GenerateUniqueId() : kNoId);
  }
  int AddRepeating(TAction action, double repeatRateInSeconds, int maxRepeatCount, double initialDelay, int id);

  // Both return 0, which no task has: m_Task = Actions.Remove(m_Task);
  int Remove(const TAction& action);  // that very callback, not one made like it
  int Remove(int id);
  void RemoveAll() { m_Tasks.clear(); }
  bool Contains(int taskId) const;
  int GenerateUniqueId() const;

 private:
  friend class TaskMaster;

  struct Task {
    int id;
    TAction action;
    double due;  // game time, or the number of a frame
    bool countsFrames = false;
    double rate = 0;
    int runsLeft = 1;

    bool IsDone() const;
  };

  int Add(Task task);
  void Update(bool countsFrames, double now);

  std::vector<Task> m_Tasks;
};

}  // namespace game
