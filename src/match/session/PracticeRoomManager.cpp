/*
 * Runs the practice room from entering to leaving. A caller puts his choices into the static
 * fields and calls LoadScene; they outlast the change of scene, and the manager in the room reads
 * them. It hosts the practice mode itself, and once that mode's manager is there,
 * OnGameplayModeChanged hands it the hero, skins and actions and fills the red spawn points with
 * dummies. Exit ends the match, loads the menu and then runs the caller's callback.
 */
#include "match/session/PracticeRoomManager.h"

#include "foundation/core/Tools.h"
#include "foundation/time/TaskMaster.h"
#include "match/hero/Hero.h"
#include "match/hero/power/Superpower.h"
#include "match/net/NetworkSpawnPoint.h"
#include "match/players/ModeEventsBase.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerBackendData.h"
#include "match/players/PlayerData.h"
#include "match/players/Teams.h"
#include "match/presentation/hud/GameUI.h"
#include "match/rules/GameplayConst.h"
#include "match/rules/GameplayManager.h"
#include "match/rules/modes/practice/PracticeModeManager.h"
#include "match/session/GameServerConnector.h"
#include "match/session/MatchHost.h"
#include "models/GD.h"
#include "models/SharedCatalog.h"
#include "online/TesselManager.h"
#include "online/records/GameModeSettings.h"
#include "ui/core/UIButton.h"
#include "ui/sound/SoundManager.h"
#include "ui/windows/UISceneLoader.h"

namespace game {

REGISTER(PracticeRoomManager);

// Static, as the room's manager needn't exist yet. The callback waits in a static field until Exit
// takes it.
void PracticeRoomManager::LoadScene(const Callback<>& onFinishCallback) {
  *onPracticeFinished = onFinishCallback;
  UISceneLoader::LoadScene(GameplayConst::Scenes::PracticeRoom);
}

void PracticeRoomManager::OnCreate() {
  ModeEventsBase::OnGameplayModeChanged->Add(this, &PracticeRoomManager::OnGameplayModeChanged);
  PlayerData::OnSpawned->Add(this, &PracticeRoomManager::OnRecordSpawned);
  NetworkCharacter::OnSpawned->Add(this, &PracticeRoomManager::OnCharacterSpawned);
  Superpower::OnInitialized->Add(this, &PracticeRoomManager::OnSuperInitialized);
  if (possibleAIHeroes.IsEmpty()) {
    List<Text> ids = GD::IDs::HERO_IDS;
    // Taking the first two after a shuffle avoids drawing the same entry twice, which two separate
    // draws could do. The list must hold at least two ids.
    Tools::Shuffle(ids);
    possibleAIHeroes = {ids[0], ids[1]};
  }
  // The mode and some records may have come before the subscriptions above, so they are handled
  // now as if just announced.
  if (Ref<ModeManagerBase> match = ModeManagerBase::Inst()) OnGameplayModeChanged(match->GameplayMode());
  for (PlayerData& record : *PlayerData::Spawned) OnRecordSpawned(&record);
}

void PracticeRoomManager::OnFirstFrame() {
  practiceExitButton->onClickKadraEvent.Add(this, &PracticeRoomManager::Exit);
  // Silences the room's music by switching off the objects of sources with "music" in their name,
  // in upper or lower case.
  if (SoundPlayerModule* player = SoundManager::PlayerOfScene())
    for (const Ref<SoundSource>& source : player->sources)
      if (Tools::ContainsIgnoreCase(source->Name(), "music")) source->GetObject()->SetActive(false);
  if (TesselManager::HasInstanceCheck()) Start(Host());
}

// As the first scene it comes before the catalogue, without which the dummies have no health.
Routine PracticeRoomManager::Host() {
  while (!*SharedCatalog::IsFetched) co_await NextFrame();
  // Host rather than StartMatch: the room is already loaded, and no arena is to be picked.
  MatchHost::Inst()->Host(GameModeSettings::ModeId(GameplayMode::Practice));
}

void PracticeRoomManager::OnGameplayModeChanged(GameplayMode) {
  // The type of the manager decides, not the mode passed in; other modes are left alone.
  auto* match = dynamic_cast<PracticeModeManager*>(ModeManagerBase::Inst().Get());
  if (!match) return;
  // The random hero is written back, so the field names the hero in use until OnDestroying empties
  // it.
  if (SelectedHero->IsEmpty()) *SelectedHero = Tools::RandomElement(GD::IDs::HERO_IDS);
  match->overrideHero = Shared<InventoryHero>::Make(*SelectedHero);
  match->overrideHero->lvl = 0;
  match->overrideSkins = SelectedSkins->IsAbsent() ? List<Text>::Empty() : *SelectedSkins;
  for (const Text& action : *ExtraRagdollActions) match->extraRagdollActions.Add(action);
  // One dummy for each spawn point that admits red: three such points give three dummies.
  for (NetworkSpawnPoint& point : *NetworkSpawnPoint::Spawned)
    if (point.applicableIds.Contains(Team::RED)) SpawnAI(Team::RED);
}

void PracticeRoomManager::OnRecordSpawned(PlayerData* record) {
  // Makes every bot red at first. A blue dummy therefore depends on the callback in SpawnAI
  // setting its team after this.
  record->SetTeamID(record->Backend()->IsAI() ? Team::RED : Team::BLUE);
}

void PracticeRoomManager::OnCharacterSpawned(NetworkCharacter* character) {
  if (character->IsAI()) character->Hero()->SpawnSuperpower = false;
}

// Rage is for friends, too: here is one.
void PracticeRoomManager::OnSuperInitialized(Superpower* power) {
  // Only the power of the character controlled here counts, and a power may have no config.
  if (power->Config && power->Config->id == "rage" && power->Hero()->Character()->IsControlledLocally())
    SpawnAI(Team::BLUE);
}

// The mode's template for bots has no brain.
void PracticeRoomManager::SpawnAI(uint8_t teamId) {
  // The first argument is the number of records so far as text, "1" when only the player's is
  // there.
  GameplayManager::Inst()->SpawnAIData(std::to_string(PlayerData::Spawned->Count()), "",
                                       Tools::RandomElement(possibleAIHeroes), 0, 10,
                                       {this, [=](PlayerData* record) { record->SetTeamID(teamId); }});
}

void PracticeRoomManager::OnDestroying() {
  MonoSingleton::OnDestroying();
  // These fields outlive the object. Left as they are, they would carry this visit's hero and
  // actions into the next one.
  ExtraRagdollActions->Clear();
  *SelectedHero = "";
}

void PracticeRoomManager::Exit() {
  if (Ref<ModeManagerBase> match = ModeManagerBase::Inst()) match->FinishMatch();
  // Hidden at once, so that a second press can't start the exit again while the menu loads.
  practiceExitButton->GetObject()->SetActive(false);
  if (GameUI::HasInstanceCheck()) DestroyNow(GameUI::Inst()->GetObject());  // it would leave as well when the host ends
  if (GameServerConnector::HasInstanceCheck()) GameServerConnector::Inst()->Disconnect();
  // The exchange empties the static field, so the callback runs for one exit only.
  Callback<> callback = std::exchange(*onPracticeFinished, {});
  // Captures the local callback and not this object, which may be gone with its scene. The
  // callback follows two frames after the menu has loaded.
  UISceneLoader::LoadScene(GameplayConst::Scenes::MainMenu, {[=] { TaskMaster::AddFrameDelayed(callback, 2); }});
}

}  // namespace game
