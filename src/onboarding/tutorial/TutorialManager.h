#pragma once

#include "foundation/core/MonoSingleton.h"
#include "models/InventoryItem.h"
#include "online/data/FirstSteps.h"
#include "online/records/MatchTypes.h"

namespace game {

class Hero;

// The scene "Tutorial": a practice match on this device, in which a chain of tasks teaches the game.
class TutorialManager : public MonoSingleton<TutorialManager> {
  DESCRIBED(TutorialManager, MonoSingleton<TutorialManager>)

 public:
  static inline const PersistentBool& IsTutorialFinished = FirstSteps::IsTutorialFinished;

  FIELD(overrideHero, bool) = false;
  FIELD(selectedHero, InventoryHeroItem);
  FIELD(overrideSkins, bool) = false;
  FIELD(selectedSkins, List<Text>) = List<Text>::Empty();
  FIELD(spawnAiSuper, bool) = false;
  FIELD(disableSteeringAssist, bool) = false;

  void Finish(bool isSkipped);  // and back to the menu

  void OnCreate() override;
  void OnFirstFrame() override;
  void OnDestroying() override;

 private:
  Routine AnnounceStart();
  void OnGameplayModeChanged(GameplayMode);
  void OnSpawned(Hero* hero);
  void StopLessons();

  bool m_IsFinished = false;
};

}  // namespace game
