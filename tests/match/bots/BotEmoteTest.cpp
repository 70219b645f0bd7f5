/*
 * Checks when a bot sends emotes, counted by what arrives at a client. Kill and knock-out events
 * are raised many times by hand, and the share that leads to an emote is compared with the
 * expected chance. Afterwards the timed emotes and the switch that silences them are tried.
 */
#include "BotRoof.h"
#include "match/bots/AI_Emotes.h"
#include "match/presentation/hud/chat/ChatPreset.h"

namespace game {
namespace {

struct BotEmoteTest : BotRoof {};

TEST_F(BotEmoteTest, ComeAfterItsOwnSuccessesAndByTheClock) {
  Peer& viewer = Join("ann");
  AI_Controller &bot = AddBot("bot", {0, 0.1f, -4}, 1), &other = AddBot("other", {3, 0.1f, -4}, 2);
  Run(0.5);
  std::vector<uint16_t> heard;
  viewer.In([&] { PlayerData::FindById("bot")->Character()->OnChatSaid = [&](uint16_t id) { heard.push_back(id); }; });
  // Raises the event many times in one go, then leaves 0.2 seconds for the messages to reach the
  // viewer.
  auto emotesIn = [&](int times, auto& event, AI_Controller& aggressor, AI_Controller& victim) {
    heard.clear();
    host.In([&] {
      for (int i = 0; i < times; ++i) event->Raise({aggressor.player, victim.player, DamageType::LeftPunch});
    });
    Run(0.2);
    return int(heard.size());
  };
  // 140 of 400 is a chance of 35 in 100; the 68 below are 17 in 100. The margins allow for luck.
  EXPECT_NEAR(emotesIn(400, ModeEventsBase::OnPlayerKilled, bot, other), 140, 30);
  EXPECT_NEAR(emotesIn(400, ModeEventsBase::OnPlayerKnockedOut, bot, other), 68, 25);
  host.In([&] {
    ChatVideoMessage emote;
    for (uint16_t id : heard) EXPECT_TRUE(bot.chatPreset->GetVideo(id, emote));
  });
  EXPECT_EQ(emotesIn(40, ModeEventsBase::OnPlayerKilled, other, bot), 0);

  host.In([&] {
    // With both ends of the range at one second the delay is fixed: one emote now and one after
    // each second make three within 2.5 seconds. The call before left heard empty.
    bot.settings->emoteDelay = {1, 1};
    bot.Emotes->SayRandomEmote();
  });
  Run(2.5);
  EXPECT_EQ(heard.size(), 3u);
  bot.Emotes->enabled = false;
  EXPECT_EQ(emotesIn(40, ModeEventsBase::OnPlayerKilled, bot, other), 0);
}

}  // namespace
}  // namespace game
