#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "ui/localization/LocalizedKey.h"
#include "ui/sound/SoundClipAction.h"

namespace game {

class Hero;
class PlayerSayBubbleUI;

struct MonologRecord {
  DESCRIBED(MonologRecord)
  FIELD(text, LocalizedKey);
  FIELD(emoteId, Text);
  FIELD(isEmote, bool) = false;  // in place of the text
  FIELD(delay, float) = 0;       // before it, in game time
};

// A few lines in the bubble over a hero. Its object ends with the last one, or with the hero.
class TutorialEnemyMonolog : public Component {
  DESCRIBED(TutorialEnemyMonolog, Component)

 public:
  FIELD(onSaySFX, SoundClipAction);
  FIELD(sayBubbleScale, float) = 1.3f;
  FIELD(monologRecords, List<MonologRecord>) = List<MonologRecord>::Empty();

  const Ref<Hero>& Target() const { return m_Target; }
  bool IsTalking() const { return m_Target && !monologRecords.IsEmpty(); }  // one without lines would never end

  void Play(Hero* hero);
  void Stop();

 private:
  Routine Talk();
  void Say(const MonologRecord& record);

  Ref<Hero> m_Target;
  Ref<PlayerSayBubbleUI> SayBubble;
};

}  // namespace game
