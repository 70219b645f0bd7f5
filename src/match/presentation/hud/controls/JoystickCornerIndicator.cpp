/*
 * Tints its image each frame by how far the movement stick is pushed inside both ranges.
 */
#include "match/presentation/hud/controls/JoystickCornerIndicator.h"

#include "engine/canvas/Image.h"
#include "engine/input/VirtualInput.h"
#include "engine/world/Object.h"

namespace game {

REGISTER(JoystickCornerIndicator);

void JoystickCornerIndicator::OnCreate() { image = Get<Image>(); }

void JoystickCornerIndicator::OnEachFrame() {
  Vector2 stick(VirtualInput::Axis("horizontal"), VirtualInput::Axis("vertical"));
  bool isMeant = horizontalRange.InRange(stick.x) && verticalRange.InRange(stick.y);
  // A stick at (0.3, 0.4) has length 0.5, halfway to white; lengths past 1 count as 1.
  image->color = isMeant ? Lerp(alpha, Color::White(), std::min(Length(stick), 1.0f)) : alpha;
}

}  // namespace game
