/*
 * Gives a test its own world values and mailbox, driven by hand through Frame and Run, and puts
 * the former values back at its end.
 */
#pragma once

#include <gtest/gtest.h>

#include "engine/base/Post.h"
#include "engine/world/App.h"
#include "engine/world/Clock.h"
#include "engine/world/Frame.h"
#include "engine/world/WorldSettings.h"

namespace engine {

// A world without objects, for what needs no more than frames.
class SmallWorld {
 public:
  explicit SmallWorld(WorldSettings settings = {.driven = true, .seed = 1}) { *WorldSettings::Current = settings; }
  ~SmallWorld() {
    // Cleared while still in use, before the former values return.
    m_Values.Clear();
    WorldValues::Use(m_Former);
  }
  void Frame();
  // Part of a step still takes a whole frame.
  void Run(double seconds) {
    for (; seconds > 0; seconds -= kStep) Frame();
  }

 private:
  WorldValues m_Values;
  WorldValues* m_Former = WorldValues::Use(&m_Values);
  std::shared_ptr<Mailbox> m_Mailbox = std::make_shared<Mailbox>();
  Mailbox::Serve m_Serve{m_Mailbox};
};

}  // namespace engine
