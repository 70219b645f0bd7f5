// Whether matches against bots are close: a person of each skill plays thirty on her phone, the first ten as a
// newcomer, the last ten with more trophies.
//   build/play/seasons_tests --gtest_also_run_disabled_tests --gtest_filter=*CloseSeason*/football_Good
#include "match/arenas/Arenas.h"
#include "match/bots/directors/DirectedMatch.h"
#include "match/rules/MatchResult.h"
#include "match/rules/modes/football/BallController.h"
#include "match/rules/modes/football/FootballModeManager.h"
#include "match/rules/modes/football/Goalpost.h"
#include "online/GameEvents.h"

namespace game {
namespace {

// With None she gets no controller at all and stays idle, so those matches show how the bots treat
// somebody who does nothing.
enum class Skill { None, Little, Good };
ENUM_NAMES(Skill, None, Little, Good)

// Fetches the ball, runs at the goal and strikes, which is all that many players do. A good one hits whoever is near,
// too, strikes from nearer and misses less.
struct Striker : AI_BehaviourBase {
  bool isGood;

  explicit Striker(bool isGood) : isGood(isGood) {}

  void OnInitialize() override { m_Manager->Attack->AggressiveMode = isGood; }

  void OnUpdate() override {
    Ref<Goalpost> goal = Goalpost::FindOpposer(m_Manager->player->TeamID());
    if (!m_Manager->IsHealthy()) {
      // Taps jump while she is down: each press lasts 0.1 s, and the next waits until the button's
      // state is more than 0.2 s old.
      if (Bot().Input->Jump.TimeSinceStateUpdate() > 0.2f) Bot().Input->Jump.Press(0.1f);
      return;
    }
    if (!goal || !BallController::HasInstance()) return;
    AI_Movement& movement = *m_Manager->Movement;
    if (FootballModeManager::Instance()->BallOwnerControllerId() != m_Manager->player->ControllerID())
      return movement.SetFollowTarget(BallController::Inst()->rigid->GetTransform());
    // Ends the chase that the branch above has set up, before a destination at the goal is chosen.
    movement.SetFollowTarget(nullptr);
    // She heads for a point a tenth of the way back from the goal to herself: from 20 away, it
    // lies 2 in front of the mouth. That is within both striking distances, 7 and 9, so she
    // strikes before she arrives.
    const Vector3 mouth = goal->GetTransform()->Position();
    if (Length(Tools::SetY(mouth - movement.Position, 0)) < (isGood ? 7 : 9))
      StrikeAt(goal->GetShootPoint(movement.Position, Bot().Movement->control->direction, 0, isGood ? 0.8f : 0));
    else if (!movement.HasDestination)
      movement.SetDestination(Tools::SetY(Lerp(mouth, movement.Position, 0.1f), 0));
  }

  // By the stick that aims: the buttons by which bots kick do nothing for people.
  void StrikeAt(Vector3 place) {
    constexpr float kPower = 0.55f;  // more would rise over the goal
    InputState& input = *Bot().Input;
    // Flattened before it is normalised, so height does not shorten the stick's deflection, which
    // is always kPower long unless she stands on the spot itself.
    const Vector3 aim = Normalized(Tools::SetY(place - m_Manager->Movement->Position, 0)) * kPower;
    input.AimHorizontal = aim.x, input.AimVertical = aim.z;
    // The direction is renewed at every update, but the button is pressed only when it is up, so
    // one strike is not restarted while it is held.
    if (!input.Aim.State) input.Aim.Press(isGood ? 0.15f : 0.4f);
  }
};

// Hears the result in place of the screen that nobody looks at: the directors go by how she has fared.
struct ResultListener : Tracked, IClientListener<MatchResultMessage> {
  void OnClientReceive(net::Connection&, const MatchResultMessage& result) override {
    // The pointer is to the message being received, so handlers may use it only during the call.
    GameEvents::OnMatchResultReceived->RaiseGuarded(&result);
  }
};

struct PersonsMatch : DirectedMatch {
  ResultListener results;
  int frames = 0, downFrames = 0;
  // Stays at -1 if she is never hit, and is printed so.
  double firstBlow = -1;

  void Adapt(GameModeSettings&) override {}  // as in the game

  // None gets the same values as Little, but they go unused, as Play hands them only to a
  // controller.
  static Shared<AI_Settings> SettingsOf(Skill skill) {
    auto own = Shared<AI_Settings>::Make();
    const bool isGood = skill == Skill::Good;
    own->attackFrequency = isGood ? RandomValue{0.2f, 0.4f} : RandomValue{0.7f, 1.5f};
    own->randomActionChance = isGood ? 3 : 15;
    own->slefReviveSpeed = isGood ? 0.85f : 0.6f;
    own->relocateLiftUpRetries = isGood ? 3 : 1;
    return own;
  }

  // Nobody looks: that halves the time.
  void CloseEyes() {
    host->In([&] {
      for (const char* name : {"Presentation", "GameUI", "Crowd"})
        if (Ref<Object> seen = Scenes::FindObject(name)) DestroyNow(seen);
      MatchResultChannel::Register(&results);
    });
  }

  // She moves as soon as her controls appear.
  void Awake(Skill skill) {
    PlayerData& ann = *Ann();
    auto& mind = *ann.GetObject()->AddComponent<AI_Controller>();
    if (mode == "football") {
      mind.Behaviour = std::make_unique<Striker>(skill == Skill::Good);
      mind.Behaviour->SetUp(&mind);
    }
    // Anybody who plays goes after a crown's wearer, as only hard bots do.
    const bool isHunter = skill == Skill::Good || mode == "crown";
    mind.SetFixedDifficulty(isHunter ? Difficulty::Hard : Difficulty::Medium);
    const GameModeSettings& rules = *ModeManagerBase::Inst()->Settings();
    // Idle until both introductions and one more second have passed.
    mind.disableUntil = Clock::Now() + rules.modeIntroDuration + rules.teamIntroDuration + 1;
    // Raised by hand because her hero is already there when the controller is added.
    NetworkCharacter::OnSpawned->Raise(ann.Character().Get());
  }

  void Play(Skill skill) {
    host->In([&] {
      ModeEventsBase::OnPlayerTookDamage->Add([&](const Hit& hit) {
        if (hit.victim.Get() == Ann() && firstBlow < 0) firstBlow = ModeManagerBase::Inst()->ElapsedSinceStatusChange();
      });
      if (skill != Skill::None) Awake(skill);
    });
    const Shared<AI_Settings> settings = SettingsOf(skill);
    for (; IsActive(); Frame())
      host->In([&] {
        // Assigned before every frame, so that settings which the controller gets from elsewhere
        // cannot last through the match.
        if (Ref<AI_Controller> mind = Ann()->GetObject()->Get<AI_Controller>()) mind->settings = settings;
        Ref<NetworkCharacter> hero = Ann()->Character();
        ++frames;
        // A hero who is missing, as between two lives, counts as down too.
        downFrames += !hero || hero->HealthState() != HealthState::Healthy;
      });
  }

  float ScoreOf(bool isHerSide) {
    return host->In([&] {
      const uint8_t own = Ann()->TeamID();
      // The sum of both sides less her own gives the other one, whichever she plays on.
      return Teams::GetTeam(isHerSide ? own : Team::BLUE + Team::RED - own)->GetTotalScore();
    });
  }
};

struct CloseSeasonTest : testing::TestWithParam<std::tuple<std::string, Skill>> {};
INSTANTIATE_TEST_SUITE_P(Modes, CloseSeasonTest,
                         testing::Combine(testing::Values("brawl", "chicken", "crown", "race", "football"),
                                          testing::Values(Skill::None, Skill::Little, Skill::Good)),
                         [](const auto& season) {
                           return get<0>(season.param) + "_" + std::string(EnumText(get<1>(season.param)));
                         });

// Nothing here demands that matches be close: the numbers are printed to be read, and the only
// check is that each match was stored.
TEST_P(CloseSeasonTest, DISABLED_ThirtyMatches) {
  constexpr int kAsNewcomer = 10, kMatches = 30;
  const auto [mode, skill] = GetParam();
  const std::vector<std::string> arenas = Arenas(mode);
  // Shared by all thirty matches, so that what one stores is there for the next, as on a real
  // phone. A new folder for each would break the count of finished matches.
  ScratchFolder phone;
  int byScore = 0;
  std::vector<float> leads;
  for (int seed = 1; seed <= kMatches; ++seed) {
    SCOPED_TRACE(seed);
    PersonsMatch match;
    match.mode = mode;
    // Goes round the arenas: with four of them, seed 1 plays the second and seed 4 the first.
    match.arena = arenas[size_t(seed) % arenas.size()];
    if (seed > 2 * kAsNewcomer) match.trophies = 500, match.level = 3;
    // Another --gtest_random_seed gives thirty new matches: with 2, they are seeded 2001 to 2030,
    // and no two runs overlap.
    match.SwitchOn(phone.path, uint64_t(seed + 1000 * GTEST_FLAG_GET(random_seed)));
    match.host->In([&] {
      // Put back before each of the first ten, so that earlier results do not move a newcomer's
      // difficulty. From the eleventh on it is left as the matches have made it.
      if (seed <= kAsNewcomer) DifficultyManager::BucketIndex.SetValue(0);
      FirstSteps::Index.SetValue(seed <= kAsNewcomer ? 0 : FirstSteps::FTUE_FINISHED_INDEX);
    });
    match.CloseEyes();
    match.StartMatch();
    match.Play(skill);
    match.Run(0.2);  // the result is stored
    match.host->In([&] { EXPECT_EQ(int(MatchEventsHistory::MatchesFinished), seed); });
    const float own = match.ScoreOf(true), others = match.ScoreOf(false),
                down = float(match.downFrames) / float(match.frames);
    const double length = match.frames * kStep,
                 longest = match.host->In([] { return ModeManagerBase::Inst()->MatchMaxDuration; });
    const int bucket = match.host->In([] { return int(DifficultyManager::BucketIndex); });
    // A match that stops more than a second before its longest duration was decided by score: of
    // 180 s, 170 counts and 179.5 does not.
    leads.push_back(own - others), byScore += length < longest - 1;
    printf("%2d %-14s %4.1f to %4.1f after %3.0f of %3.0f s, down for %2.0f %%, first blow after %3.0f s, bucket %d\n",
           seed, match.arena.Str().c_str(), own, others, length, longest, 100 * down, match.firstBlow, bucket);
    // Sums up after matches 10, 20 and 30. Ten sorted leads have their median between indexes 4
    // and 5: with -1 and 2 there, it is 0.5.
    if (seed % kAsNewcomer == 0) {
      std::ranges::sort(leads);
      const auto wins = std::ranges::count_if(leads, [](float lead) { return lead > 0; });
      printf("%s: %d won, %d drawn, median lead %g, %d ended by score\n",
             seed == kAsNewcomer ? "newcomer"
             : seed == kMatches  ? "with 500 trophies"
                                 : "after ten matches",
             int(wins), int(std::ranges::count(leads, 0)), (leads[kAsNewcomer / 2 - 1] + leads[kAsNewcomer / 2]) / 2,
             byScore);
      // The next ten must start from nothing, or the two indexes above would no longer be the
      // middle.
      leads.clear(), byScore = 0;
    }
    fflush(stdout);
  }
}

}  // namespace
}  // namespace game
