#pragma once

#include "engine/world/Component.h"
#include "engine/world/WiredEvent.h"
#include "foundation/core/Engine.h"
#include "online/records/MatchTypes.h"
#include "ui/sound/SoundClipAction.h"

namespace game {

enum class WhenToStart { Manual = 0, OnMatchStatusActive = 2 };
ENUM_NAMES(WhenToStart, Manual, OnMatchStatusActive)

// One step of the tutorial. When it finishes it begins the next ones; it doesn't remember that it has run.
class TutorialTask : public Component {
  DESCRIBED(TutorialTask, Component)

 public:
  TutorialTask() { onBeginSFX.action = onFinishedSFX.action = ClipAction::None; }

  FIELD(whenToStart, WhenToStart) = WhenToStart::Manual;
  FIELD(endTutorialWhenFinished, bool) = false;
  FIELD(logAnalyticsStepIndex, int) = 0;  // reported when it finishes, if above 0
  FIELD(nextTasks, List<Ref<TutorialTask>>);
  FIELD(onStart, WiredEvent);
  FIELD(onFinished, WiredEvent);  // after the next ones have begun
  FIELD(onBeginSFX, SoundClipAction);
  FIELD(onFinishedSFX, SoundClipAction);

  virtual bool IsStarted() const { return m_IsStarted; }
  CALLABLE(Begin) virtual void Begin();    // unless it runs
  CALLABLE(Finish) virtual void Finish();  // if it runs

  void OnCreate() override;  // overrides call it first

 protected:
  virtual void SetIsStarted(bool value) { m_IsStarted = value; }
  virtual void OnBegin();
  virtual void OnFinish();

 private:
  void OnMatchStatusChange(MatchStatus status, MatchStatus);

  bool m_IsStarted = false;
};

// One that runs as long as its routine, which ends by calling Finish.
class CoroutineTutorialTask : public TutorialTask {
  DESCRIBED(CoroutineTutorialTask, TutorialTask)

 public:
  bool IsStarted() const override { return current.has_value(); }
  void Begin() override;
  void Finish() override;

 protected:
  void SetIsStarted(bool) override {}
  virtual Routine Coroutine();

 private:
  std::optional<RoutineHandle> current;
  int m_Runs = 0;
};

}  // namespace game
