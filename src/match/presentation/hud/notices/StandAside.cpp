/*
 * Each late frame this puts a UI rectangle beside a panel while that is active, and otherwise back
 * where OnCreate found it.
 */
#include "match/presentation/hud/notices/StandAside.h"

#include "engine/world/Object.h"

namespace game {

REGISTER(StandAside);

namespace {

constexpr float kGap = 16;

}  // namespace

void StandAside::OnCreate() {
  m_Place = Get<UiRect>()->AnchoredPosition();
  m_Size = Get<UiRect>()->SizeDelta();
}

void StandAside::OnLateFrame() {
  UiRect& own = *Get<UiRect>();
  Vector2 place = m_Place, size = m_Size;
  if (panel->GetObject()->IsActiveInHierarchy()) {
    const UiRect& around = *As<UiRect>(*own.Parent());
    const float left = around.ToLocal(panel->WorldCorners()[2]).x + kGap;
    size.x = std::min(width, around.LocalRect().Max().x - kGap - left);
    // The x is the strip's middle, seen from the parent's centre: left 200 and width 600 give 500
    // less that centre.
    place = {left + size.x / 2 - around.LocalRect().Center().x, m_Place.y - drop};
  }
  own.SetAnchoredPosition(place);
  own.SetSizeDelta(size);
}

}  // namespace game
