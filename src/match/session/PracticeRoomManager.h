#pragma once

#include "engine/world/Routine.h"
#include "foundation/core/MonoSingleton.h"
#include "online/records/MatchTypes.h"

namespace game {

class NetworkCharacter;
class PlayerData;
class Superpower;
class UIButton;

// A room where a player tries what he might buy or unlock. It hosts its own match, with dummies to hit.
//   PracticeRoomManager::SelectedHero = "h_wolf";
//   PracticeRoomManager::LoadScene({this, &HeroPanel::Show});
class PracticeRoomManager : public MonoSingleton<PracticeRoomManager> {
  DESCRIBED(PracticeRoomManager, MonoSingleton<PracticeRoomManager>)

 public:
  static inline PerWorld<Text> SelectedHero;  // empty: any
  static inline PerWorld<List<Text>> ExtraRagdollActions{List<Text>::Empty()};
  static inline PerWorld<List<Text>> SelectedSkins{List<Text>::Empty()};  // it wears just these
  static inline PerWorld<Callback<>> onPracticeFinished;                  // back in the menu

  FIELD(practiceExitButton, Ref<UIButton>);
  FIELD(possibleAIHeroes, List<Text>) = List<Text>::Empty();  // without any: two by chance

  static void LoadScene(const Callback<>& onFinishCallback);
  void Exit();
  void SpawnAI(uint8_t teamId);  // a dummy

  void OnCreate() override;
  void OnFirstFrame() override;
  void OnDestroying() override;

 private:
  Routine Host();
  void OnGameplayModeChanged(GameplayMode mode);
  void OnRecordSpawned(PlayerData* record);
  void OnCharacterSpawned(NetworkCharacter* character);
  void OnSuperInitialized(Superpower* power);
};

}  // namespace game
