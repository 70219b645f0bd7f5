/*
 * Sends a random emote when a delay from the settings runs out, and by chance after the bot's own
 * kills, knock-outs and moves of a chicken into or out of a base. Both ways end in SayRandomEmote,
 * which also sets the next time.
 */
#include "match/bots/AI_Emotes.h"

#include "engine/world/Clock.h"
#include "engine/world/Random.h"
#include "match/bots/AI_Controller.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerData.h"
#include "match/presentation/hud/chat/ChatPreset.h"
#include "match/rules/modes/chicken/ChickenModeEvents.h"

namespace game {

void AI_Emotes::OnInitialize() {
  nextEmoteTimestamp = Clock::Now() + m_Manager->settings->emoteDelay.Refresh();
  auto onDefeat = [this](int chanceDivisor) {
    return [=, this](const Hit& hit) { OnSuccess(hit.attacker, chanceDivisor); };
  };
  auto onChicken = [this](Ref<PlayerData> player, Ref<ChickenObject>, Ref<ChickenArenaBase>) {
    OnSuccess(player.Get(), 1);
  };
  ModeEventsBase::OnPlayerKilled->Add(this, onDefeat(1));
  ModeEventsBase::OnPlayerKnockedOut->Add(this, onDefeat(2));
  ChickenModeEvents::OnChickenEnteredBase->Add(this, onChicken);
  ChickenModeEvents::OnChickenLeftBase->Add(this, onChicken);
}

void AI_Emotes::OnUpdate() {
  if (Clock::Now() > nextEmoteTimestamp) SayRandomEmote();
}

void AI_Emotes::OnSuccess(const Ref<PlayerData>& player, int chanceDivisor) {
  if (!player || player != m_Manager->player) return;
  // The divisor lowers the chance: with a setting of 30, a kill has 30 in 100 and a knock-out 15.
  if (Random::Int(0, 100) < m_Manager->settings->positiveActionEmoteChance / chanceDivisor) SayRandomEmote();
}

void AI_Emotes::SayRandomEmote() {
  AI_Controller& bot = *m_Manager;
  if (enabled && bot.player->HasCharacter() && bot.chatPreset) {
    const List<ChatVideoMessage>& videos = bot.chatPreset->videos;
    bot.player->Character()->RpcChatSay(videos.IsEmpty() ? uint16_t(0) : videos[Random::Int(0, videos.Count())].mId);
    bot.settings->emoteDelay.Refresh();
  }
  // Moved on even when nothing was said; otherwise a silent bot would try again at each update.
  nextEmoteTimestamp = Clock::Now() + bot.settings->emoteDelay.Value();
}

}  // namespace game
