/*
 * Plays the whole tutorial scene with a scripted pupil, from the first words to the return to the
 * menu, and then again with skips, falls, knock-outs, broken scene data and keys. Begin() enters
 * the menu, hooks the listeners that fill story and menuLoads, and loads the scene. Reach() lets
 * the pupil play until something holds, Idle() lets him do nothing meanwhile, and ExpectMenu()
 * ends a run by comparing the story. Progress, slow motion and the way out are thereby checked on
 * one shared clock.
 */
#include "engine/graphics/LineRenderer.h"
#include "engine/input/Input.h"
#include "engine/input/TouchScreen.h"
#include "match/bots/AI_Controller.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Hero.h"
#include "match/hero/StatusHandler.h"
#include "match/players/ModeEventsBase.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerData.h"
#include "match/players/Players.h"
#include "match/rules/modes/brawl/BrawlPointObject.h"
#include "match/session/GameServerConnector.h"
#include "models/HeroConfig.h"
#include "onboarding/tutorial/TutorialManager.h"
#include "onboarding/tutorial/TutorialPlayerPath.h"
#include "onboarding/tutorial/TutorialTaskSkipTutorial.h"
#include "onboarding/tutorial/monolog/TutorialEnemyMonolog.h"
#include "onboarding/tutorial/tasks/TutorialCombatTask.h"
#include "onboarding/tutorial/tasks/TutorialTaskMonologText.h"
#include "online/GameEvents.h"
#include "support/Words.h"
#include "support/menu/Pupil.h"
#include "ui/windows/UIPopup.h"
#include "ui/windows/UISceneLoader.h"

namespace game {
namespace {

class TutorialTest : public MenuTest {
 protected:
  // The listeners are added before Load(), or "started" would be missed. Whether there is a touch
  // screen is settled before the menu is entered.
  void Begin(bool hasTouchScreen = true, const char* language = "en") {
    *TouchScreen::IsPresent = hasTouchScreen;
    Enter();
    SetLanguage(language);
    GameEvents::OnTutorialStarted->Add([this] { story += "started"; });
    GameEvents::OnTutorialStep->Add([this](int step) { story += " " + std::to_string(step); });
    GameEvents::OnTutorialFinished->Add([this] { story += " finished"; });
    GameEvents::OnTutorialSkipped->Add([this] { story += " skipped"; });
    UISceneLoader::OnSceneLoading->Add([this](const Text& scene) { menuLoads += scene == "MainMenu"; });
    Load();
  }
  // Separate from Begin() so that a test can play again without hooking the listeners twice, which
  // would double each entry of the story.
  void Load() {
    UISceneLoader::LoadScene("Tutorial");
    Await([] { return Pupil::OwnHero() && Pupil::OwnHero()->IsReady(); });
  }

  // Names repeat in the scene, as with "Attack" under both Fight and Superpower, so the parent's
  // name decides. An unknown pair gives an empty Ref, and Reach() can then not succeed.
  static Ref<TutorialTask> Task(const Text& parent, const Text& name) {
    for (const Ref<TutorialTask>& task : Scenes::FindAll<TutorialTask>())
      if (task->Name() == name && task->GetTransform()->Parent()->Name() == parent) return task;
    return {};
  }
  // The pupil plays until that task runs.
  [[nodiscard]] bool Reach(const Text& parent, const Text& name) {
    Ref<TutorialTask> task = Task(parent, name);
    return pupil.PlayUntil([&] { return task && task->IsStarted(); });
  }
  [[nodiscard]] bool Reach(const std::function<bool()>& test) { return pupil.PlayUntil(test); }
  // The pupil does nothing until then.
  [[nodiscard]] bool Idle(const std::function<bool()>& test, double seconds = 20) {
    pupil.LetGo();
    // Counts real seconds, since slow motion would stretch the limit beyond thirty times its
    // length. The condition is asked once more after the loop, so it should have no side effects.
    for (double end = Clock::Real() + seconds; Clock::Real() < end && !test();) Frame();
    return test();
  }
  // Slow motion must be over when the menu starts loading as well as when it has come. The menu
  // may have been loaded only once, so menuLoads must be 0 before each run.
  void ExpectMenu(std::string_view expectedStory) {
    pupil.PlayUntil([&] { return menuLoads > 0; });
    EXPECT_EQ(Clock::Scale(), 1);
    pupil.LetGo();
    AwaitMenu();
    EXPECT_EQ(story, expectedStory);
    EXPECT_EQ(menuLoads, 1);
    EXPECT_EQ(Clock::Scale(), 1);
  }

  static bool IsSlow() { return Clock::Scale() == 0.03f; }
  static bool HasBody() { return bool(Scenes::FindObject("Hand")); }
  static bool IsCarrying() { return bool(Scenes::FindObject("Drop Spot")); }
  static void KnockOut(Hero* hero) { hero->Status->KnockOut(DamageInfo::Create(nullptr, DamageType::Magic, {}, 1)); }
  static void Put(Hero* hero, Vector3 place) {
    // Moves all parts by the same vector, which keeps the pose and puts the pelvis on the given
    // place.
    const Vector3 way = place - hero->Body->Pelvis.Position();
    for (BodyPart* part : hero->Body->All) part->trans->SetPosition(part->Position() + way);
  }
  // A place with nothing to stand on: whoever is put there falls and is out.
  static void DropOff(Hero* hero) { Put(hero, {0, 0, -7}); }

  static constexpr const char* kWhole = "started 1 2 3 4 finished";
  Pupil pupil{*this};
  std::string story;
  int menuLoads = 0;
};

TEST_F(TutorialTest, IsPlayedByTouchesFromItsFirstWordToTheMenu) {
  Begin();
  EXPECT_EQ(Pupil::OwnHero()->HeroId(), "h_wolf");
  EXPECT_EQ(*FirstSteps::TutorialMatch, TutorialManager::Inst());
  ASSERT_TRUE(Reach([&] { return Shows("#dg_walk"); }));
  EXPECT_FALSE(Shows("W A S D") || Find("Stick/W"));
  EXPECT_TRUE(TutorialPlayerPath::Inst()->Get<LineRenderer>()->IsActiveAndEnabled());

  ASSERT_TRUE(Reach([&] { return Shows("#taunt_get_him"); }));
  ASSERT_TRUE(Reach("Fight", "Attack"));
  // Waiting 1.6 s at a scale of 0.03 is only 0.048 s of game time, so hardly any steps may pass.
  // The highlight has to come by real time all the same.
  const int steps = Clock::Steps();
  ASSERT_TRUE(Idle([&] { return Find("Controls/Highlight") && Find("Controls/Hit") && !Find("Controls/Stick"); }, 1.6));
  EXPECT_LE(Clock::Steps() - steps, 3);
  ASSERT_EQ(Pupil::Enemies().size(), 2u);
  for (Hero* enemy : Pupil::Enemies()) {
    EXPECT_EQ(enemy->Status->Health(), 30);
    EXPECT_EQ(enemy->Character()->TeamID(), 2);
    EXPECT_EQ(enemy->Character()->Config()->regenerationDelay, 999);
    EXPECT_EQ(enemy->Character()->Data()->Get<AI_Controller>()->settings->slefReviveSpeed, 0);
  }
  // The enemies' changed setting must not leak into the configuration of the pupil's own hero.
  EXPECT_NE(Pupil::OwnHero()->Character()->Config()->regenerationDelay, 999);

  ASSERT_TRUE(Reach(IsCarrying));
  EXPECT_GE(LocalRecord()->Score(), 2);
  EXPECT_EQ(Pupil::Enemies().size(), 1u);
  ASSERT_TRUE(Reach([] { return Pupil::Enemies().empty(); }));
  float bonus = 0;
  // Adds up only the gains: going from 2 to 4 counts 2, and a drop from 4 to 3 counts nothing. The
  // listener refers to a local variable and is therefore removed before the test goes on.
  Listener listener = ModeEventsBase::OnPlayerScoreChange->Add(
      [&](PlayerData*, float score, float old) { bonus += std::max(0.f, score - old); });
  EXPECT_TRUE(Idle([] { return Task("Fight", "Stars")->IsStarted(); }));
  ModeEventsBase::OnPlayerScoreChange->Remove(listener);
  EXPECT_EQ(bonus, 2);
  EXPECT_EQ(PlayerData::Spawned->Count(), 1);

  ASSERT_TRUE(Reach("Superpower", "Attack"));
  EXPECT_TRUE(IsSlow());
  EXPECT_FALSE(Find("Controls/Super"));
  // With his own use of the superpower switched off, the energy below 50 further down can only
  // come from the press that closed the talk.
  pupil.usesSuperpower = false;  // the press that ends the talk must do
  ASSERT_TRUE(Reach([] { return Clock::Scale() == 1; }));
  EXPECT_LT(Pupil::OwnHero()->Character()->Energy(), 50);
  ASSERT_TRUE(Reach("Superpower", "Farewell"));
  EXPECT_EQ(bool(Find("Blue Score/Lead")), LocalRecord()->Score() >= 10);
  // Must still be unset here: the tutorial counts as finished at its end, not at the farewell.
  EXPECT_FALSE(TutorialManager::IsTutorialFinished.Value());
  ExpectMenu(kWhole);
  EXPECT_TRUE(TutorialManager::IsTutorialFinished.Value());
}

// ---- Ways out

using TutorialExitTest = TutorialTest;

TEST_F(TutorialExitTest, IsSkippedInSlowMotion) {
  Begin();
  EXPECT_FALSE(Find("Front/Skip"));
  // The button is missing at first and has to turn up within 21 s, even for a pupil who does
  // nothing.
  ASSERT_TRUE(Idle([&] { return bool(Find("Front/Skip")); }, 21));
  ASSERT_TRUE(Reach(IsSlow));
  pupil.LetGo();
  Tap("Front/Skip");
  Run(0.5);
  TapText("Cancel");
  Run(0.5);
  // Cancelling leaves normal speed behind although the question was opened in slow motion, and
  // nothing is marked as finished.
  EXPECT_EQ(Clock::Scale(), 1);
  EXPECT_FALSE(TutorialManager::IsTutorialFinished.Value());

  Tap("Front/Skip");
  Run(0.5);
  TapText("Skip");
  // He leaves during the second step, so 3, 4 and "finished" must be missing from the story.
  ExpectMenu("started 1 2 skipped");
  EXPECT_TRUE(TutorialManager::IsTutorialFinished.Value());
}

TEST_F(TutorialExitTest, EnterAnswersTheGuideThoughSkipWasClickedLast) {
  Begin();
  ASSERT_TRUE(Idle([&] { return bool(Find("Front/Skip")); }, 21));
  ASSERT_TRUE(Find("Body/Next/Hint"));
  Tap("Front/Skip");
  Run(0.5);
  // Closes the question but leaves Skip as the button clicked last. Enter must then move the guide
  // on and not open the question again.
  Back();
  Run(0.5);
  Input::PressKey(Key::Enter);
  Run(0.5);
  EXPECT_FALSE(Shows("#confirm_skip_tutorial"));
  EXPECT_FALSE(Find("Body/Next/Hint"));
}

TEST_F(TutorialExitTest, EveryOtherWayOutEndsSlowMotion) {
  Begin();
  // The order matters: the first two ways leave the tutorial unfinished, which is checked at the
  // start of each round, and only the last, a real skip, sets the flag.
  const std::function<void()> ways[] = {[] { GameServerConnector::Inst()->Disconnect(); },
                                        [] { Scenes::Load("MainMenu"); },
                                        [&] {
                                          // Without its popup the skip has nobody to ask, and it
                                          // still has to lead to the menu.
                                          DestroyNow(UIPopup::Main()->GetObject());
                                          Scenes::Find<TutorialTaskSkipTutorial>()->OnSkipTutorialClicked();
                                        }};
  for (const auto& leave : ways) {
    EXPECT_FALSE(TutorialManager::IsTutorialFinished.Value());
    if (Scenes::ActiveName() != "Tutorial") Load();
    // Sets slow motion by hand, so that each way out is tried with it and not only where the
    // lesson happens to be slow.
    Clock::SetScale(0.03f);
    leave();
    Frame();
    EXPECT_EQ(Clock::Scale(), 1);
    AwaitMenu();
    GameServerConnector::Inst()->Disconnect();
    Run(0.5);
  }
  EXPECT_TRUE(TutorialManager::IsTutorialFinished.Value());
}

// ---- Whatever he does

using TutorialMishapTest = TutorialTest;

TEST_F(TutorialMishapTest, GoesOnForOneWhoFallsAndIsKnockedOutAtEveryTurn) {
  Begin();
  ASSERT_TRUE(Reach("Tasks", "Walk"));
  DropOff(Pupil::OwnHero());
  ASSERT_TRUE(Reach(IsSlow));
  DropOff(Pupil::OwnHero());
  ASSERT_TRUE(Idle([] { return !Pupil::OwnHero(); }));
  ASSERT_TRUE(Reach([&] { return bool(Find("Controls/Stick")); }));
  KnockOut(Pupil::OwnHero());

  ASSERT_TRUE(Reach(IsCarrying));
  // Idle() makes the pupil let go, so the body lies there again before it has been thrown off.
  ASSERT_TRUE(Idle(HasBody));            // he lets go too soon
  Put(Pupil::Enemies()[0], {-8, 1, 0});  // he lands on the bridge
  DropOff(Pupil::OwnHero());
  ASSERT_TRUE(Reach("Superpower", "Attack"));
  KnockOut(Pupil::OwnHero());
  ASSERT_TRUE(Reach([&] { return bool(Find("Controls/Stick")); }));
  LocalRecord()->SetScore(12);
  EXPECT_TRUE(Find("Blue Score/Lead"));
  DropOff(Pupil::OwnHero());
  // The 12 points he was given lie on the ground after his fall, and with them goes the lead. He
  // has to gather them again, hence at least 12 at the farewell.
  ASSERT_TRUE(Reach([] { return BrawlPointObject::ActivePoints->Count() >= 12; }));
  EXPECT_FALSE(Find("Blue Score/Lead"));
  for (Hero* enemy : Pupil::Enemies()) KnockOut(enemy);
  ASSERT_TRUE(Idle([&] { return Shows("#dg_collect"); }));
  ASSERT_TRUE(Reach("Superpower", "Farewell"));
  EXPECT_GE(LocalRecord()->Score(), 12);
  ExpectMenu(kWhole);
}

TEST_F(TutorialMishapTest, LetsTheLastEnemyFightOnHoweverHurtHeIs) {
  Begin();
  ASSERT_TRUE(Reach("Fight", "Attack"));
  ASSERT_TRUE(Reach([&] { return bool(Find("Controls/Stick")); }));
  KnockOut(Pupil::Enemies()[0]);
  // Goes down from 12 to 1, one point a frame, and stops short of 0, so the enemy stays hurt but
  // standing.
  for (int health = 12; health > 0; --health, Frame()) Pupil::Enemies()[1]->Status->SetHealth(float(health));
  int hits = 0;
  ModeEventsBase::OnHealthChanged->Add([&](NetworkCharacter* character, uint16_t, int delta) {
    // Counts only losses of the pupil's own hero; a second hit proves that the enemy keeps
    // attacking.
    hits += delta < 0 && character == Pupil::OwnHero()->Character();
  });
  EXPECT_TRUE(Idle([&] { return hits > 1; }));
}

// Nor does a slip in the scene stop it.
using TutorialSlipTest = TutorialTest;

TEST_F(TutorialSlipTest, UnknownBoxesSilentTalksAndSpareTalksArePassed) {
  Begin();
  ExpectLine("There is no monologue box middle");
  // Spoils the scene before its tasks get there: a box that doesn't exist, a single enemy and a
  // talk without lines. The first is reported in the log, and the lesson must still come to
  // "#dg_walk" by itself.
  Task("Tasks", "Welcome")->Get<TutorialTaskMonologText>()->monologId = "middle";
  Ref<TutorialCombatTask> fight = Task("Tasks", "Fight")->Get<TutorialCombatTask>();
  fight->spawnAiCount = 1;
  fight->enemyMonologs.First()->monologRecords.Clear();
  ASSERT_TRUE(Idle([&] { return Shows("#dg_walk"); }));

  // Whoever takes a box ends the step that had it.
  Task("Fight", "Throw Hint")->Begin();
  ASSERT_TRUE(Idle([&] { return !Task("Walk", "Hint")->IsStarted(); }, 1));
  EXPECT_TRUE(Shows("#dg_throw"));
  EXPECT_TRUE(Reach("Fight", "Attack"));
}

using TutorialKeysTest = TutorialTest;

TEST_F(TutorialKeysTest, NamesKeysHearsThemAndGoesOnWithoutEnemies) {
  // Holds the key for 0.1 s and adds a frame after the release, so that the game sees both the
  // press and its end.
  auto press = [&](Key key) {
    Input::PressKey(key);
    Run(0.1);
    Input::ReleaseKey(key);
    Frame();
  };
  Begin();  // on a laptop with a touch screen
  ASSERT_TRUE(Reach([&] { return Shows("#dg_walk"); }));
  // One key press is enough to turn the hints from touch to keyboard, even though a touch screen
  // is present.
  press(Key('w'));
  EXPECT_TRUE(Idle([&] { return Shows(Words("#dg_keyboard", "W A S D")); }, 5));
  EXPECT_TRUE(Find("Stick/W"));
  ASSERT_TRUE(Reach([] { return Pupil::Enemies().size() == 2; }));
  DropOff(Pupil::Enemies()[0]);  // before he has had his say
  ASSERT_TRUE(Idle([&] { return bool(Find("Controls/Highlight")); }));
  press(Key('j'));
  ASSERT_TRUE(Idle([&] { return bool(Find("Controls/Stick")); }, 1));
  DropOff(Pupil::Enemies()[0]);
  ASSERT_TRUE(Idle([&] { return bool(Find("Controls/Highlight")); }));
  press(Key('k'));

  ASSERT_TRUE(Reach("Superpower", "Attack"));
  // He has no energy left and won't use the superpower, so the lesson must not wait for either.
  Pupil::OwnHero()->Character()->SetEnergy(0);  // wasted
  pupil.usesSuperpower = false;
  ExpectMenu(kWhole);
}

// Now and then he mashes all keys, of which even those work whose buttons are hidden.
TEST_F(TutorialMishapTest, DISABLED_SeasonOfMashers) {
  Begin(false);
  for (int round = 0; round < 8; ++round) {
    const double start = Clock::Real();
    // Scripted play for 2 to 12 s alternates with mashing until the menu loads or 400 real seconds
    // are over. Playing in between is what gets him on; the mashing only disturbs.
    while (!pupil.PlayUntil([&] { return menuLoads > 0; }, Random::Float(2, 12)) && Clock::Real() < start + 400) {
      pupil.LetGo();
      for (int burst = Random::Int(1, 8); burst > 0 && menuLoads == 0; --burst) {
        // Letters that stand twice, d and the space, are drawn twice as often as the others.
        const Key way = Key("wasdd"[Random::Int(0, 5)]), deed = Key("  jkli"[Random::Int(0, 6)]);
        for (Key key : {way, deed}) Input::PressKey(key);
        Run(Random::Float(0.1f, 1.2f));
        for (Key key : {way, deed}) Input::ReleaseKey(key);
      }
    }
    std::printf("%s after %.0f s\n", story.c_str(), Clock::Real() - start);
    // Saves a picture of where he got stuck before the assertion ends the test.
    if (menuLoads == 0) Save("tutorial-stuck");
    ASSERT_GT(menuLoads, 0);
    ExpectMenu(kWhole);
    // The next round starts with an empty record, as ExpectMenu() compares the whole story and
    // wants exactly one load.
    story = "";
    menuLoads = 0;
    Load();
  }
}

TEST_F(TutorialTest, DISABLED_Pictures) {
  const char *language = std::getenv("LANGUAGE_OF_PICTURES"), *keys = std::getenv("WITH_KEYS");
  Begin(!keys, language ? language : "en");
  int count = 0;
  // Waits in real time, then saves a numbered picture: the first one in English is
  // "tutorial-en-00-welcome". The two digits keep the files in the order of the lesson.
  auto shoot = [&](const char* name, double wait, bool inAllShapes = false) {
    for (double end = Clock::Real() + wait; Clock::Real() < end;) Frame();
    std::string file =
        Format("tutorial-{0}-{1}{2}-{3}", language ? language : "en", count / 10, count % 10, name).Str();
    ++count;
    Save(file);
    if (inAllShapes) SaveShapes(file + "-shapes");
  };
  // Lets go of the controls so that the picture shows a resting pupil. A moment that never came is
  // reported with the number of the next picture, and the series goes on.
  auto stop = [&](bool hasCome) {
    EXPECT_TRUE(hasCome) << count;
    pupil.LetGo();
  };
  auto isFramed = [&] { return bool(Find("Controls/Highlight")); };
  shoot("welcome", 3, true);
  stop(Reach("Tasks", "Walk"));
  shoot("walk", 2);
  stop(Reach([] { return Pupil::PlaceOf(Pupil::OwnHero()).x > -6; }));
  shoot("arrive", 0);
  stop(Reach([&] { return Shows("#taunt_get_him"); }));
  shoot("taunt", 0);
  stop(Idle(isFramed));
  shoot("attack", 0.3, true);
  EXPECT_TRUE(Reach([] { return LocalRecord()->Score() > 0; }));
  shoot("knock-out", 1.2);
  stop(Reach(isFramed));
  shoot("lift", 0.3, true);
  stop(Reach(HasBody));
  shoot("body", 3);
  EXPECT_TRUE(Reach(IsCarrying));
  // Only stops walking: letting go altogether, as stop() does, would drop the body before the
  // picture is taken.
  pupil.Steer({});
  shoot("carry", 0.6);
  stop(Reach("Fight", "Stars"));
  shoot("thrown", 2);
  Tap("Body/Next");
  shoot("stars", 0);
  stop(Reach("Tasks", "Walk Back"));
  shoot("back", 2);
  stop(Reach([&] { return Shows("#taunt_uh_oh"); }));
  shoot("gang", 0);
  stop(Reach([&] { return Shows("#taunt_payback"); }));
  shoot("payback", 0.3, true);
  stop(Idle(isFramed));
  shoot("super", 0.3, true);
  stop(Reach([] { return Clock::Scale() == 1; }));
  shoot("lightning", 0);
  stop(Reach("Superpower", "Farewell"));
  shoot("farewell", 2);
  Tap("Front/Skip");
  shoot("skip", 0.2);
}

}  // namespace
}  // namespace game
