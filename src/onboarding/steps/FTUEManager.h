#pragma once

#include "engine/world/Routine.h"
#include "foundation/core/MonoSingleton.h"
#include "foundation/prefs/PersistentObject.h"
#include "online/data/FirstSteps.h"

namespace engine {
class Sprite;
}

namespace game {

class FTUEDisableElements;
class FTUEScenario;
class FTUEScenarioTutorial;
struct RoomModel;

// Leads a new player through the menu, one scenario after the other. Each menu begins the current one anew.
class FTUEManager : public MonoSingleton<FTUEManager> {
  DESCRIBED(FTUEManager, MonoSingleton<FTUEManager>)

 public:
  static constexpr int FTUE_FINISHED_INDEX = FirstSteps::FTUE_FINISHED_INDEX;
  static inline const PersistentInt& Index = FirstSteps::Index;
  // The accounts that have been started with -anyhero, whoever else signs in on this device.
  static inline const PersistentObject<Set<Text>> UnwantedBy{"ftue_unwanted_by", Set<Text>::Empty()};

  FIELD(Scenarios, List<Ref<FTUEScenario>>);           // at least one
  FIELD(tutorialScenario, Ref<FTUEScenarioTutorial>);  // its list holds all that any of them locks
  FIELD(disableElements, Ref<FTUEDisableElements>);
  FIELD(tutorialMonologAvatar, Ref<Sprite>);
  FIELD(debug, bool) = false;
  FIELD(skipCompleatedSteps, bool) = false;  // trophies count for the tutorial and the first matches

  template <class T>
  Ref<T> GetScenario() const {
    for (const auto& scenario : Scenarios)
      if (T* found = dynamic_cast<T*>(scenario.Get())) return found;
    return {};
  }

  void Check();  // whenever a scenario's goal may have been reached; also from within one
  void OnMenuReady(bool isReady);
  void OnShowArenaElement();

  void OnCreate() override;
  void OnFirstFrame() override;

 private:
  Routine CheckAfterConsent();
  void LeaveEmptyRoom(Shared<RoomModel> room);
  Ref<FTUEScenario> ScenarioAt(int index) const;
  int FirstUnfinished(int from) const;
  void Finish(FTUEScenario& scenario);
  void Begin(const Ref<FTUEScenario>& scenario);

  Ref<FTUEScenario> playing;
};

}  // namespace game
