#pragma once

#include "engine/world/Component.h"
#include "foundation/time/TaskContainer.h"

namespace game {

// Runs work later, and with the scene at the longest. It follows game time, so it stands still while that does.
//   TaskMaster::AddDelayed({this, &Gate::Close}, 2);
//   TaskMaster::Inst()->Listeners.AddRepeating(this, 0.5);
class TaskMaster : public Component {
  DESCRIBED(TaskMaster, Component)
  ORDER(1000)  // after everybody else's frame

 public:
  using Action = Callback<>;

  static Ref<TaskMaster> Inst();  // found or made
  static bool HasInstance();      // neither: for what ends with the scene

  static int AddDelayed(Action action, double delay) { return Inst()->Actions.AddDelayed(std::move(action), delay); }
  static int AddDelayed(Action action, double delay, int id) {
    return Inst()->Actions.AddDelayed(std::move(action), delay, id);
  }
  static int AddFrameDelayed(Action action, int frames = 1, bool generateUniqueId = false) {
    return Inst()->Actions.AddFrameDelayed(std::move(action), frames, generateUniqueId);
  }
  static int AddFrameDelayed(Action action, int frames, int id) {
    return Inst()->Actions.AddFrameDelayed(std::move(action), frames, id);
  }

  TaskContainer<Action> Actions;
  TaskContainer<Ref<ITaskListener>> Listeners;

  void OnCreate() override;
  void OnEachFrame() override;
  void OnDestroying() override;
};

}  // namespace game
