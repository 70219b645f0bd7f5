/*
 * Answers by name whether the game's buttons are held, went down, went up or were canceled, and
 * how far its axes are pushed. Press, Release and Cancel stamp a button with the current frame
 * number, and the queries go through the registered buttons and compare those stamps with
 * Clock::Frames(). An answer about this frame thus expires when the count moves on, without a
 * reset.
 */
#include "engine/input/VirtualInput.h"

#include "engine/base/PerWorld.h"
#include "engine/world/Clock.h"

namespace engine {
namespace {

PerWorld<Registry<VirtualButton>> s_Buttons;
PerWorld<Registry<VirtualAxis>> s_Axes;

template <class Test>
bool Any(std::string_view name, Test test) {
  for (const VirtualButton& button : *s_Buttons)
    if (button.Name.View() == name && test(button)) return true;
  return false;
}

}  // namespace

bool VirtualButton::Press() {
  // A repeated press leaves the stamp alone, so a held button goes down in one frame only.
  if (IsPressed) return false;
  IsPressed = true;
  LastPressedFrame = Clock::Frames();
  return true;
}

bool VirtualButton::Release() {
  if (!IsPressed) return false;
  IsPressed = false;
  LastReleasedFrame = Clock::Frames();
  return true;
}

bool VirtualButton::Cancel() {
  // This is a release too: WentUp is also true in that frame, so whoever acts on a release must
  // ask WasCanceled as well.
  if (!Release()) return false;
  LastCanceledFrame = Clock::Frames();
  return true;
}

void VirtualInput::Register(VirtualButton* button) { s_Buttons->Add(button); }
void VirtualInput::Register(VirtualAxis* axis) { s_Axes->Add(axis); }
void VirtualInput::Unregister(VirtualButton* button) { s_Buttons->Remove(button); }
void VirtualInput::Unregister(VirtualAxis* axis) { s_Axes->Remove(axis); }

bool VirtualInput::IsPressed(std::string_view name) {
  return Any(name, [](const VirtualButton& b) { return b.IsPressed || b.LastPressedFrame == Clock::Frames(); });
}
bool VirtualInput::WentDown(std::string_view name) {
  return Any(name, [](const VirtualButton& b) { return b.LastPressedFrame == Clock::Frames(); });
}
bool VirtualInput::WentUp(std::string_view name) {
  return Any(name, [](const VirtualButton& b) { return b.LastReleasedFrame == Clock::Frames(); });
}
bool VirtualInput::WasCanceled(std::string_view name) {
  return Any(name, [](const VirtualButton& b) { return b.LastCanceledFrame == Clock::Frames(); });
}
void VirtualInput::Release(std::string_view name) {
  for (VirtualButton& button : *s_Buttons)
    if (button.Name.View() == name) button.Release();
}

float VirtualInput::Axis(std::string_view name) {
  float furthest = 0;
  // The sign is kept: of 0.4 and -0.9 the answer is -0.9. On a tie the first one met stays.
  for (const VirtualAxis& axis : *s_Axes)
    if (axis.Name.View() == name && std::abs(axis.Value) > std::abs(furthest)) furthest = axis.Value;
  return furthest;
}

}  // namespace engine
