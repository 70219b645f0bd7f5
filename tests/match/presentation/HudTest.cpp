/*
 * Sends touches, keys and match events into the interface of a hosted match and reads back the
 * hero's input and what the widgets show. The fixture places two heroes, opens the gameplay
 * interface and gives ann control, so a test starts with the controls up. Code that reaches GameUI
 * runs inside host.In, and Run between such blocks lets a change take effect before it is checked.
 * Many waits are chosen against a duration in the interface, so their lengths are part of the
 * test.
 */
#include "BrawlStage.h"
#include "engine/canvas/CanvasGroup.h"
#include "engine/canvas/Label.h"
#include "engine/canvas/UiRect.h"
#include "engine/input/Input.h"
#include "engine/input/Joystick.h"
#include "foundation/core/SceneTools.h"
#include "match/hero/StatusHandler.h"
#include "match/hero/controls/NetworkInput.h"
#include "match/hero/movement/Movement.h"
#include "match/hero/movement/RagdollState.h"
#include "match/hero/power/Superpower.h"
#include "match/net/InputState.h"
#include "match/presentation/hud/GameUI.h"
#include "match/presentation/hud/GameplayUI.h"
#include "match/presentation/hud/PlayerVisualizerUI.h"
#include "match/presentation/hud/controls/DigitalSuperpowerButton.h"
#include "match/presentation/hud/controls/UIInputController.h"
#include "match/presentation/hud/notices/GameplayTextNotificationsUI.h"
#include "match/presentation/hud/result/FinalResultUI.h"
#include "match/presentation/hud/status/LocalPlayerStatusUI.h"
#include "match/rules/GameplaySettings.h"
#include "match/session/GameServerConnector.h"
#include "menu/economy/result/RewardResultUI.h"
#include "net/NetworkTime.h"
#include "online/records/GameModeSettings.h"
#include "support/match/MoveHero.h"
#include "ui/core/UIButton.h"
#include "ui/core/UIElement.h"
#include "ui/numbers/UINumericalText.h"
#include "ui/windows/UINotification.h"

namespace game {
namespace {

class Glow : public Superpower {
  DESCRIBED(Glow, Superpower)

 public:
  // Set by the test to play a full or an empty power; UIReadyToUse passes it on to the button.
  bool isCharged = false;
  bool UIReadyToUse() override { return isCharged; }
};
REGISTER(Glow);

// Ann plays with the match's interface before her.
struct HudTest : BrawlStage {
  explicit HudTest(int width = 960) : BrawlStage(width, 540) {
    Join("bob", "h_shark");
    Run(0.5);
    ann = &AddHero("ann", 1, {-1, 0, 0}, 90);
    bob = &AddHero("bob", 2, {1, 0, 0}, -90, "h_shark");
    Run(0.5);
    host.In([&] {
      hud = GameUI::Inst()->gameplayUI.Get();
      hud->uiElement->Show();
      hud->ShowGameplayUI();
      ann->Character()->SetControllerEnabled(true);
    });
    Run(0.3);
  }

  // Searches below GameUI and dereferences what it finds, so the name must exist there with a
  // component of type T.
  template <class T>
  static T& Find(const char* name) {
    return *Tools::FindChild<T>(GameUI::Inst().Get(), {name});
  }
  // Corners 0 and 2 lie opposite each other, so half their sum is the centre: (100, 50) and (200,
  // 150) give (150, 100).
  static Vector2 PlaceOf(const char* name) {
    auto corners = Find<UiRect>(name).WorldCorners();
    return Vector2((corners[0] + corners[2]) / 2);
  }
  // Reads the first label of the top notification without asking whether the notification is
  // visible.
  static const Text& Banner() {
    return GameUI::Inst()->gameplayUI->textNotifications->topTextNotification->labels[0]->GetTextValue();
  }

  // A test that destroys ann's hero has to assign this pointer again before using it, as the one
  // about the bars does.
  Hero *ann, *bob;
  GameplayUI* hud;
};

TEST_F(HudTest, TwoThumbsSteerAndNothingStaysHeld) {
  host.In([] {
    Input::Press(1, PlaceOf("Stick"));
    // A push of 80 to the right is enough for full deflection, which is why the check below can
    // ask for exactly 1.
    Input::MoveTo(1, PlaceOf("Stick") + Vector2(80, 0));
    Input::Press(2, PlaceOf("Lift"));
  });
  Run(0.1);
  EXPECT_EQ(ann->Input->Horizontal, 1);
  EXPECT_TRUE(ann->Input->Lift.State);
  host.In([] { Input::Press(3, PlaceOf("Hit")); });
  Run(0.1);
  EXPECT_TRUE(ann->Input->Hit.State);
  EXPECT_FALSE(ann->Input->Lift.State) << "who hits drops what he holds";

  DamageInfo blow = DamageInfo::Create(bob, DamageType::LeftPunch, {}, 20);
  host.In([&] { ann->Status->KnockOut(blow); });
  Run(0.1);
  EXPECT_FALSE(ann->Input->Hit.State);
  host.In([&] {
    EXPECT_TRUE(hud->uiReviveElement->IsVisible());
    // All fingers leave while he is down, so the next press of Hit is a new touch and not one held
    // over from before the knockout.
    for (int finger : {1, 2, 3}) Input::Release(finger);
    ann->Movement->ragdoll->SetState(HeroState::Fall);  // he gets up
  });
  Run(0.1);
  host.In([&] { Input::Press(3, PlaceOf("Hit")); });
  Run(0.1);
  host.In([&] { EXPECT_FALSE(hud->uiReviveElement->IsVisible()); });
  EXPECT_TRUE(ann->Input->Hit.State);
  // Finger 3 is still on Hit here. Death itself has to drop the button and hide the controls,
  // without waiting for the finger to lift.
  host.In([&] { ann->Status->Kill(blow); });
  Run(0.1);
  host.In([&] { EXPECT_FALSE(hud->uiControllerElement->IsVisible()); });
  EXPECT_FALSE(ann->Input->Hit.State);
}

TEST_F(HudTest, AThumbThatRestsOnTheStickSteersWheneverItCan) {
  // Rounding turns a partial push into -1, 0 or 1: 0.7 counts as 1 and 0.3 as 0. The short run
  // first lets the stick's state reach the hero's input.
  auto expectSteering = [&](float push, const char* when) {
    Run(0.1);
    EXPECT_EQ(std::round(ann->Input->Horizontal), push) << when;
  };
  host.In([&] {
    // The touch begins while the controls are hidden, so it must be remembered or found again when
    // they appear, with no second press.
    hud->uiControllerElement->Hide();
    Input::Press(1, PlaceOf("Stick") + Vector2(80, 0));
  });
  expectSteering(0, "before the match");
  host.In([&] { hud->uiControllerElement->Show(); });
  expectSteering(1, "at GO");
  host.In([&] { hud->ResetInputUI(); });
  expectSteering(1, "after a throw");
  host.In([&] {
    Input::MoveTo(1, PlaceOf("Stick") + Vector2(300, 0));  // thumbs go far in a fight
    ann->Status->KnockOut(DamageInfo::Create(bob, DamageType::LeftPunch, {}, 20));
  });
  Run(0.5);
  host.In([&] { ann->Movement->ragdoll->SetState(HeroState::Fall); });
  expectSteering(1, "up again");
  host.In([&] { hud->uiControllerElement->Hide(); });
  Run(0.1);
  host.In([&] {
    // The finger lifts while the controls are hidden. When they return they must look at the
    // fingers that are down now, or the hero would run on by himself.
    Input::Release(1);
    hud->uiControllerElement->Show();
  });
  expectSteering(0, "lifted meanwhile");

  // This touch starts well off the stick and takes hold of it later by sliding onto it, without a
  // new press.
  host.In([] { Input::Press(1, PlaceOf("Stick") + Vector2(0, 400)); });
  Run(0.1);
  host.In([] { Input::MoveTo(1, PlaceOf("Stick") + Vector2(80, 0)); });
  expectSteering(1, "drawn onto it");
  // A second finger pulls the opposite way. The first keeps the stick until it is released, and
  // then the second takes over from where it already rests, which turns 1 into -1.
  host.In([] { Input::Press(2, PlaceOf("Stick") + Vector2(-80, 0)); });
  expectSteering(1, "the first one's");
  host.In([] { Input::Release(1); });
  expectSteering(-1, "the other one's");
}

TEST_F(HudTest, WhoComesBackToTheMatchKnockedOutCanGetUp) {
  host.In([&] {
    *NetworkInput::Controls = hud->uiControllerElement->GetObject();  // as soon as a match begins
    ann->Status->KnockOut(DamageInfo::Create(bob, DamageType::LeftPunch, {}, 20));
    // Play starts after the knockout, as for a player who returns. This call must leave the revive
    // element up, and the press of Jump below must still reach the hero.
    hud->OnGameplayStart();
  });
  Run(2);
  host.In([&] {
    EXPECT_TRUE(hud->uiReviveElement->IsVisible());
    Input::Press(1, PlaceOf("Jump"));
  });
  Run(0.1);
  EXPECT_TRUE(ann->Input->Jump.State);
}

struct TabletHudTest : HudTest {
  // 720 by 540 is a 4:3 screen, narrow enough for the hero to come behind the stick.
  TabletHudTest() : HudTest(720) {}
};

TEST_F(TabletHudTest, HisHeroIsSeenThroughTheStick) {
  auto alphaAt = [&](Vector3 place) {
    // Moves the hero by the distance from his breast to the place, with the height multiplied by 0
    // so that he stays on his level. With the breast at (-1, 1, 0), the place (-8.2, 0, -5.8)
    // gives a move of (-7.2, 0, -5.8).
    host.In([&] { MoveHero(*ann, (place - ann->LiveBreastPosition()) * Vector3(1, 0, 1)); });
    Run(1.5);
    return host.In([] { return std::pair(Find<CanvasGroup>("Stick").alpha, Find<CanvasGroup>("Hit").alpha); });
  };
  // Only the control that covers him fades: the stick drops to 0.33 while Hit keeps its full
  // alpha.
  EXPECT_EQ(alphaAt({-8.2f, 0, -5.8f}), std::pair(0.33f, 1.0f)) << "in the roof's corner";
  EXPECT_EQ(alphaAt(kMiddle), std::pair(1.0f, 1.0f));
}

TEST_F(TabletHudTest, WhoHasLostKeepsWholeCardsInWhatIsLeftOfHisHalf) {
  MatchResultMessage result;
  result.winnerId = 1;
  host.In([&] { MatchResultChannel::ServerSend(result); });
  Run(0.1);
  host.In([&] {
    FinalResultUI& screen = *GameUI::Inst()->finalResultUI;
    // Turns on every card of the losing side, however few players there are, so that the row is as
    // crowded as it can get.
    for (const Ref<PlayerVisualizerUI>& card : screen.redPlayers) card->GetObject()->SetActive(true);
    screen.ShowFinalResult();
  });
  Run(2);
  host.In([] {
    const FinalResultUI& screen = *GameUI::Inst()->finalResultUI;
    auto half = screen.rightSide->WorldCorners();
    // Makes sure the side really is squeezed before the cards are measured. If it were wide, the
    // checks below would pass without proving anything.
    ASSERT_LT(half[2].x - half[0].x, Screen::Size().x * 0.4f);
    for (const Ref<PlayerVisualizerUI>& card : screen.redPlayers) {
      auto corners = As<UiRect>(*card->GetTransform())->WorldCorners();
      EXPECT_GT(corners[0].x, half[0].x);
      EXPECT_LT(corners[2].x, half[2].x);
      EXPECT_GT(corners[2].x - corners[0].x, (half[2].x - half[0].x) / 3) << "too small to read";
    }
  });
}

TEST_F(HudTest, ThumbsDiveAndKeysWaitForTheControls) {
  host.In([] { Input::Press(1, PlaceOf("Dive")); });
  Run(0.1);
  EXPECT_TRUE(ann->Input->Dive.State);
  host.In([] {
    // The keys go down once, during the intros, and are never released. After 1 second the
    // controls are hidden and the keys must do nothing; after 8 in all the controls are up and the
    // same held keys must count.
    ModeManagerBase::Inst()->SetMatchStatus(MatchStatus::Active);  // the intros begin
    Input::PressKey(Key('w'));
    Input::PressKey(Key('k'));
  });
  for (bool areShown : {false, true}) {
    Run(areShown ? 7 : 1);
    host.In([&] {
      EXPECT_EQ(hud->uiControllerElement->GetObject()->IsActiveInHierarchy(), areShown);
      // Looked up again by id, so the check does not depend on the fixture's pointer still naming
      // the player's hero.
      const InputState& input = *PlayerData::FindById("ann")->Character()->Hero()->Input;
      EXPECT_EQ(input.Vertical != 0, areShown);
      EXPECT_EQ(input.Lift.State, areShown);
    });
  }
}

TEST_F(HudTest, WhoGetsUpAfterTheEndDoesNotPlayOn) {
  host.In([&] {
    EXPECT_TRUE(hud->uiControllerElement->IsVisible());
    ModeManagerBase::Inst()->SetMatchStatus(MatchStatus::Finished);
    // Healthy has to come last: getting up is the change that would bring the controls back if the
    // end of the match were not respected.
    for (HealthState state : {HealthState::Unconscious, HealthState::Healthy}) {
      ann->Character()->SetHealthState(state);
      EXPECT_FALSE(hud->uiReviveElement->IsVisible() || hud->uiControllerElement->IsVisible());
    }
  });
}

// It was lost and reached again before this device heard of it.
TEST_F(HudTest, AVictoryThatIsPutOffIsCountedDownAnew) {
  host.In([] { ModeManagerBase::Inst()->SetMatchStatus(MatchStatus::Active); });
  // The second target is set 5 seconds after the first, and 0.3 seconds later 9.7 are left, shown
  // as 10. A countdown that kept the first target would have only 4.7 left.
  for (double pause : {5.0, 0.3}) {
    host.In([] { ModeManagerBase::Inst()->SetTargetScoreCoundown(net::NetworkTime::Time() + 10); });
    Run(pause);
  }
  host.In([] { EXPECT_EQ(Find<Label>("Countdown").text, "10"); });
}

TEST_F(HudTest, BothClocksTellWhenTheMatchEnds) {
  host.In([] {
    ModeManagerBase& mode = *ModeManagerBase::Inst();
    mode.Settings()->displayTimer = DisplayTimerSettings::Always;
    mode.MatchMaxDuration = 12;
    mode.SetMatchStatus(MatchStatus::Active);
  });
  Run(7);
  // The score countdown would end 10 seconds from now, but the match itself has only 5 left. After
  // 1.7 more seconds about 3.3 remain, so both labels must start at 3; a countdown that ignored
  // the match's end would still have 8.3 to go.
  host.In([] { ModeManagerBase::Inst()->SetTargetScoreCoundown(net::NetworkTime::Time() + 10); });
  Run(1.7);
  for (int seconds : {3, 2, 1, 0}) {
    host.In([&] {
      EXPECT_EQ(Find<Label>("Countdown").text, ToText(seconds));
      EXPECT_EQ(Find<Label>("Time").text, "0:0" + ToText(seconds));
    });
    Run(1);
  }
}

TEST_F(HudTest, WhoComesLateReadsHowLittleTimeIsLeft) {
  host.In([] {
    // The match is shorter than the 20 seconds the banner announces, so that mark is never crossed
    // while it runs. The notice must come all the same.
    ModeManagerBase::Inst()->MatchMaxDuration = 19;
    ModeManagerBase::Inst()->SetMatchStatus(MatchStatus::Active);
  });
  Run(2);
  EXPECT_TRUE(host.In([] { return Banner().Contains("20"); }));
}

TEST_F(HudTest, ThePowersButtonBehavesAsThePowerWants) {
  using Kind = SuperpowerUIConfig::SuperButtonType;
  host.In([&] {
    UIInputController& controls = *GameUI::Inst()->inputController;
    DigitalSuperpowerButton& button = *controls.superButton;
    EXPECT_FALSE(button.GetObject()->IsActive()) << "without a power";
    Object* object = NewObject("Glow");
    object->AddComponent<net::NetworkIdentity>();
    Glow& power = *object->AddComponent<Glow>();
    power.IsReady = true;
    controls.Superpower = &power;
    // Makes a new config for each case and fills the power, then lets the controls and the button
    // adapt to it. A ready power must show the ready element, except for the kind None, which has
    // no button.
    auto adapt = [&](Kind kind, bool isLocked) {
      power.Config = Shared<SuperpowerConfig>::Make("glow");
      power.Config->uiConfig.buttonType = kind;
      power.Config->uiConfig.lockToggle = isLocked;
      power.Config->uiConfig.useReadyButton = true;
      power.isCharged = true;
      controls.RefreshUI();
      button.UpdateState(&power);
      EXPECT_TRUE(button.readyUIElement->IsVisible() || kind == Kind::None);
    };
    // Presses, lifts and updates, then tells whether the button is still on. A plain button is off
    // again by then, so true means that it has latched.
    auto tap = [&] {
      button.OnPointerDown(nullptr);
      button.OnPointerUp(nullptr);
      button.UpdateState(&power);
      return button.IsPressed();
    };

    adapt(Kind::Toggle, false);
    EXPECT_FALSE(VirtualInput::IsPressed("super")) << "nobody has touched it";
    adapt(Kind::Button, false);
    EXPECT_FALSE(tap());
    adapt(Kind::Toggle, false);
    EXPECT_TRUE(tap());
    EXPECT_FALSE(tap());
    // A full stroke of the key, down and up, flips the toggle once: the first turns it on, the
    // second off. That also leaves it off for the locked case that follows.
    for (bool isOn : {true, false}) {
      Input::OnKey->Raise(Key('i'), true);
      Input::OnKey->Raise(Key('i'), false);
      EXPECT_EQ(button.IsPressed(), isOn) << "by its key";
    }
    adapt(Kind::Toggle, true);
    EXPECT_TRUE(tap());
    EXPECT_TRUE(tap()) << "locked";
    // Lack of charge wins over the lock, which had just kept the button on through a second tap.
    power.isCharged = false;
    button.UpdateState(&power);
    EXPECT_FALSE(button.IsPressed()) << "an empty power lets go";
    adapt(Kind::None, false);
    EXPECT_FALSE(button.GetObject()->IsActive());
  });
}

TEST_F(HudTest, BarsShowTheLocalHeroAndHisHitsJumpOffThem) {
  host.In([&] {
    ann->Character()->SetHealth(80);
    EXPECT_EQ(hud->playerStatusUI->hitpointsText->Value(), 80);
    ann->Character()->SetHealth(0);
    EXPECT_EQ(hud->playerStatusUI->hitpointsText->Value(), 1) << "never 0";
    net::NetworkServer::Destroy(ann->GetObject());
  });
  Run(0.1);
  host.In([&] { EXPECT_EQ(hud->playerStatusUI->healthyCanvasGroup->alpha, 0); });
  // The bars were bound to the destroyed hero. They have to find this one by themselves and follow
  // his health from now on.
  ann = &AddHero("ann", 1, {-1, 0, 0}, 90);
  Run(0.5);
  host.In([&] {
    EXPECT_EQ(hud->playerStatusUI->healthyCanvasGroup->alpha, 1);
    ann->Character()->SetHealth(200);
    EXPECT_EQ(hud->playerStatusUI->hitpointsText->Value(), 200) << "the next hero's";
  });
  // Collects the active damage numbers on a hero. They are sorted because the order of the labels
  // need not be the order of the hits; as text that works here since the numbers have equal
  // length.
  auto numbers = [&](Hero* hero) {
    return host.In([&] {
      std::vector<std::string> shown;
      for (const Ref<Label>& label : hero->GetAllInChildren<Label>(ActiveOnly))
        if (label->Name() == "Pop") shown.push_back(label->text.Str());
      std::ranges::sort(shown);
      return shown;
    });
  };
  PlayerData *own = Record(host, "ann"), *other = Record(host, "bob");
  // Raises the event without touching health. Four hits take 0.16 seconds, so when the first
  // number is gone it was pushed out by the fourth and did not merely run out: three are shown at
  // a time.
  auto hit = [&](PlayerData* from, PlayerData* to, int damage, DamageType type = DamageType::LeftPunch) {
    host.In([&] { ModeEventsBase::RaiseOnPlayerTookDamage({from, to, type, DamageFlags::None, uint16_t(damage)}); });
    Run(0.04);
  };
  host.In([&] { own->AttackValue = other->AttackValue = 100; });
  for (int damage : {11, 12, 13, 14}) hit(own, other, damage);
  EXPECT_EQ(numbers(bob), (std::vector<std::string>{"12", "13", "14"})) << "the oldest makes room";
  hit(other, own, 15);
  EXPECT_EQ(numbers(ann), std::vector<std::string>{"-15"});
  Run(1);
  EXPECT_TRUE(numbers(bob).empty());
  hit(other, other, 16);
  EXPECT_TRUE(numbers(bob).empty()) << "nothing of the local player's";
}

TEST_F(HudTest, TellsPointsAndDefeats) {
  PlayerData *own = Record(host, "ann"), *other = Record(host, "bob");
  host.In([&] {
    hud->textNotifications->topTextNotification->Hide();  // it waits for players
    // 1.6 points make two stars; cutting off the fraction would make one.
    own->SetScore(1.6f);
  });
  Run(0.1);
  host.In([] { EXPECT_EQ(Banner(), "+<sprite name=star><sprite name=star>"); });
  // The second gain joins the one still on the banner, so three stars appear instead of a single
  // new one.
  host.In([&] { own->SetScore(2.6f); });
  Run(0.1);
  host.In([] { EXPECT_EQ(Banner(), "+<sprite name=star><sprite name=star><sprite name=star>") << "together"; });

  // Writes each visible notice as its labels, each followed by a space, and a closing bar. "bob
  // ann |" is one notice with the aggressor first; without an aggressor the victim stands alone.
  auto feed = [&] {
    return host.In([] {
      std::string lines;
      auto notes = Find<Transform>("Feed").GetAllInChildren<UINotification>(ActiveOnly);
      for (const Ref<UINotification>& note : notes) {
        for (const Ref<LocalizedText>& label : note->labels) lines += label->GetTextValue().Str() + " ";
        lines += "|";
      }
      return lines;
    });
  };
  auto defeat = [&](PlayerData* aggressor, PlayerData* victim) {
    host.In([&] { ModeEventsBase::OnPlayerKnockedOut->Raise({aggressor, victim, DamageType::LeftPunch}); });
  };
  defeat(own, other);
  EXPECT_EQ(feed(), "") << "the banner tells him";
  defeat(other, own);
  EXPECT_EQ(feed(), "bob ann |");
  // No time is run between these, yet the notice about ann is gone afterwards: three new ones fill
  // the feed and push out the oldest.
  for (int i = 0; i < 3; ++i) defeat(nullptr, other);
  EXPECT_EQ(feed(), "bob |bob |bob |");
}

TEST_F(HudTest, ResultKnowsTheLocalPlayersReward) {
  PlayerData *own = Record(host, "ann"), *other = Record(host, "bob");
  MatchResultMessage result;
  result.winnerId = 1;
  result.rewards = {PlayerReward{"ann", 10, 1}, PlayerReward{"bob", 5}};
  // The bonus is added to ann's own reward field by field: 10 + 3 = 13, 1 + 0 = 1 and 0 + 2 = 2.
  result.mvpBonus = {"ann", 3, 0, 2};
  auto end = [&] {
    host.In([&] { MatchResultChannel::ServerSend(result); });
    Run(0.1);
  };
  host.In([&] {
    // The winner has the lower score on purpose. The victory text must follow winnerId and not
    // compare 4 with 7.
    own->SetScore(4);
    other->SetScore(7);
  });
  end();
  host.In([&] {
    EXPECT_EQ(*FinalResultUI::lastReward, (std::optional(PlayerReward{"ann", 13, 1, 2})));
    const FinalResultUI& screen = *GameUI::Inst()->finalResultUI;
    EXPECT_EQ(screen.blueResultText->GetTextValue(), "Victory!");
    EXPECT_EQ(screen.redResultText->GetTextValue(), "");
    EXPECT_EQ(screen.redScore->GetTextValue(), "7");
    EXPECT_EQ(screen.blueBestPlayer->ItemId(), own->HeroId());
  });
  // The same rewards are sent again, but a result of this type must leave lastReward empty and so
  // clear the 13 from before.
  result.gameplayType = GameplayType::Solo;
  end();
  host.In([] { EXPECT_FALSE(FinalResultUI::lastReward->has_value()) << "not an earlier one"; });
}

// Chickens that walk home by themselves belong to all alike.
TEST_F(HudTest, SharesInAResultAddUpToTheTotal) {
  MatchResultMessage result;
  result.winnerId = 1;
  result.rewards = {PlayerReward{"ann", 10}, PlayerReward{"bob", 5}};
  host.In([&] {
    PlayerData *own = Record(host, "ann"), *mate = Record(host, "bob");
    // Puts both players on one side, so that their shares stand under the same total.
    mate->SetTeamID(own->TeamID());
    // 1.5 + 1.5 makes 3. Rounding each share by itself would show 2 + 2 or 1 + 1 stars, so one
    // player has to get two and the other one.
    for (PlayerData* record : {own, mate}) record->SetScore(1.5f);
    MatchResultChannel::ServerSend(result);
  });
  Run(0.1);
  host.In([] {
    const FinalResultUI& screen = *GameUI::Inst()->finalResultUI;
    EXPECT_EQ(screen.blueScore->GetTextValue(), "3");
    Text shares;
    for (int i : {0, 1}) shares += screen.bluePlayers[i]->scoreText->GetTextValue();
    EXPECT_EQ(shares, "<sprite name=star><sprite name=star><sprite name=star>");
  });
}

TEST_F(HudTest, TheMenuFollowsTheResult) {
  host.In([&] {
    // The connector must outlive the change of scene to the menu that the last button brings
    // about.
    KeepAcrossScenes(NewObject("Connector")->AddComponent<GameServerConnector>()->GetObject());
    MatchResultChannel::ServerSend({});
    GameUI::Inst()->finalResultUI->ShowFinalResult();
  });
  Run(1);
  host.In([] {
    const FinalResultUI& screen = *GameUI::Inst()->finalResultUI;
    EXPECT_TRUE(screen.drawSign->GetObject()->IsActiveInHierarchy());
    EXPECT_FALSE(screen.victorySign->GetObject()->IsActiveInHierarchy()) << "nobody has won";
    screen.continueButton->Press();
  });
  Run(1);
  host.In([] { Scenes::FindAll<RewardResultUI>().First()->exitButton->Press(); });
  Run(4);  // longer than an ended match keeps its connection
  host.In([] {
    EXPECT_EQ(Scenes::ActiveName(), "MainMenu");
    EXPECT_FALSE(net::NetworkServer::IsActive() || ModeManagerBase::HasInstance());
  });
}

}  // namespace
}  // namespace game
