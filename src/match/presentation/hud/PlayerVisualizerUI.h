#pragma once

#include "engine/base/Color.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace engine {
class Image;
class Label;
}  // namespace engine

namespace game {

class LocalizedText;
class PlayerData;
class SpriteContainer;
class UIButtonBase;
class UINumericalTextTweener;

// One player in the line-up or in the result. What a place doesn't list it doesn't show.
class PlayerVisualizerUI : public Component {
  DESCRIBED(PlayerVisualizerUI, Component)

 public:
  FIELD(sprites, Ref<SpriteContainer>);  // heroes by id
  FIELD(avatarImage, Ref<Image>);
  FIELD(nameText, Ref<Label>);
  FIELD(levelText, Ref<UINumericalTextTweener>);
  FIELD(trophiesText, Ref<UINumericalTextTweener>);
  FIELD(addFriendButton, Ref<UIButtonBase>);
  FIELD(scoreText, Ref<LocalizedText>);
  FIELD(defaultNameColor, Color) = Color::White();
  FIELD(localPlayerNameColor, Color) = Color::White();

  const Text& ItemId() const { return itemId; }  // the hero's
  void Visualize(const PlayerData& player);
  void SetScoreString(int score, const Text& spriteText);

  // Places are inactive while they are free. The first of these, taken; none when all are.
  static Ref<PlayerVisualizerUI> GetEmptyOne(const List<Ref<PlayerVisualizerUI>>& places);
  static void Free(const List<Ref<PlayerVisualizerUI>>& places);

  void OnCreate() override;

 private:
  void ShowScore(int score, const Text& icon);
  void OfferFriendship(const PlayerData& player);
  void OnAddFriendClicked();

  Text itemId;
  Text playerId;  // absent for a bot
};

}  // namespace game
