/*
 * Lets a hero speak a list of records, as text or emotes, in its own chat bubble. Play attaches
 * this object to the hero and starts Talk, which says one record after another and then destroys
 * the object. Each object therefore serves for one monolog.
 */
#include "onboarding/tutorial/monolog/TutorialEnemyMonolog.h"

#include "match/hero/Hero.h"
#include "match/presentation/hud/chat/ChatPreset.h"
#include "match/presentation/hud/chat/GameplayChatController.h"
#include "match/presentation/hud/chat/PlayerSayBubbleUI.h"
#include "ui/localization/LocalizedText.h"

namespace game {

REGISTER(MonologRecord);
REGISTER(TutorialEnemyMonolog);

void TutorialEnemyMonolog::Play(Hero* hero) {
  if (m_Target) return Log::Error("Monolog is already playing");
  m_Target = hero;
  GetTransform()->SetParent(hero->GetTransform());
  SayBubble = hero->GetInChildren<PlayerSayBubbleUI>();
  Start(Talk());
}

void TutorialEnemyMonolog::Stop() {
  StopRoutines();
  Destroy(GetObject());
}

Routine TutorialEnemyMonolog::Talk() {
  if (monologRecords.IsEmpty()) co_return;
  for (const MonologRecord& record : monologRecords) {
    // The delay comes before its record: delays of 1 and 2 s put the lines at 1 and 3 s. Nothing
    // is waited for after the last one.
    co_await Seconds(record.delay);
    Say(record);
  }
  Stop();
}

void TutorialEnemyMonolog::Say(const MonologRecord& record) {
  SayBubble->GetTransform()->Parent()->SetLocalScale(Vector3(sayBubbleScale));
  const ChatPreset& preset = *GameplayChatController::Inst()->preset;
  if (record.isEmote) {
    ChatVideoMessage emote;
    preset.GetVideo(record.emoteId, emote);
    SayBubble->Say(emote.mId);
  } else {
    SayBubble->Say(preset.texts.First().mId);  // for the bubble's shape
    // Must follow Say, which would otherwise put the preset's text over the record's own.
    SayBubble->sayText->SetTextValue(record.text.Value());
  }
  onSaySFX.Invoke();
}

}  // namespace game
