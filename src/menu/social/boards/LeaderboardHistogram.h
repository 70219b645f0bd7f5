#pragma once

#include "backend/protocol/Leaderboards.h"
#include "engine/base/Vector2.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace engine {
class Image;
class UiRect;
}  // namespace engine

namespace game {

class LocalizedText;
class UIElementBase;

// How the players of the present board spread over its scores, and where the player stands among them.
class LeaderboardHistogram : public Component {
  DESCRIBED(LeaderboardHistogram, Component)

 public:
  FIELD(uiElement, Ref<UIElementBase>);
  FIELD(playerPosition, Ref<UiRect>);
  FIELD(playerPositionText, Ref<LocalizedText>);
  FIELD(barTemplate, Ref<Image>);  // at the left of their area, and as high as the highest
  FIELD(enableOnLoading, List<Ref<Component>>);
  FIELD(scoreValues, List<Ref<LocalizedText>>);  // from the left
  FIELD(animationDuration, float) = 0.5f;
  FIELD(xSpacing, float) = 0;
  FIELD(granularity, uint8_t) = 100;
  FIELD(leftToRight, bool) = true;  // scores grow that way
  FIELD(minBarSizeY, float) = 2.5f;

  // Where a score lies along those of a ranking: 0 at its head, 1 at its end.
  static float PlaceOf(float score, const List<float>& scores, tessel::LeaderboardOrder order);

  void Visualize();  // opens it, and asks
  void Visualize(const tessel::GetLeaderboardHistogramResponse& response);

  void OnEachFrame() override;

 private:
  void Init();
  void SetLoading(bool isLoading);
  void ShowAxis(const tessel::GetLeaderboardHistogramResponse& response);
  float ShowPlayer(const List<float>& scores);  // his place
  float MarkerX(float place) const;
  void Draw(float progress);

  List<Ref<Image>> bars;
  Vector2 maxBarSize;
  bool reversed = false;  // the head of the ranking is at the right
  List<int> m_Granules;
  float m_Place = 1;
  std::optional<double> m_Start;  // of the motion, in real time
};

}  // namespace game
