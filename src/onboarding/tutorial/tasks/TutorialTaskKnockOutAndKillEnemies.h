#pragma once

#include "onboarding/tutorial/tasks/TutorialCombatTask.h"
#include "ui/localization/LocalizedKey.h"

namespace engine {
class SpriteRenderer;
}

namespace game {

// The first fight: knock them out, lift one, and throw him off.
class TutorialTaskKnockOutAndKillEnemies : public TutorialCombatTask {
  DESCRIBED(TutorialTaskKnockOutAndKillEnemies, TutorialCombatTask)

 public:
  FIELD(finalMonolog, Ref<TutorialTaskMonologText>);
  FIELD(liftHint, Ref<TutorialTaskMonologText>);   // runs while the enemy lies
  FIELD(throwHint, Ref<TutorialTaskMonologText>);  // while he is carried
  FIELD(enableOnDropToKill, Ref<Transform>);       // marks the drop spot
  FIELD(dropToKillCover, Ref<Transform>);          // closes it afterwards
  FIELD(destroyOnKill, Ref<Transform>);            // has closed it so far
  FIELD(pickUpSprite, Ref<SpriteRenderer>);
  FIELD(gitRidOfBodyAndGetX, LocalizedKey) = LocalizedKey("#dg_get_rid_body");

  void OnCreate() override;

 protected:
  Routine Coroutine() override;

 private:
  enum class Errand { None, Lift, Throw };

  Routine Fight();
  Ref<AI_Controller> ChooseBody() const;
  Ref<Hero> KeepOneBody();
  Routine Carry(Ref<Hero> body);
  void Show(Errand errand);
  void PointAt(Hero& body);
};

}  // namespace game
