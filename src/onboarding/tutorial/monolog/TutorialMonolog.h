#pragma once

#include <deque>

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "ui/sound/SoundClipAction.h"

namespace engine {
class Image;
class Sprite;
}  // namespace engine

namespace game {

class LocalizedText;
class UIButton;
class UIElementBase;

enum class MonologState { Idle, Typing, Skipping, WaitingForNext, WaitingToFinish, Finishing };
ENUM_NAMES(MonologState, Idle, Typing, Skipping, WaitingForNext, WaitingToFinish, Finishing)

// A box in which the guide talks. It types its texts in real time, and waits for the player after each.
//   TutorialMonologManager::Get(TutorialMonolog::BOTTOM_ID)
//       ->Stop().Clear().SetAvatar(face).QueueText(key.Value()).AddCallback({this, &Step::OnRead}).Play();
class TutorialMonolog : public Component {
  DESCRIBED(TutorialMonolog, Component)

 public:
  static constexpr const char *TOP_RIGHT_CORNER_ID = "top_right_corner", *TOP_LEFT_CORNER_ID = "top_left_corner",
                              *BOTTOM_ID = "bottom";
  static constexpr std::array AllIds{TOP_RIGHT_CORNER_ID, TOP_LEFT_CORNER_ID, BOTTOM_ID};

  FIELD(uiElement, Ref<UIElementBase>);  // without a show animation: slow motion would stretch it
  FIELD(avatar, Ref<Image>);
  FIELD(monolog, Ref<LocalizedText>);
  FIELD(enableOnFinish, List<Ref<Object>>);  // while it waits for the player
  FIELD(onNextSFX, SoundClipAction);
  FIELD(Id, Text);
  FIELD(nextButton, Ref<UIButton>);
  FIELD(typingCharactersPerSecond, float) = 35;

  bool IsPlaying() const { return current.IsRunning(); }
  const RoutineHandle& Speech() const { return current; }  // runs until it ends, or somebody else takes the box
  MonologState State() const { return state; }

  void Play();
  TutorialMonolog& Stop();   // the callbacks don't run, and stay
  TutorialMonolog& Clear();  // a running speech goes on
  TutorialMonolog& SetAvatar(const Ref<Sprite>& sprite);
  TutorialMonolog& UseNextButton(bool use);  // without it only a call of OnNextClicked moves on
  TutorialMonolog& QueueText(const Text& text);
  TutorialMonolog& AddCallback(const Callback<>& onComplete);
  void OnNextClicked();

  void OnCreate() override;

 private:
  Routine Speak();
  Routine Type(Text text);
  void Complete();
  void ShowHints(bool visible);

  std::deque<Text> queuedTexts;
  MonologState state = MonologState::Idle;
  RoutineHandle current;
  std::vector<Callback<>> onCompleteCallback;
};

}  // namespace game
