#pragma once

#include "onboarding/tutorial/tasks/TutorialTask.h"
#include "ui/localization/LocalizedKey.h"

namespace engine {
class Sprite;
}

namespace game {

class TutorialMonolog;

// The guide says something. It ends when the player has read it; a hint without a next button when somebody ends it.
class TutorialTaskMonologText : public CoroutineTutorialTask {
  DESCRIBED(TutorialTaskMonologText, CoroutineTutorialTask)

 public:
  FIELD(monologId, Text);
  FIELD(delay, float) = 0;  // seconds of game time
  FIELD(useNextButton, bool) = true;
  FIELD(avatar, Ref<Sprite>);
  FIELD(texts, List<LocalizedKey>) = List<LocalizedKey>::Empty();
  List<Text> TextValues = List<Text>::Empty();  // said after those, as they are
  FIELD(keys, Text);                            // of the keyboard, named below the last text
  FIELD(disableDuringMonolog, List<Ref<Object>>);
  Ref<TutorialMonolog> monolog;  // while it talks

 protected:
  Routine Coroutine() override;
  void OnFinish() override;

 private:
  void Speak();

  RoutineHandle m_Speech;
};

// Its last line tells what wins a brawl.
class TutorialTaskMonologText_1 : public TutorialTaskMonologText {
  DESCRIBED(TutorialTaskMonologText_1, TutorialTaskMonologText)

 public:
  FIELD(collectXToWin, LocalizedKey) = LocalizedKey("#collect_X_to_win");

  void OnFirstFrame() override;
};

}  // namespace game
