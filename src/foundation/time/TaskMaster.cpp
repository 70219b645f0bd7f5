/*
 * Holds work until its time or frame comes and runs it from the scheduler's own frame. Callbacks
 * and listeners wait in two containers of the same template, and the overloads at the top hide how
 * they differ. Adding only stores a task; OnEachFrame then makes two passes over each container,
 * one for tasks that count seconds and one for those that count frames. Tasks end when their runs
 * are used up, when they are removed, or when their target is gone.
 */
#include "foundation/time/TaskMaster.h"

#include "engine/world/Clock.h"
#include "engine/world/Random.h"
#include "engine/world/Scenes.h"

namespace game {

REGISTER(TaskMaster);

namespace {

PerWorld<Ref<TaskMaster>> s_Inst;

void Run(const Callback<>& action) { action(); }
void Run(const Ref<ITaskListener>& listener) { listener->TaskInvoke(); }
bool CanRun(const Callback<>& action) { return action.CanRun(); }
bool CanRun(const Ref<ITaskListener>& listener) { return bool(listener); }
bool IsSame(const Callback<>& a, const Callback<>& b) { return a.IsCopyOf(b); }
bool IsSame(const Ref<ITaskListener>& a, const Ref<ITaskListener>& b) { return a == b; }

}  // namespace

// ---- The containers

template <class TAction>
int TaskContainer<TAction>::AddDelayed(TAction action, double delay, int id) {
  return Add({.id = id, .action = std::move(action), .due = Clock::Now() + delay});
}

template <class TAction>
int TaskContainer<TAction>::AddFrameDelayed(TAction action, int frames, int id) {
  // A frame number fits exactly into a double, so both kinds share one field: 2 frames from frame
  // 100 is due at 102.
  return Add({.id = id, .action = std::move(action), .due = double(Clock::Frames()) + frames, .countsFrames = true});
}

template <class TAction>
int TaskContainer<TAction>::AddRepeating(TAction action, double repeatRateInSeconds, int maxRepeatCount,
                                         double initialDelay, int id) {
  return Add({.id = id,
              .action = std::move(action),
              .due = Clock::Now() + initialDelay,
              .rate = repeatRateInSeconds,
              .runsLeft = maxRepeatCount});
}

template <class TAction>
int TaskContainer<TAction>::Add(Task task) {
  // Tasks without an id all carry kNoId, so replacing by it would throw out every one of them.
  if (task.id != kNoId) Remove(task.id);
  m_Tasks.push_back(std::move(task));
  return m_Tasks.back().id;
}

template <class TAction>
int TaskContainer<TAction>::Remove(const TAction& action) {
  std::erase_if(m_Tasks, [&](const Task& task) { return IsSame(task.action, action); });
  return 0;
}

template <class TAction>
int TaskContainer<TAction>::Remove(int id) {
  std::erase_if(m_Tasks, [id](const Task& task) { return task.id == id; });
  return 0;
}

template <class TAction>
bool TaskContainer<TAction>::Contains(int taskId) const {
  return std::any_of(m_Tasks.begin(), m_Tasks.end(), [taskId](const Task& task) { return task.id == taskId; });
}

template <class TAction>
int TaskContainer<TAction>::GenerateUniqueId() const {
  int id;
  // Starts at 1, which keeps 0 free for "no task", and draws again while the id is taken in this
  // container.
  do id = Random::Int(1, INT_MAX);
  while (Contains(id));
  return id;
}

template <class TAction>
bool TaskContainer<TAction>::Task::IsDone() const {
  return runsLeft <= 0 || !CanRun(action);
}

// The last added first. A run may add tasks, which wait for the next pass, and remove any.
template <class TAction>
void TaskContainer<TAction>::Update(bool countsFrames, double now) {
  // Going backwards, erasing the current task doesn't shift those still to be visited. The size is
  // checked again because a run may have removed several.
  for (size_t i = m_Tasks.size(); i-- > 0;) {
    if (i >= m_Tasks.size()) continue;
    Task& task = m_Tasks[i];
    // The small tolerance keeps a rounding error from putting a task off by a frame.
    if (task.countsFrames == countsFrames && !task.IsDone() && now >= task.due - 1e-7) {
      --task.runsLeft;
      // Counts from this run, not from when it was due: at a rate of 0.5, a task due at 2.0 that
      // runs at 2.1 comes again at 2.6. It's written before the run, which may add tasks and so
      // move the vector's memory; `task` mustn't be used afterwards.
      task.due = now + task.rate;
      // Runs a copy of the action, so a task may remove itself meanwhile.
      Guard("a task", [action = task.action] { Run(action); });
    }
    // Also clears out tasks of either kind that can't run any more, even before they are due.
    if (i < m_Tasks.size() && m_Tasks[i].IsDone()) m_Tasks.erase(m_Tasks.begin() + long(i));
  }
}

// The template's bodies are in this file, so a container for another kind of action needs its own
// line here.
template class TaskContainer<Callback<>>;
template class TaskContainer<Ref<ITaskListener>>;

// ---- The scheduler

Ref<TaskMaster> TaskMaster::Inst() {
  if (!HasInstance()) *s_Inst = Scenes::Find<TaskMaster>();
  if (!HasInstance()) *s_Inst = NewObject("Tasks")->AddComponent<TaskMaster>();
  return *s_Inst;
}

bool TaskMaster::HasInstance() { return bool(*s_Inst); }

void TaskMaster::OnCreate() {
  // A second scheduler takes its whole object with it.
  if (HasInstance() && *s_Inst != this) Destroy(GetObject());
}

void TaskMaster::OnEachFrame() {
  Actions.Update(false, Clock::Now());
  Actions.Update(true, Clock::Frames());
  Listeners.Update(false, Clock::Now());
  Listeners.Update(true, Clock::Frames());
}

void TaskMaster::OnDestroying() {
  Actions.RemoveAll();
  Listeners.RemoveAll();
  // A surplus scheduler that goes must not clear the reference to the real one.
  if (*s_Inst == this) *s_Inst = nullptr;
}

}  // namespace game
