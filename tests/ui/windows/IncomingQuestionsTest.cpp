/*
 * Tests how questions from others wait in turn, are shown in a popup one at a time, and are
 * answered, dropped or ignored. Ask hands one to IncomingQuestions, Run gives it time to reach the
 * popup, and a click or a long wait settles it. The answers gather in told in the order of their
 * callbacks, so it also shows which callback was not called. A question on show runs out after
 * about 30 seconds, and a refusal keeps later ones away for a while.
 */
#include "ui/windows/IncomingQuestions.h"

#include "engine/canvas/CanvasGroup.h"
#include "engine/world/Clock.h"
#include "engine/world/World.h"
#include "ui/windows/Attention.h"
#include "ui/windows/PopupTest.h"
#include "ui/windows/UISceneLoader.h"

namespace game {
namespace {

struct IncomingQuestionsTest : PopupTest {
  // In the popup No is button 0 and Yes is button 1; with an empty no, as for the reward, Yes is
  // button 0.
  void Ask(const char* senderId, const char* text, LocalizedKey no = "No") {
    IncomingQuestions::Inst()->Ask(
        {.senderId = senderId, .text = text, .yes = "Yes", .no = no, .onYes = Tell("yes"), .onNo = Tell("no")});
  }
  Text Question() const { return Texts().IsEmpty() ? Text() : Texts().First(); }
  bool TakesTaps() { return popup->uiElement->Get<CanvasGroup>()->interactable; }
};

TEST_F(IncomingQuestionsTest, TheyWaitForTheirTurnAndTakeNoHastyTap) {
  popup->Clear().AddTextValue("leave?").AddButton("Yes", Tell("left")).Open();
  Ask("kim", "a team");
  Ask("lou", "friends");
  Run(1);
  EXPECT_EQ(Question(), "leave?");
  Click(0);
  EXPECT_EQ(told, "left ");
  EXPECT_FALSE(popup->IsOpen()) << "a second tap on the same place must not answer the next one";
  // Looks every 0.05 seconds, for half a second at most, so that the checks below meet the
  // question while it is still too new to take taps.
  for (int i = 0; i < 10 && Question().IsEmpty(); ++i) Run(0.05);
  EXPECT_EQ(Question(), "a team");
  EXPECT_FALSE(TakesTaps());
  Run(0.35);
  EXPECT_TRUE(TakesTaps());
  Click(1);
  Run(0.5);
  EXPECT_EQ(Question(), "friends");
  popup->closeButtons[0]->Press();
  Run(1);
  EXPECT_EQ(told, "left yes no ");
  EXPECT_FALSE(popup->IsOpen());
}

TEST_F(IncomingQuestionsTest, WhatIsSweptAwayComesAgainAndARewardStays) {
  Ask("", "a reward", {});
  Run(0.5);
  popup->Clear().AddTextValue("No connection").AddButton("Ok").Open();
  Run(1);
  EXPECT_EQ(Question(), "No connection");
  popup->Clear();
  // Twice the time after which another question counts as refused: one that offers no refusal has
  // to stay.
  Run(60);
  EXPECT_EQ(Question(), "a reward");
  EXPECT_EQ(Shown<UIPopupButton>().Count(), 1);
  Click(0);
  EXPECT_EQ(told, "yes ");
}

TEST_F(IncomingQuestionsTest, NoAnswerIsANoOfWhoeverHasSeenIt) {
  Ask("kim", "a team");
  Ask("lou", "a room");
  Run(29);
  EXPECT_EQ(told, "");
  Run(2);
  EXPECT_EQ(told, "no ");
  EXPECT_EQ(Question(), "a room") << "it has still to be seen";
  // The second question's time starts when it is shown, not when it is asked.
  Run(30.5);
  EXPECT_EQ(told, "no no ");
  EXPECT_FALSE(popup->IsOpen());
  Ask("kim", "a room");  // who was away has refused nobody
  Ask("lou", "a team");
  Run(0.8);
  UISceneLoader::OnSceneLoading->Raise("Rooftop");
  EXPECT_EQ(told, "no no no ") << "he has left for a match, and never heard of the other one";
}

TEST_F(IncomingQuestionsTest, WhoeverWasNeverAskedHasRefusedNobody) {
  bool isReading = true;
  // Questions wait as long as this returns true. The lambda reads the local variable, so the test
  // ends the wait by setting it.
  Attention::Enter(popup.Get(), Attention::Consent, [&] { return isReading; });
  Ask("kim", "a team");
  Run(120);
  isReading = false;
  Run(0.5);
  EXPECT_EQ(Question(), "a team");
  World::ReasonsToGoOn->push_back([] { return true; });
  world.SetPaused(true);  // his window is minimised
  // This time must not count towards the 30 seconds, or the question would have been refused
  // meanwhile.
  Run(120);
  world.SetPaused(false);
  EXPECT_EQ(Question(), "a team");
  Click(1);
  EXPECT_EQ(told, "yes ");

  isReading = true;
  Ask("kim", "a room");
  // After a wait of 120 seconds the question above was still asked; after 310 this one has lapsed,
  // without either callback.
  Run(310);
  isReading = false;
  Run(1);
  EXPECT_FALSE(popup->IsOpen()) << "she has long gone on";
  EXPECT_EQ(told, "yes ");
}

TEST_F(IncomingQuestionsTest, WhoWasRefusedIsIgnoredForAMinute) {
  // Repeated questions from one sender don't pile up: a single click settles all 41, and told gets
  // one no.
  for (int i = 0; i < 41; ++i) Ask("kim", "a team");
  Run(0.5);
  Click(0);
  Ask("kim", "a room");
  Run(1);
  EXPECT_EQ(told, "no ");
  EXPECT_FALSE(popup->IsOpen());
  Clock::SetUtc(Clock::UtcMs() + 61'000);
  Ask("kim", "a room");
  Run(0.5);
  EXPECT_EQ(Question(), "a room");
}

TEST_F(IncomingQuestionsTest, OneWithManyAccountsLetsThePlayerGo) {
  auto ask = [&](const Text& senderId, bool isKept = true) {
    IncomingQuestions::Inst()->Ask({.senderId = senderId,
                                    .text = "friends with " + senderId,
                                    .onYes = Tell("yes"),
                                    .onNo = Tell("no"),
                                    .isKept = isKept});
  };
  auto answer = [&](int button) {  // to all that is asked
    int answers = 0;
    for (; popup->IsOpen(); ++answers) {
      Click(button);
      Run(0.8);
    }
    return answers;
  };
  for (const char* schoolmate : {"kim", "lou", "max", "sam", "joe"}) ask(schoolmate);
  Run(0.8);
  EXPECT_EQ(answer(1), 5);

  for (int i = 0; i < 100; ++i) ask(ToText(i));
  ask("kim", false);
  Run(0.8);
  EXPECT_EQ(answer(0), 4) << "three of them, and his friend";
  // After those refusals no further stranger is heard, while lou, with isKept false, still is.
  // Once 601 seconds have passed, strangers are heard again.
  for (int i = 0; i < 100; ++i) ask(ToText(100 + i));
  Run(1);
  EXPECT_FALSE(popup->IsOpen());
  ask("lou", false);
  Run(0.8);
  EXPECT_EQ(Question(), "friends with lou");
  Click(1);
  Clock::SetUtc(Clock::UtcMs() + 601'000);
  ask("ron");
  Run(0.8);
  EXPECT_EQ(Question(), "friends with ron");
}

TEST_F(IncomingQuestionsTest, WhoWasRefusedAsAStrangerIsHeardAsAFriend) {
  auto ask = [&](bool isKept) {
    IncomingQuestions::Inst()->Ask({.senderId = "kim", .text = "a question", .onNo = Tell("no"), .isKept = isKept});
    Run(0.8);
  };
  ask(true);
  Click(0);
  ask(true);
  EXPECT_FALSE(popup->IsOpen()) << "he finds her request in the list";
  ask(false);
  EXPECT_TRUE(popup->IsOpen());
}

TEST_F(IncomingQuestionsTest, WhatTimeHasOvertakenIsNeitherAskedNorAnswered) {
  bool isMoot = true;
  auto ask = [&](const char* senderId) {
    IncomingQuestions::Inst()->Ask(
        {.senderId = senderId, .text = "a team", .onYes = Tell("yes"), .onNo = Tell("no"), .isMoot = [&] {
           return isMoot;
         }});
    Run(0.5);
  };
  ask("kim");
  EXPECT_FALSE(popup->IsOpen());
  for (int button : {0, 1}) {
    isMoot = false;
    ask("kim");  // whose former question nobody has refused
    EXPECT_EQ(Question(), "a team");
    isMoot = true;
    // Neither button may reach its callback once the question is moot. Nor does a click on No
    // count as a refusal then, or kim's next question would be ignored.
    Click(button);
    Run(0.5);
  }
  isMoot = false;
  ask("kim");
  isMoot = true;
  // Running out of time doesn't call onNo for a moot question either.
  Run(31);
  EXPECT_FALSE(popup->IsOpen());
  EXPECT_EQ(told, "");
}

TEST_F(IncomingQuestionsTest, NoneCoversAReward) {
  bool isRewarded = true;
  Attention::Enter(popup.Get(), Attention::Prize, [&] { return isRewarded; });
  Ask("kim", "a team");
  // Ten times as long as a question needs to appear when nothing holds it back.
  Run(5);
  EXPECT_FALSE(popup->IsOpen());
  isRewarded = false;
  Run(0.5);
  EXPECT_EQ(Question(), "a team");
}

}  // namespace
}  // namespace game
