#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "foundation/scene/SceneCallbacks.h"

namespace game {

class Clickable;
class LocalizedText;
class PlayButton;
class UIButton;
class UIElement;

// The screen of the search for a match. It comes and goes with the player's ticket.
class MatchmakingUI : public Component, public ISceneStartListener {
  DESCRIBED(MatchmakingUI, Component)

 public:
  FIELD(eventsElement, Ref<UIElement>);  // where a leader comes back to
  FIELD(eventsBackButton, Ref<UIButton>);
  FIELD(playButton, Ref<PlayButton>);
  FIELD(cancelButton, Ref<UIButton>);
  FIELD(searchingText, Ref<LocalizedText>);

  void Check();
  CALLABLE(OnCancelClicked) void OnCancelClicked();

  void OnSceneStart() override;

 private:
  bool m_IsLed = false;  // as it began: whoever loses his team with it chose no modes, either
};

class DisableButtonsWhileMatchmaking : public Component, public ISceneStartListener {
  DESCRIBED(DisableButtonsWhileMatchmaking, Component)

 public:
  FIELD(buttons, List<Ref<Clickable>>);

  void Check();

  void OnSceneStart() override;
};

}  // namespace game
