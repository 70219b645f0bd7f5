#include <LinearMath/btQuickprof.h>

#include <cstring>
#include <set>

#include "Bench.h"
#include "HostedMatch.h"
#include "devtools/selfplay/Finger.h"
#include "engine/canvas/UiRect.h"
#include "engine/input/Input.h"
#include "foundation/core/SceneTools.h"
#include "match/hero/Hero.h"
#include "match/hero/StatusHandler.h"
#include "match/players/ModeEventsBase.h"
#include "match/players/NetworkCharacter.h"
#include "match/presentation/hud/GameUI.h"
#include "models/GD.h"

using namespace game;

namespace {

constexpr int kFramesPerCharge = 300;

// What Bullet's steps take, by the zones that it tells of.
int s_Depth = 0;
double s_Entered = 0, s_Steps = 0;
void Enter(const char* zone) {
  if (s_Depth > 0 || std::strcmp(zone, "internalSingleStepSimulation") == 0) ++s_Depth;
  if (s_Depth == 1) s_Entered = bench::ThreadSeconds();
}
void Leave() {
  if (s_Depth > 0 && --s_Depth == 0) s_Steps += bench::ThreadSeconds() - s_Entered;
}

// A player's third thumb: down for three seconds of each six.
void PlaySuper(int frame) {
  constexpr int kFinger = 9;
  if (frame % kFramesPerCharge == 10 && GameUI::HasInstanceCheck())
    Input::Press(kFinger, Finger::Middle(*Tools::FindChild<UiRect>(GameUI::Inst().Get(), {"Super"})));
  if (frame % kFramesPerCharge == 160) Input::Release(kFinger);
}

struct Costs {
  double frames = 0, steps = 0;  // seconds
  std::set<Text> users;          // the heroes who paid for their powers
};

// A minute, or until the runners of a race are through, in which everybody is given far more energy than he could earn.
Costs Measure(const HostedMatch::Cast& cast) {
  Costs costs;
  HostedMatch match(bench::FreePort(), cast);
  World::Use use(match.host);
  ModeEventsBase::OnEnergyChanged->Add([&](NetworkCharacter* character, uint8_t, int delta) {
    if (delta < 0) costs.users.insert(character->Hero()->HeroId());
  });
  s_Steps = 0;
  const int frames = (bench::OnlyCounts() ? 1 : 10) * kFramesPerCharge;
  int frame = 0;
  for (; frame < frames && HostedMatch::IsActive(); ++frame) {
    if (frame % kFramesPerCharge == 0)
      for (Hero& hero : *Hero::Spawned) hero.Status->SetEnergy(100);
    match.ForEachClient([&] { PlaySuper(frame); });
    const double stepsBefore = s_Steps;
    match.PlayClients();
    s_Steps = stepsBefore;  // clients step their worlds, too
    const double start = bench::ThreadSeconds();
    match.host.Frame();
    costs.frames += bench::ThreadSeconds() - start;
  }
  costs.steps = s_Steps;
  if (frame < frames / 2) bench::Count("matches that ended early", 0, 1);
  return costs;
}

}  // namespace

// In each mode a full server, and one where bots stand in for all but one player. The heroes take turns.
BENCH(match) {
  const std::pair<const char*, const char*> kModes[] = {{"brawl", "Rooftop"},
                                                        {"crown", "PirateShip"},
                                                        {"chicken", "CityCrossroad"},
                                                        {"race", "RaceLevel1"},
                                                        {"football", "SoccerYard"}};
  btSetCustomEnterProfileZoneFunc(Enter);
  btSetCustomLeaveProfileZoneFunc(Leave);
  const List<Text>& heroes = GD::IDs::HERO_IDS;
  std::set<Text> users;
  int turn = 0;
  for (auto [mode, arena] : kModes)
    for (int players : {5, 1}) {
      HostedMatch::Cast cast{mode, arena, {}, {}};
      for (int i = 0; i < 6; ++i) (i < players ? cast.players : cast.bots).push_back(heroes[turn++ % heroes.Count()]);
      Costs costs = Measure(cast);
      bench::Ratio(Format("{0}, {1} of 6 are bots: the host's frames to Bullet's steps", mode, 6 - players).Str(), 1.5,
                   costs.frames / costs.steps);
      users.merge(costs.users);
    }
  bench::Count("powers that nobody used", 0, heroes.Count() - int(users.size()));
}
