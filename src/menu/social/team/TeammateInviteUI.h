/*
 * Declares the component that offers a free place in the team, within a range of team sizes set by
 * its fields.
 */
#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "foundation/scene/SceneCallbacks.h"

namespace game {

class LocalizedText;
class PotentialTeammateVisualizer;
class UIElementBase;

// Suggests a friend for an empty podium.
class TeammateInviteUI : public Component, public ISceneStartListener {
  DESCRIBED(TeammateInviteUI, Component)

 public:
  FIELD(suggestElement, Ref<UIElementBase>);
  FIELD(addButton, Ref<Object>);
  FIELD(playerNameText, Ref<LocalizedText>);
  // Both limits are included: with 1 and 2 the offer stands for a lone player and for a team of
  // two, and ends at three.
  FIELD(minTeammateCount, int) = 1;  // with the player himself
  FIELD(maxTeammateCount, int) = 2;

  void OnSceneStart() override;

 private:
  void OnUpdated(const List<Ref<PotentialTeammateVisualizer>>& visualizers);
};

}  // namespace game
