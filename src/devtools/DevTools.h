#pragma once

namespace game::DevTools {

// Started with -dev: what an editor would allow is allowed.
bool IsDeveloper();

}  // namespace game::DevTools
