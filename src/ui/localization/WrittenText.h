#pragma once

#include "engine/base/Text.h"
#include "foundation/core/Engine.h"

namespace engine {
class Label;
}

namespace game::WrittenText {

// A line that a player has typed, fit for this label: bounded, and its mark-up harmless. The label is turned to the
// direction of its script, since a text that is merely reversed would wrap from its end.
Text For(Label& label, const Text& written);

}  // namespace game::WrittenText
