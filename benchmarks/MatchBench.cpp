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

// In which everybody is given far more energy than he could earn.
class MeasuredMatch {
 public:
  explicit MeasuredMatch(const HostedMatch::Cast& cast) : m_Match(bench::FreePort(), cast) {
    World::Use use(m_Match.host);
    ModeEventsBase::OnEnergyChanged->Add([this](NetworkCharacter* character, uint8_t, int delta) {
      if (delta < 0) users.insert(character->Hero()->HeroId());
    });
  }

  bool Play(int frame) {  // until it is over
    World::Use use(m_Match.host);
    if (!HostedMatch::IsActive()) return false;
    if (frame % kFramesPerCharge == 0)
      for (Hero& hero : *Hero::Spawned) hero.Status->SetEnergy(100);
    m_Match.ForEachClient([&] { PlaySuper(frame); });
    m_Match.PlayClients();
    s_Steps = 0;  // clients step their worlds, too
    const double start = bench::ThreadSeconds();
    m_Match.host.Frame();
    rest += bench::ThreadSeconds() - start - s_Steps;
    steps += s_Steps;
    return true;
  }

  double steps = 0, rest = 0;  // seconds of the host's frames: Bullet's, and all else
  std::set<Text> users;        // the heroes who paid for their powers

 private:
  HostedMatch m_Match;
};

// The host's frames to Bullet's steps, in a minute, or until the runners of a race are through.
void Judge(const HostedMatch::Cast& cast, std::set<Text>& users) {
  MeasuredMatch match(cast);
  // Runners are apart, which spares Bullet work and nobody else. So a race is held against a fight, which it has beside
  // it with the same heroes: it must not be dearer.
  std::optional<MeasuredMatch> fight;
  if (cast.mode == GD::Modes::RACE) fight.emplace(HostedMatch::Cast{.players = cast.players, .bots = cast.bots});
  const int frames = (bench::OnlyCounts() ? 1 : 10) * kFramesPerCharge;
  int frame = 0;
  for (; frame < frames && match.Play(frame); ++frame)
    if (fight) fight->Play(frame);
  if (frame < frames / 2) bench::Count("matches that ended early", 0, 1);
  users.merge(match.users);
  auto judge = [&](const char* what, double limit, double yardstick) {
    bench::Ratio(Format("{0}, {1} of 6 are bots: the host's frames to {2}", cast.mode, cast.bots.size(), what).Str(),
                 limit, (match.steps + match.rest) / yardstick);
  };
  fight ? judge("a fight's", 1, fight->steps + fight->rest) : judge("Bullet's steps", 1.5, match.steps);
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
      Judge(cast, users);
    }
  bench::Count("powers that nobody used", 0, heroes.Count() - int(users.size()));
}
