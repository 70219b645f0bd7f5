#pragma once

#include "Bench.h"
#include "engine/graphics/Window.h"

namespace bench {

inline void OpenWindow() {
  if (!engine::Window::Open({.width = 1280, .height = 720, .isHidden = true})) throw NotRun("there is no OpenGL");
}

}  // namespace bench
