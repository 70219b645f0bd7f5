#pragma once

#include "engine/motion/Tween.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace engine {
class Sprite;
}

namespace game {

class UIPathAnimator;

// Something that travels along points of the world. Its animator starts it and hears when it has arrived.
class UIPathAnimatedItem : public Component {
  DESCRIBED(UIPathAnimatedItem, Component)

 public:
  FIELD(easyType, Ease) = Ease::InCirc;
  FIELD(pathType, PathType) = PathType::CatmullRom;
  FIELD(duration, float) = 1;
  FIELD(delay, float) = 0;
  FIELD(waypoints, List<Vector3>);
  FIELD(animator, Ref<UIPathAnimator>);  // the nearest above it, unless content names one

  virtual void Restart();
  virtual void Pause() { tween.Pause(); }
  virtual void Rewind() { tween.Rewind(); }
  bool IsPlaying() const { return tween.IsPlaying(); }

  // While any item of its animator travels.
  virtual void StartAnimation() {}
  virtual void UpdateAnimation() {}
  virtual void EndAnimation() {}

  // Copies on ways of their own: each point lies up to so far from this one's, each time differs by up to so much.
  void CreateVariant(float randomizationLenght, float startRandomizationLenght, float endRandomizationLenght,
                     float durationRandomization, float delayRandomization, float randomizeZAngle, int itemCount);

  void OnCreate() override;
  void OnDestroying() override { tween.Kill(); }

 protected:
  virtual void OnTweenComplete() {}

 private:
  void OnArrived();

  Tween tween;  // built at the first start
};

// One that shows pictures in turn while it travels, and hides then.
class UIPathAnimatedPicture : public UIPathAnimatedItem {
  DESCRIBED(UIPathAnimatedPicture, UIPathAnimatedItem)

 public:
  FIELD(defaultColor, Color) = Color::White();
  FIELD(hiddenColor, Color) = Color(1, 1, 1, 0);
  FIELD(frames, List<Ref<Sprite>>);
  FIELD(animationSpeed, float) = 1;      // rounds on the way; 0: the first picture stays
  FIELD(startFromFrame, int) = 0;        // -1: any
  FIELD(useCustomFrames, bool) = false;  // else the animator's

  void SetFrame(int index);
  int CurrentFrame() const { return currentFrame; }

  void Restart() override;
  void StartAnimation() override;
  void UpdateAnimation() override;
  void EndAnimation() override;
  void OnCreate() override;

 protected:
  void OnTweenComplete() override { hideImageAfterFrames = 2; }
  virtual void Show(const Ref<Sprite>& sprite) = 0;
  virtual void Tint(Color color) = 0;

 private:
  const List<Ref<Sprite>>& Frames() const;

  int currentFrame = -1;
  double currentFrameSetTime = 0;
  int hideImageAfterFrames = 0;
};

// On an image of the interface,
class UIPathAnimatedImage : public UIPathAnimatedPicture {
  DESCRIBED(UIPathAnimatedImage, UIPathAnimatedPicture)

 public:
  FIELD(frameSize, float) = 1;  // of the pictures' own

 protected:
  void Show(const Ref<Sprite>& sprite) override;
  void Tint(Color color) override;
};

// or on one in the world.
class UIPathAnimatedSprite : public UIPathAnimatedPicture {
  DESCRIBED(UIPathAnimatedSprite, UIPathAnimatedPicture)

 protected:
  void Show(const Ref<Sprite>& sprite) override;
  void Tint(Color color) override;
};

}  // namespace game
