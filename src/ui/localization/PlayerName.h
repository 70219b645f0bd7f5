#pragma once

#include "engine/base/Text.h"
#include "foundation/core/Engine.h"

// A name that a player has chosen, fit for a label: on one line, of bounded length, its mark-up harmless, and in the
// order of the language.
namespace game::PlayerName {

Text Shown(const Text& name);                                         // without one he is "A new player"
Text Coloured(const Text& name, std::string_view color = "#33BBFF");  // for the {0} of a sentence

}  // namespace game::PlayerName
