#pragma once

#include "engine/base/Text.h"
#include "foundation/core/Engine.h"

namespace game {

class LocalizedTextMesh;

// What a player has written, fit for a label of any language and for a place in its sentences: on one line, bounded,
// its mark-up harmless, and in its own direction.
namespace WrittenText {

Text Of(const Text& written);
void FitWidth(LocalizedTextMesh& label, float widest);  // to its text, which wraps beyond that

}  // namespace WrittenText
}  // namespace game
