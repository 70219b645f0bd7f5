/*
 * Draws a board's score distribution as a row of bars, with a marker for the player. The Visualize
 * without arguments opens the window, builds the bars if needed, draws an empty state and sends
 * the request; the one with a response fills in the axis, the counts and the player's place, then
 * sets m_Start. From then on OnEachFrame redraws until the motion is over and clears m_Start,
 * which is empty whenever nothing moves.
 */
#include "menu/social/boards/LeaderboardHistogram.h"

#include "backend/client/TesselClient.h"
#include "engine/canvas/Image.h"
#include "engine/motion/Ease.h"
#include "engine/world/Clock.h"
#include "menu/social/boards/LeaderboardClient.h"
#include "menu/social/boards/LeaderboardEntryVisualizer.h"
#include "menu/social/boards/LeaderboardManager.h"
#include "menu/social/boards/LeaderboardVisualizer.h"
#include "ui/core/UIElementBase.h"
#include "ui/localization/LoKeys.h"
#include "ui/localization/Localization.h"
#include "ui/localization/LocalizationOrder.h"
#include "ui/localization/LocalizedText.h"
#include "ui/numbers/GroupedNumber.h"
#include "ui/windows/UIPopup.h"

namespace game {

REGISTER(LeaderboardHistogram);

using tessel::LeaderboardOrder;
using Response = tessel::GetLeaderboardHistogramResponse;

void LeaderboardHistogram::Init() {
  // The bars are made once and serve every board after that.
  if (!bars.IsEmpty()) return;
  UiRect& model = *barTemplate->GetRect();
  float width = model.Parent()->Get<UiRect>()->Size().x;
  // The gaps are taken off before dividing: a width of 1000 with 100 bars and a spacing of 2
  // leaves (1000 - 198) / 100 = 8.02 for each bar.
  maxBarSize = {(width - xSpacing * float(granularity - 1)) / granularity, model.Size().y};
  for (int i = 0; i < granularity; ++i) {
    Ref<Image> bar = Clone(barTemplate, model.Parent());
    bar->GetObject()->SetName(Format("bar_{0}", i));
    bar->GetObject()->SetActive(true);
    bar->GetRect()->SetAnchoredPosition(model.AnchoredPosition() + Vector2((maxBarSize.x + xSpacing) * float(i), 0));
    bars.Add(bar);
  }
  barTemplate->GetObject()->SetActive(false);
}

void LeaderboardHistogram::Visualize() {
  Ref<LeaderboardVisualizer> view = LeaderboardManager::Inst().Current;
  if (!view) return;  // the first board is still on its way
  uiElement->Show();
  Init();
  SetLoading(true);
  // On a descending board the head has the highest score, so with scores growing to the right it
  // lies at the right and the order is reversed. An ascending board drawn the same way has its
  // head at the left.
  reversed = (view->Order == LeaderboardOrder::Descending) == leftToRight;
  // Counts and motion of the former board must go before the draw, which then leaves flat bars and
  // the marker at the ranking's end.
  m_Granules.Clear();
  m_Start.reset();
  Draw(0);
  playerPositionText->SetTextValue("---");
  for (const Ref<LocalizedText>& label : scoreValues) label->SetTextValue("");
  auto onError = [this](const tessel::ErrorResponse&) {
    uiElement->Hide();
    UIPopup::Toast()->Clear().SetTitle(LoKeys::Error).Open();
  };
  LeaderboardClient::Inst()->GetLeaderboardHistogram(view->maxCacheAge,
                                                     {.type = view->Type(),
                                                      .name = view->BoardName(),
                                                      .version = view->Version(),
                                                      .granularity = granularity,
                                                      .order = view->Order},
                                                     {this, [this](const Response& response) { Visualize(response); }},
                                                     {this, onError});
}

void LeaderboardHistogram::SetLoading(bool isLoading) {
  for (const Ref<Component>& part : enableOnLoading) part->GetObject()->SetActive(isLoading);
}

void LeaderboardHistogram::Visualize(const Response& response) {
  SetLoading(false);
  // The window may have been closed while the request was under way.
  if (!uiElement->IsVisible()) return;
  ShowAxis(response);
  m_Granules = response.granules;
  m_Place = ShowPlayer(response.scores);
  m_Start = Clock::Real();
}

void LeaderboardHistogram::ShowAxis(const Response& response) {
  int last = scoreValues.Count() - 1;
  for (int i = 0; i <= last; ++i) {
    int step = reversed ? last - i : i;  // from the head of the ranking
    float score = step == 0 ? response.maxScore : response.minScore;
    if (step > 0 && step < last && !response.scores.IsEmpty())
      score = response.scores[step * (response.scores.Count() - 1) / last];
    scoreValues[i]->SetTextValue(LocalizationOrder::FixOrder(GroupedNumber(float(MathX::RoundToInt(score)))));
  }
}

// Expects the scores sorted from the head. It finds the two neighbours and interpolates: for 60
// among 100, 80, 40 in descending order, next is 2 and before is 1, halfway between them, so the
// place is (1 + 0.5) / 2 = 0.75. Fewer than two scores give 1.
float LeaderboardHistogram::PlaceOf(float score, const List<float>& scores, LeaderboardOrder order) {
  auto isBehind = [&](float one, float other) {
    return order == LeaderboardOrder::Ascending ? one > other : one < other;
  };
  int last = scores.Count() - 1, next = 0;
  if (last < 1) return 1;
  while (next < last && isBehind(score, scores[next])) ++next;
  // A score ahead of the whole list leaves next at 0, where the max keeps the index from turning
  // negative.
  int before = isBehind(scores[next], score) ? std::max(next - 1, 0) : next;
  return (float(before) + MathX::InverseLerp(scores[before], scores[next], score)) / float(last);
}

float LeaderboardHistogram::ShowPlayer(const List<float>& scores) {
  LeaderboardManager& manager = LeaderboardManager::Inst();
  // Read from the player's row in the list, not from the response, so it is as fresh as what that
  // row shows. Without rank or score he is placed at the end.
  const Shared<tessel::LeaderboardEntry>& own = manager.localPlayerEntry->Entry;
  bool isRanked = own && own->rank && own->score;
  playerPositionText->SetTextValue(Localization::Translate("You").ToUpper() + "<br>" + manager.Current->scoreIconTag +
                                   (isRanked ? LocalizationOrder::FixOrder(*own->score) : "---"));
  return isRanked ? PlaceOf(*own->score, scores, manager.Current->Order) : 1;
}

float LeaderboardHistogram::MarkerX(float place) const {
  // Scales the place to the width of all bars with their gaps: at 10 per bar and 100 bars, place
  // 0.25 lies at 250, or at 750 when reversed.
  return (reversed ? 1 - place : place) * (maxBarSize.x + xSpacing) * granularity;
}

void LeaderboardHistogram::OnEachFrame() {
  if (!m_Start) return;
  // A duration of zero or less jumps to the end instead of dividing by it.
  float part = animationDuration > 0 ? std::min(float(Clock::Real() - *m_Start) / animationDuration, 1.0f) : 1;
  Draw(Evaluate(Ease::InOutCubic, part));
  // The comparison is exact because min yields 1 itself; the last frame has been drawn by now.
  if (part == 1) m_Start.reset();
}

void LeaderboardHistogram::Draw(float progress) {
  // Starting at 1 keeps the division below valid when there are no counts or all are 0.
  int bands = m_Granules.Count(), most = 1;
  for (int count : m_Granules) most = std::max(most, count);
  for (int i = 0; i < bars.Count(); ++i) {
    // When reversed, the first of 100 bars shows band 99. Bars beyond the reply's bands count 0.
    int count = i < bands ? m_Granules[reversed ? bands - 1 - i : i] : 0;
    if (bands > 0 && (i == 0 || i == bands - 1)) count = std::max(count, 1);  // the ends always show
    // With a least height of 2.5 and a greatest of 100, half the highest count ends at 51.25. A
    // count of 0 gets no height at all, not the least one.
    float height = MathX::Lerp(minBarSizeY, maxBarSize.y, float(count) / float(most) * progress);
    bars[i]->GetRect()->SetSize({maxBarSize.x, count > 0 ? height : 0});
  }
  playerPosition->SetAnchoredPosition(
      {MathX::Lerp(MarkerX(1), MarkerX(m_Place), progress), playerPosition->AnchoredPosition().y});
}

}  // namespace game
