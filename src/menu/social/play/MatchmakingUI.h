#pragma once

#include "foundation/core/AutorefMono.h"
#include "foundation/scene/SceneCallbacks.h"

namespace game {

class Clickable;
class LocalizedText;
class PlayButton;
class UIButton;
class UIElement;

// The screen of the search for a match. It comes and goes with the player's ticket.
class MatchmakingUI : public AutorefMono, public ISceneStartListener {
  DESCRIBED(MatchmakingUI, AutorefMono)

 public:
  FIELD(eventsElement, Ref<UIElement>);  // where a leader comes back to
  FIELD(playButton, Ref<PlayButton>);
  FIELD(cancelButton, Ref<UIButton>);
  FIELD(searchingText, Ref<LocalizedText>);

  void Check();
  CALLABLE(OnCancelClicked) void OnCancelClicked();

  void OnSceneStart() override;
};

class DisableButtonsWhileMatchmaking : public AutorefMono, public ISceneStartListener {
  DESCRIBED(DisableButtonsWhileMatchmaking, AutorefMono)

 public:
  FIELD(buttons, List<Ref<Clickable>>);

  void Check();

  void OnSceneStart() override;
};

}  // namespace game
