/*
 * Moves a small world on by a fixed step: each frame first adds to real time, then runs the mail,
 * input and end handlers.
 */
#include "engine/SmallWorld.h"

namespace engine {

static PerWorld<double> s_Real;

void SmallWorld::Frame() {
  *s_Real += kStep;
  m_Mailbox->RunAll();
  engine::Frame::OnInput->Raise();
  engine::Frame::OnEnd->Raise();
}

double Clock::Real() { return *s_Real; }

// A missing name and a name without a successor both give an empty string.
std::string WorldSettings::ArgumentAfter(std::string_view name) const {
  auto found = std::find(arguments.begin(), arguments.end(), name);
  return found == arguments.end() || found + 1 == arguments.end() ? "" : found[1];
}

}  // namespace engine
