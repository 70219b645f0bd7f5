#include "ui/windows/IncomingQuestions.h"

#include "engine/canvas/CanvasGroup.h"
#include "engine/world/Clock.h"
#include "engine/world/Resources.h"
#include "support/TestWorld.h"
#include "ui/localization/LocalizedText.h"
#include "ui/windows/UIPopup.h"
#include "ui/windows/UISceneLoader.h"

namespace game {
namespace {

struct IncomingQuestionsTest : TestWorld {
  Object* popups = Clone(Resources::Load<Object>("Prefabs/Interface/PopUps"));
  Ref<UIPopup> popup = UIPopup::Main();
  std::string told;

  Callback<> Tell(const std::string& what) {
    return [this, what] { told += what + " "; };
  }
  void Ask(const char* senderId, const char* text, LocalizedKey no = "No") {
    IncomingQuestions::Inst()->Ask(
        {.senderId = senderId, .text = text, .yes = "Yes", .no = no, .onYes = Tell("yes"), .onNo = Tell("no")});
  }
  Text Shown() {
    for (const auto& text : popup->GetAllInChildren<LocalizedText>(ActiveOnly))
      if (text->Name() == "Text") return text->GetTextValue();
    return {};
  }
  bool TakesTaps() { return popup->uiElement->Get<CanvasGroup>()->interactable; }
  void Answer(int index) {
    popup->GetAllInChildren<UIPopupButton>(ActiveOnly)[index]->Press();
    Run(0.2);
  }
};

TEST_F(IncomingQuestionsTest, TheyWaitForTheirTurnAndTakeNoHastyTap) {
  popup->Clear().AddTextValue("leave?").AddButton("Yes", Tell("left")).Open();
  Ask("kim", "a team");
  Ask("lou", "friends");
  Run(1);
  EXPECT_EQ(Shown(), "leave?");
  Answer(0);
  EXPECT_EQ(told, "left ");
  EXPECT_FALSE(popup->IsOpen()) << "a second tap on the same place must not answer the next one";
  for (int i = 0; i < 10 && Shown().IsEmpty(); ++i) Run(0.05);
  EXPECT_EQ(Shown(), "a team");
  EXPECT_FALSE(TakesTaps());
  Run(0.35);
  EXPECT_TRUE(TakesTaps());
  Answer(1);
  Run(0.5);
  EXPECT_EQ(Shown(), "friends");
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
  EXPECT_EQ(Shown(), "No connection");
  popup->Clear();
  Run(60);
  EXPECT_EQ(Shown(), "a reward");
  EXPECT_EQ(popup->GetAllInChildren<UIPopupButton>(ActiveOnly).Count(), 1);
  Answer(0);
  EXPECT_EQ(told, "yes ");
}

TEST_F(IncomingQuestionsTest, NoAnswerIsANoAlsoForThoseWhoWait) {
  Ask("kim", "a team");
  Ask("lou", "a room");
  Run(29);
  EXPECT_EQ(told, "");
  Run(1.5);
  EXPECT_EQ(told, "no no ");
  EXPECT_FALSE(popup->IsOpen());
  Ask("max", "a room");
  Run(0.5);
  UISceneLoader::OnSceneLoading->Raise("Rooftop");
  EXPECT_EQ(told, "no no no ") << "he has left for a match";
}

TEST_F(IncomingQuestionsTest, WhoWasRefusedIsIgnoredForAMinute) {
  for (int i = 0; i < 41; ++i) Ask("kim", "a team");
  Run(0.5);
  Answer(0);
  Ask("kim", "a room");
  Run(1);
  EXPECT_EQ(told, "no ");
  EXPECT_FALSE(popup->IsOpen());
  Clock::SetUtc(Clock::UtcMs() + 61'000);
  Ask("kim", "a room");
  Run(0.5);
  EXPECT_EQ(Shown(), "a room");
}

}  // namespace
}  // namespace game
