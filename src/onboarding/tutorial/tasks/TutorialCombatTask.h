#pragma once

#include "foundation/math/RandomDrop.h"
#include "match/players/DamageInfo.h"
#include "onboarding/tutorial/tasks/TutorialTask.h"

namespace engine {
class Image;
class Joystick;
}  // namespace engine

namespace game {

class AI_Controller;
class DigitalButton;
class Hero;
class PlayerData;
class TutorialEnemyMonolog;
class TutorialTaskMonologText;
class UIAutonomeElement;
class UIButton;
struct AI_Settings;

// What the fighting lessons share: weak bots who taunt and stay down, slow motion, and the controls a few at a time.
class TutorialCombatTask : public CoroutineTutorialTask {
  DESCRIBED(TutorialCombatTask, CoroutineTutorialTask)

 public:
  FIELD(joystick, Ref<Joystick>);
  FIELD(hitButton, Ref<DigitalButton>);
  FIELD(diveButton, Ref<DigitalButton>);
  FIELD(liftButton, Ref<DigitalButton>);
  FIELD(jumpButton, Ref<DigitalButton>);
  FIELD(superButton, Ref<DigitalButton>);
  FIELD(buttonsHighlight, Ref<Image>);  // beside the buttons; it is laid around those that the guide talks about
  FIELD(chatButton, Ref<UIButton>);
  FIELD(beforeAttackMonolog, Ref<TutorialTaskMonologText>);
  FIELD(afterKOMonolog, Ref<TutorialTaskMonologText>);
  FIELD(cinematicLines, Ref<UIAutonomeElement>);
  FIELD(enemyMonologs, List<Ref<TutorialEnemyMonolog>>);  // in the order of the bots
  FIELD(aiHeroIds, RandomStringDrop);
  FIELD(spawnAiCount, int) = 2;
  FIELD(aiAttack, uint16_t) = 5;
  FIELD(aiHitpoints, uint16_t) = 30;
  List<Ref<AI_Controller>> spawnedAIs = List<Ref<AI_Controller>>::Empty();

  void OnCreate() override;

 protected:
  using Buttons = std::vector<Ref<DigitalButton>>;
  static constexpr float kSlowMotion = 0.03f;

  static Hero* LocalHero();  // null without one
  static Routine AwaitLocalHero();
  static Routine FadeTimeTo(float scale);

  void ShowControls(bool withJoystick, const Buttons& buttons);  // and no others
  // Shows just these, and lets a press of one move the running monologue on, until that has ended.
  Routine Teach(Ref<TutorialTaskMonologText> lesson, Buttons buttons);

  virtual void SpawnEnemies();
  Routine BringEnemies();                           // they stand idle
  Routine Taunt(Ref<TutorialEnemyMonolog> answer);  // the hero's, or none; after that they attack
  Routine AwaitVictory();

 private:
  void SpawnEnemy();
  void Weaken(PlayerData& record) const;
  void UpdateAISettings(Shared<AI_Settings> = {});
  void OnPlayerKnockedOut(const Hit& hit);
  void OnHeroDestroyed(Hero* hero);
  void Highlight(const Buttons& buttons);
};

}  // namespace game
