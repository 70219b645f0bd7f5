/*
 * Declares the list card that adds a lock state, a reroll button and a main button to the base
 * mission card. It has three looks, default, ready and impossible, each a background colour with a
 * button sprite, and Visualize picks among them. UpdateRerollButton can be called alone, so the
 * panel's toggle needs no full redraw.
 */
#pragma once

#include "missions/cards/MissionVisualizer.h"

namespace game {

class GameplaySettings;
class UIButton;

// A mission on its screen, where it can be played, rerolled and claimed.
class MissionVisualizerExtended : public MissionVisualizer {
  DESCRIBED(MissionVisualizerExtended, MissionVisualizer)

 public:
  FIELD(bgImage, Ref<Image>);
  FIELD(goButton, Ref<UIButton>);
  FIELD(goButtonImage, Ref<Image>);
  FIELD(infoButton, Ref<UIButton>);
  FIELD(rerollButton, Ref<UIButton>);
  FIELD(buttonText, Ref<LocalizedText>);
  FIELD(grayscaleMaterial, Ref<Material>);
  FIELD(bgDefaultColor, Color) = Color(0.439f, 0.792f, 0.98f);
  FIELD(bgReadyColor, Color) = Color(1, 0.863f, 0.188f);
  FIELD(bgImpossibleColor, Color) = Color(0.651f, 0.651f, 0.651f);
  FIELD(buttonBgDefault, Ref<Sprite>);
  FIELD(buttonBgReady, Ref<Sprite>);
  FIELD(buttonBgImpossible, Ref<Sprite>);
  FIELD(gameplaySettings, Ref<GameplaySettings>);

  bool IsImpossible() const { return m_IsImpossible; }  // its heroes or its modes are locked
  void Visualize(const Shared<tessel::Mission>& mission) override;
  void UpdateRerollButton();
  void OnGoClicked();
  void ClaimReward();
  void OnRerollClicked();
  void OnInfoClicked();

  void OnCreate() override;

 private:
  void TellOfLockedHero() const;
  void TellOfLockedMode() const;

  // This is the result of the last Visualize, so a card from the pool must be visualized before
  // IsImpossible is asked.
  bool m_IsImpossible = false;
};

}  // namespace game
