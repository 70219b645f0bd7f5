// What goes on while nobody looks.
#include "engine/world/App.h"
#include "engine/world/World.h"
#include "match/rules/GameplayConst.h"
#include "net/NetworkServer.h"
#include "online/MatchSearch.h"
#include "online/TesselManager.h"
#include "online/social/TesselRooms.h"
#include "online/social/TesselTeams.h"
#include "ui/windows/Attention.h"
#include "ui/windows/UISceneLoader.h"

namespace game {
namespace {

// Others look for him, or may begin without asking him again.
bool IsExpected() {
  if (!TesselManager::HasInstanceCheck()) return false;
  const TesselManager& session = *TesselManager::Inst();
  return session.Search->State() != SearchState::None || session.Teams->Current || session.Rooms->Current;
}

bool CannotWait() {
  if (UISceneLoader::IsLoading() || Attention::IsTaken(Attention::Loading)) return true;
  const Text scene = Scenes::ActiveName();
  if (scene == GameplayConst::Scenes::MainMenu || scene == GameplayConst::Scenes::PracticeRoom) return IsExpected();
  return !net::NetworkServer::IsActive();  // the match that he plays alone can
}

const LoadHook s_GoOn = BeforeFirstScene([] { World::ReasonsToGoOn->push_back(&CannotWait); });

}  // namespace
}  // namespace game
