/*
 * Picks a mode and an arena for a match on this device and starts it, with the player as host or
 * as a bare server. CallBots settles the mode first, has the search cancel a ticket if there is
 * one, and goes on through StartAtLeisure to StartMatch. StartMatch and StartServer both load the
 * arena first and begin networking only in the callback given to the loader, where Prepare sets
 * the mode and supplies the network manager. The arenas preferred by a caller are used up by the
 * next load.
 */
#include "match/session/MatchHost.h"

#include <numbers>

#include "backend/client/modules/Group.h"
#include "backend/client/modules/Matchmaker.h"
#include "engine/base/Format.h"
#include "engine/input/Haptics.h"
#include "engine/world/App.h"
#include "engine/world/WorldSettings.h"
#include "foundation/core/Tools.h"
#include "match/rules/GameplaySettings.h"
#include "match/rules/SceneData.h"
#include "match/rules/history/MatchEventsHistory.h"
#include "match/session/GameNetworkManager.h"
#include "models/SharedCatalog.h"
#include "models/ShippedData.h"
#include "models/TitleSettings.h"
#include "net/NetworkServer.h"
#include "net/NetworkSettings.h"
#include "online/MatchSearch.h"
#include "online/Session.h"
#include "online/TesselManager.h"
#include "online/data/MenuState.h"
#include "online/data/Title.h"
#include "online/records/GameModeSettings.h"
#include "online/records/SceneSettings.h"
#include "online/social/TesselTeams.h"
#include "ui/windows/Attention.h"
#include "ui/windows/UISceneLoader.h"

namespace game {

REGISTER(MatchHost);

namespace {

using Session::Search;
const Shared<tessel::Ticket>& Ticket() { return TesselManager::Inst()->Client->Matchmaker->Ticket(); }

// Of the command line; 0, any free one, without it: two players at one device don't disturb each other.
uint16_t ChosenPort() { return uint16_t(std::atoi(WorldSettings::Current->ArgumentAfter("-port").c_str())); }

}  // namespace

void MatchHost::OnCreate() { MatchEventsHistory::Load(); }  // the choice of the first arena needs it

// Rather not one of the last two.
Shared<SceneSettings> MatchHost::PickArena(const Text& modeId) const {
  // Just one preferred arena is drawn. If it doesn't take the mode, the rest of that list isn't
  // tried and the choice falls to the history below.
  Shared<SceneSettings> preferred = gameplaySettings->GetScene(Tools::RandomElement(preferredArenas));
  if (preferred && preferred->Takes(modeId)) return preferred;

  auto fit = List<Shared<SceneSettings>>::Empty(), fresh = fit;
  const auto& played = MatchEventsHistory::FinishedTeamMatches->Value;
  for (const Shared<SceneSettings>& scene : gameplaySettings->allScenes) {
    if (!scene->Takes(modeId)) continue;
    fit.Add(scene);
    auto isItsScene = [&](const auto& match) { return match.sceneId == scene->id; };
    // The minimum keeps the iterator inside the list when fewer than two matches have been
    // finished. With arenas A, B and C fitting and a history that ends in A, B, only C is fresh.
    if (std::none_of(played.end() - std::min(played.Count(), 2), played.end(), isItsScene)) fresh.Add(scene);
  }
  // When all fitting arenas were among the last two, as with a mode that has a single arena,
  // repetition is allowed.
  return Tools::RandomElement(fresh.IsEmpty() ? fit : fresh);
}

bool MatchHost::LoadArena(const Text& modeId, const Callback<>& then) {
  Shared<SceneSettings> scene = PickArena(modeId);
  // Cleared after PickArena has read them and whether or not a scene was found, so a preference
  // counts for one attempt.
  preferredArenas.Clear();
  if (scene)
    UISceneLoader::LoadScene(scene->id, then);
  else
    Log::Error("There is no arena for the mode " + modeId);
  // True says that an arena was found and its loading asked for, not that the callback has run.
  return bool(scene);
}

Ref<GameNetworkManager> MatchHost::Prepare(const Text& modeId) {
  SceneData::Inst()->selectedGameMode = modeId;
  // The clone is read back through Inst, not from Clone's result. A later match uses the same
  // manager and changes only the mode.
  if (!*GameNetworkManager::Inst) Clone(networkManagerPrefab);
  return *GameNetworkManager::Inst;
}

Text MatchHost::PickMode() const {
  List<Text> modeIds;
  // Modes without a fitting arena are dropped here, so that LoadArena doesn't fail later for the
  // mode that is drawn.
  auto add = [&](const auto& ids) {
    for (const Text& id : ids)
      if (Shared<GameModeSettings> mode = gameplaySettings->GetMode(id);
          mode && !mode->disableLocalGame && HasArena(id))
        modeIds.Add(id);
  };
  // What is searched for he sees, though he may have changed his choice meanwhile.
  if (Ticket() && Ticket()->searchFields) add(Ticket()->searchFields->tags);
  // The menu's choice counts only if the ticket yields no playable mode. CallBots takes an empty
  // result as a failure.
  if (modeIds.IsEmpty()) add(*MenuState::SelectedModes);
  return Tools::RandomElement(modeIds);
}

// The mode comes by value because the routine outlives its caller: a reference could dangle across
// the waiting.
Routine MatchHost::StartAtLeisure(Text modeId) {
  while (Attention::IsTaken(Attention::ToCallBots)) co_await NextFrame();
  if (Search().State() != SearchState::CallingBots) co_return;  // he has cancelled, or joined others
  StartMatch(modeId);
  Search().Cancel();
}

bool MatchHost::HasArena(const Text& modeId) const {
  return gameplaySettings->allScenes.Find([&](const auto& scene) { return scene->Takes(modeId); });
}

void MatchHost::StartMatch(const Text& modeId) {
  // Copies the mode, since the callback runs once the scene is loaded and the caller's text may be
  // gone by then.
  auto host = [=, this] {
    if (!net::NetworkServer::IsActive()) Host(modeId);  // the gym does it by itself
  };
  if (LoadArena(modeId, {this, host})) Haptics::Play(HapticPreset::Success);
}

void MatchHost::Host(const Text& modeId) { Prepare(modeId)->StartHost(ChosenPort()); }

// Its data are those that the game brings along. One that nobody can reach ends.
void MatchHost::StartServer(const Text& modeId) {
  SharedCatalog::Update(ShippedData::Catalog());
  Title::Update(ShippedData::TitleData());
  auto start = [=, this] {
    Ref<GameNetworkManager> manager = Prepare(modeId);
    uint16_t port = ChosenPort();
    // Host passes 0 on and gets any free port, but here 0 becomes the manager's default port.
    manager->StartServer(port ? port : manager->sett->defaultPort);
    if (!net::NetworkServer::IsActive()) return App::Quit();
    Log::Info(Format("Matches at port {0}", net::NetworkManager::ServerPort()));
  };
  if (!LoadArena(modeId, {this, start})) App::Quit();
}

// The refusal callback goes to the search alone. The checks before it end with a line in the log,
// and without a ticket the match starts at once.
void MatchHost::CallBots(const Callback<>& onRefusal) {
  const Shared<tessel::Group>& team = TesselManager::Inst()->Teams->Current;
  if (team && team->Members.Count() > 1) return Log::Error("Ticket team member count is bigger than 1");
  Text modeId = PickMode();
  if (modeId.IsEmpty()) return Log::Error("Unable to find selected mode");
  if (!Ticket()) return StartMatch(modeId);
  if (Ticket()->users.Count() > 1) return Log::Error("Ticket user count is bigger than 1");
  // The mode has been picked before the ticket is cancelled, since PickMode reads the ticket's
  // tags.
  Search().CallBots({this, [=, this] { Start(StartAtLeisure(modeId)); }}, onRefusal);
}

// A new player hardly waits; the time grows with his matches, slowly at first.
double MatchHost::SecondsUntilBots() {
  const Shared<OtherSettings> known = Title::Settings->Other.Value;
  const OtherSettings settings = known ? *known : OtherSettings();
  // Also keeps the division below from a count of zero: the full delay then holds from the first
  // match.
  if (settings.localFTUEMatchCount < 1) return settings.startLocalMatchDelay;
  float progress = std::clamp(float(int(MatchEventsHistory::MatchesFinished)) / settings.localFTUEMatchCount, 0.f, 1.f);
  // A quarter of a cosine wave makes the slow start. With a count of 10 and delays of 2 and 20,
  // five finished matches give a progress of 0.5, an eased value of about 0.29 and a wait of about
  // 7.3.
  float eased = 1 - std::cos(progress * std::numbers::pi_v<float> / 2);
  return std::lerp(settings.startLocalMatchDelayFTUE, settings.startLocalMatchDelay, eased);
}

}  // namespace game
