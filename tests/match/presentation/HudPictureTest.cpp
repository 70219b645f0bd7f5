/*
 * Hosts a whole match and saves a picture of the screen at nine moments, from the intro to the
 * result, for each screen shape in the list at the end. The constructor fixes width, safe area and
 * language before it hosts. After that the test sets health, scores and events by hand, while Show
 * lets time pass and then saves. The waits add up, so a change to one of them moves every later
 * picture.
 */
#include "engine/graphics/Painter.h"
#include "engine/graphics/Screen.h"
#include "match/HomeMatch.h"
#include "match/hero/Hero.h"
#include "match/hero/StatusHandler.h"
#include "match/players/ModeEventsBase.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerData.h"
#include "match/players/Teams.h"
#include "match/rules/ModeManagerBase.h"
#include "ui/core/UIElementBase.h"
#include "ui/localization/Localization.h"

namespace game {
namespace {

struct Phone {
  const char *name, *language;
  int width;
  Rect safeArea;
};

// A brawl from its first word to its last, on a common phone, a tablet and a long phone with a notch:
// build/pictures/hud-*.png.
struct HudPictureTest : HomeMatch, testing::WithParamInterface<Phone> {
  HudPictureTest() : HomeMatch(GetParam().width, 1080) {
    Screen::SetSafeArea(GetParam().safeArea);
    Localization::Preset()->SetLanguage(GetParam().language);
    Host();
  }

  void Show(const char* name, double after) {
    Run(after);
    Save("hud-" + std::string(GetParam().name) + "-" + name);
  }
  static Hero* HeroOf(bool isLocal, uint8_t team) {
    for (Hero& hero : *Hero::Spawned)
      if (hero.Character()->IsControlledLocally() == isLocal && hero.Character()->TeamID() == team) return &hero;
    return nullptr;
  }
  // Lowering the health and telling of the damage are two separate steps, and both are needed: the
  // event carries the amount but this helper is what takes it off. The damage must fit in 16 bits.
  static void Hit(Hero* from, Hero* to, int damage, DamageType type, DamageFlags flags = DamageFlags::None) {
    to->Character()->SetHealth(to->Character()->Health() - float(damage));
    ModeEventsBase::RaiseOnPlayerTookDamage(
        {from->Character()->Data(), to->Character()->Data(), type, flags, uint16_t(damage)});
  }
};

TEST_P(HudPictureTest, ShowsAWholeMatch) {
  while (!ModeManagerBase::HasInstance() || ModeManagerBase::Inst()->MatchStatus() != MatchStatus::Active) Run(0.1);
  ModeManagerBase& match = *ModeManagerBase::Inst();
  Show("1-intro", 1);
  Show("2-line-up", 2);
  Show("3-go", 1.4);
  uint8_t own = Teams::LocalTeam();
  Hero *ann = HeroOf(true, own), *friendly = HeroOf(false, own), *enemy = HeroOf(false, own == 1 ? 2 : 1);
  // HeroOf returns null when no spawned hero fits, so this stops the test before the pointers are
  // used.
  ASSERT_TRUE(ann && friendly && enemy);
  Run(1);
  Hit(ann, enemy, 60, DamageType::RightPunch);
  Hit(enemy, ann, 260, DamageType::LeftKick);
  Show("4-hit", 0.16);

  PlayerData &winner = *ann->Character()->Data(), &loser = *enemy->Character()->Data();
  winner.SetScore(2);
  ModeEventsBase::Instance()->RaiseOnPlayerKnockOut({&winner, &loser, DamageType::RightPunch});
  ModeEventsBase::Instance()->RaiseOnPlayerKnockOut({friendly->Character()->Data(), &loser, DamageType::RightPunch});
  ModeEventsBase::Instance()->RaiseOnPlayerKilled({nullptr, &loser});
  ann->Status->KnockOut(DamageInfo::Create(enemy, DamageType::RightPunch, {}, 20));
  Show("5-knock-out", 0.4);
  Run(0.9);
  Scenes::FindObject("Connection")->GetInChildren<UIElementBase>()->Show();  // until it looks at the line again
  Show("6-down", 0.1);
  ann->Status->SetHealth(ann->Status->maxHealth);
  // Leaves 9.5 seconds from now. The picture comes 4.2 seconds later, so about 5.3 are left on it.
  match.MatchMaxDuration = match.ElapsedSinceStatusChange() + 9.5;
  winner.SetScore(match.MaxTeamScore());
  Show("7-last-seconds", 4.2);
  loser.SetScore(12);
  match.FinishMatch();
  Show("8-over", 1);
  Show("9-result", 2.6);
}

INSTANTIATE_TEST_SUITE_P(Phones, HudPictureTest,
                         testing::Values(Phone{"common", "en", 1920, {0, 0, 1, 1}},
                                         Phone{"tablet", "en", 1440, {0, 0, 1, 1}},
                                         Phone{"long", "ar", 2400, {0.045f, 0.02f, 0.925f, 0.98f}}));

}  // namespace
}  // namespace game
