#pragma once

#include "engine/base/Text.h"
#include "foundation/core/Engine.h"

namespace game {

class LocalizedTextMesh;

namespace WrittenText {

// A line that a player has typed, fit for this label: bounded, and its mark-up harmless. The label follows the text's
// direction from now on, not the language's: a text that is merely turned round would wrap from its end.
Text For(LocalizedTextMesh& label, const Text& written);

void FitWidth(LocalizedTextMesh& label, float widest);  // to its text, which wraps beyond that

}  // namespace WrittenText
}  // namespace game
