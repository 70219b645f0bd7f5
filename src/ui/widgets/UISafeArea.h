#pragma once

#include "engine/canvas/UiRect.h"
#include "foundation/core/Engine.h"

namespace game {

// Keeps panels clear of notches and round corners.
class UISafeArea : public Component {
  DESCRIBED(UISafeArea, Component)

 public:
  enum class When { OnCreate, OnFirstFrame };

  FIELD(when, When) = When::OnCreate;
  FIELD(width, bool) = true;                 // follows it from side to side,
  FIELD(height, bool) = true;                // and up and down
  FIELD(rectTransforms, List<Ref<UiRect>>);  // are fitted into it
  FIELD(keepPositions, List<Ref<UiRect>>);   // stay where they are meanwhile

  void Apply();

  void OnCreate() override;
  void OnFirstFrame() override;
  void OnEachFrame() override;

 private:
  Rect current;  // in pixels
};
ENUM_NAMES(UISafeArea::When, OnCreate, OnFirstFrame)

}  // namespace game
