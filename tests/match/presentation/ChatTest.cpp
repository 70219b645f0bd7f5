/*
 * Drives the match chat on the host's screen, where ann taps the HUD, and reads back the speech
 * bubbles over her and bob. A message goes from a tap or a direct call through the character's RPC
 * to the bubbles and to a listening client. Time passes in Run and Tap, so the waits between steps
 * decide whether the button is ready and a bubble still stands.
 */
#include "HighlightStage.h"
#include "engine/canvas/CanvasGroup.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Label.h"
#include "engine/graphics/Screen.h"
#include "match/presentation/hud/chat/GameplayChatButtonUI.h"
#include "match/presentation/hud/chat/GameplayChatController.h"
#include "match/presentation/hud/chat/PlayerSayBubbleUI.h"
#include "match/presentation/hud/notices/GameplayTextNotificationsUI.h"
#include "match/presentation/hud/score/GameplayTimerUI.h"
#include "models/SharedCatalog.h"
#include "support/match/MoveHero.h"
#include "ui/localization/LocalizedText.h"
#include "ui/windows/UINotification.h"
#include "ui/windows/UIVideoPlayer.h"

namespace game {
namespace {

struct ChatTest : HighlightStage {
  // Ids as the RPC carries them. Texts and emotes share one range of numbers: text_2 is heard as
  // 2, video_1 as 101.
  static constexpr uint16_t kHi = 1, kHelp = 2, kClown = 101;

  bool IsOpen() {
    return host.In([] { return InHud<UIElement>("Chat/Panel")->IsVisible(); });
  }
  // Calls the RPC on the host itself, past the button's wait and the command's check.
  void Say(uint16_t id) {
    host.In([&] { bob->Character()->RpcChatSay(id); });
    Run(0.04);
  }
  static float SizeOver(Hero* hero) { return Part(hero, "status/Say/Bubble")->LocalScale().x; }
  static Text TextOver(Hero* hero) { return hero->GetInChildren<PlayerSayBubbleUI>()->sayText->GetTextValue(); }
  static bool Shows(Hero* hero, const std::string& part) {
    return Part(hero, "status/Say/Bubble/" + part)->GetObject()->IsActive();
  }
};

TEST_F(ChatTest, TwoTapsSayItEverywhereAndThenItRests) {
  std::vector<uint16_t> heard;
  // The listener sits on the client's copy of ann, so an id counts once it has crossed the
  // network.
  client->In([&] { PlayerData::FindById("ann")->Character()->OnChatSaid = [&](uint16_t id) { heard.push_back(id); }; });
  Tap("Chat/Button");
  EXPECT_TRUE(IsOpen());
  Run(0.3);
  Tap("Status");
  EXPECT_FALSE(IsOpen()) << "a tap anywhere closes it";

  Tap("Chat/Button");
  Run(0.3);
  Save("chat-panel");
  Tap("Chat/Panel/Texts/text_2");
  // Bob speaks in between. Neither ann's bubble nor the list of what she said may take up his 101.
  Say(kClown);
  Run(0.3);
  Save("chat-said");
  EXPECT_EQ(TextOver(ann), "Help!");
  EXPECT_EQ(SizeOver(ann), 1);
  Tap("Chat/Button");
  EXPECT_FALSE(IsOpen());
  // About half a second has passed since she spoke (0.06 + 0.04 + 0.3 + 0.12), and the icon stands
  // near 0.4. One more second and the button opens the panel again.
  host.In([] {
    EXPECT_NEAR(InHud<Image>("Chat/Button/Icon")->fillAmount, 0.4f, 0.1f);
    (*NetworkPlayer::Local)->CmdChatSay(kHi);  // past the button: the host drops it
  });
  Run(1);
  Tap("Chat/Button");
  Run(0.3);
  Tap("Chat/Panel/Emotes/video_1");
  Run(0.1);
  EXPECT_EQ(heard, std::vector<uint16_t>({kHelp, kClown}));
}

TEST_F(ChatTest, StaysOpenWhateverTheOtherThumbDoes) {
  Steer({1, 0});
  Run(0.1);
  Tap("Chat/Button");
  Run(0.3);
  LetGo();
  Run(0.1);
  // A fresh press of finger 1 on the stick must not count as the tap that closes the panel.
  Steer({0, 1});
  Run(0.1);
  EXPECT_TRUE(IsOpen());
  Tap("Status");
  EXPECT_FALSE(IsOpen()) << "beside a thumb that rests";
}

TEST_F(ChatTest, NeitherTheTimerNorHisHeroIsBehindIt) {
  auto alphaAt = [&](Vector3 place) {
    // The factor (1, 0, 1) drops the height from the offset, so she is shifted over the floor and
    // not lifted.
    host.In([&] { MoveHero(*ann, (place - ann->LiveBreastPosition()) * Vector3(1, 0, 1)); });
    Run(1.5);
    Save(place.x < 0 ? "chat-at-edge" : "chat-beside-hero");
    return host.In([] { return InHud<CanvasGroup>("Chat/Panel")->alpha; });
  };
  host.In([] { GameUI::Inst()->gameplayUI->timerUI->SetTimerDisplay(true); });
  Tap("Chat/Button");
  EXPECT_EQ(alphaAt(kMiddle), 1);
  EXPECT_EQ(alphaAt({-8.2f, 0, -1}), 0.5f);
  host.In([] {
    const auto panel = InHud<UiRect>("Chat/Panel")->WorldCorners(), timer = InHud<UiRect>("Timer")->WorldCorners();
    EXPECT_LT(panel[2].y, timer[0].y);
  });
}

TEST_F(ChatTest, WordsOverTheFightStandBesideIt) {
  auto wordsAt = [&](const char* picture) {
    host.In([] {
      GameUI::Inst()
          ->gameplayUI->textNotifications->topTextNotification->SetLabelText("Pancake scored a goal", 0)
          .Show(9);
    });
    Run(0.4);
    Save(picture);
    return host.In([] {
      const Ref<Label> words =
          GameUI::Inst()->gameplayUI->textNotifications->topTextNotification->GetInChildren<Label>();
      const Rect area = words->GetRect()->WorldArea();
      // The label's box can be wider than its words, so the layout's width is scaled to the
      // screen: 300 units in a box of 600 that covers 400 pixels give 200. The words are taken to
      // be centred.
      const float width = words->Layout().Size().x * area.width / words->GetRect()->Size().x;
      return Rect(area.Center().x - width / 2, area.y, width, area.height);
    });
  };
  const Rect before = wordsAt("words");
  Tap("Chat/Button");
  const Rect beside = wordsAt("words-beside-chat");
  EXPECT_FALSE(beside.Overlaps(host.In([] { return InHud<UiRect>("Chat/Panel")->WorldArea(); })));
  EXPECT_LT(beside.Max().x, float(Screen::Width()));
  Tap("Status");
  EXPECT_EQ(wordsAt("words").x, before.x);
}

TEST_F(ChatTest, ABubbleStaysForItsLastMessage) {
  host.In([] { GameplayChatController::Inst()->preset->videos[0].itemId = "e_unfilmed"; });  // its picture shows
  Say(kHi);
  Run(1);
  // Had the first message's time gone on counting, the bubble would be gone at the second look
  // below, 3.08 seconds after it. Counted from this one, 2.04 have passed.
  Say(kClown);
  EXPECT_EQ(SizeOver(bob), 1);
  Run(2);
  EXPECT_EQ(SizeOver(bob), 1);
  EXPECT_TRUE(Shows(bob, "Picture") && !Shows(bob, "Text"));
  Run(0.16);
  Say(kHelp);  // while it shrinks
  Run(1);
  EXPECT_EQ(SizeOver(bob), 1);
  EXPECT_EQ(TextOver(bob), "Help!");
  Say(60000);
  EXPECT_FALSE(Shows(bob, "Picture") || Shows(bob, "Text") || Shows(bob, "Film"));
  Run(2.4);
  EXPECT_EQ(SizeOver(bob), 0);
}

TEST_F(ChatTest, AFilmPlaysOnce) {
  for (int time = 0; time < 2; ++time) {
    Say(kClown);
    // A bubble with a film keeps its own time: it is gone 2.04 seconds after the message, when one
    // with a picture still stood. The second round shows that the film can start anew.
    Run(1.5);
    EXPECT_TRUE(bob->GetInChildren<VideoPlayer>()->IsPlaying() && !Shows(bob, "Picture"));
    Run(0.5);
    EXPECT_EQ(SizeOver(bob), 0);
  }
}

TEST_F(ChatTest, EveryEmoteOfTheCatalogueCanBeSaid) {
  host.In([] {
    ChatPreset& preset = *GameplayChatController::Inst()->preset;
    ChatVideoMessage emote;
    std::set<uint16_t> ids;
    // The texts' ids go in first, so insert fails for an emote that shares its id with a text or
    // with another emote.
    for (const ChatTextMessage& text : preset.texts) ids.insert(text.mId);
    for (const Text& itemId : GD::IDs::EMOTE_IDS) {
      ASSERT_TRUE(preset.GetVideo(itemId, emote) && emote.preview) << itemId.Str();
      EXPECT_TRUE(ids.insert(emote.mId).second) << itemId.Str();
    }
    EXPECT_FALSE(preset.GetVideo(Text("E_clown_face"), emote));
  });
}

}  // namespace
}  // namespace game
