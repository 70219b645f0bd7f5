/*
 * Declares a standings row that is used again for different runners. Its owner binds it with Init,
 * updates it with Refresh and releases it with Clear; a null TargetPlayer marks it as free.
 */
#pragma once

#include "engine/base/Color.h"
#include "engine/motion/Tween.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace engine {
class Image;
}

namespace game {

class LocalizedText;
class PlayerData;
class SpriteContainer;

// A row of a race's standings, for a runner of one team.
class PlayerProgressElementUI : public Component {
  DESCRIBED(PlayerProgressElementUI, Component)

 public:
  FIELD(playerImage, Ref<Image>);
  FIELD(playerNameText, Ref<LocalizedText>);
  FIELD(progressText, Ref<LocalizedText>);
  FIELD(positionText, Ref<LocalizedText>);
  FIELD(spriteContainer, Ref<SpriteContainer>);
  // Fixed for the row: Init refuses a player of any other team.
  FIELD(targetTeamId, uint8_t) = 0;
  FIELD(progressTextFormat, Text) = "{0}%";
  FIELD(progressMultiplier, float) = 100;
  // With 2 decimals a step from 12.34 to 12.35 still falls below SetProgress's least change and is
  // not written.
  FIELD(roundToDecimals, int) = 0;
  FIELD(playerColor, Color) = Color::White();
  FIELD(localPlayerColor, Color) = Color(1, 235 / 255.0f, 4 / 255.0f, 1);

  Ref<PlayerData> TargetPlayer;
  int ProgressIndex = 0;  // the leader's is 0

  void Init(PlayerData* player);
  void SetProgress(float progress);
  void Refresh();
  void Clear();

  void OnCreate() override;

 private:
  // So far from real progress that the first value is written, even 0.
  static constexpr float kNoProgress = std::numeric_limits<float>::lowest();

  void ShowPlace(int index);

  Tween punghTween;
  float prevProgress = kNoProgress;  // as written
};

}  // namespace game
