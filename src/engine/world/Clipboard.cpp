/*
 * Hands out the window's text, or, without a window's reader, the world's own.
 */
#include "engine/world/Clipboard.h"

namespace engine {

static PerWorld<Text> s_Own;

Text Clipboard::Get() { return *OfWindow ? (*OfWindow)() : *s_Own; }

void Clipboard::Set(const Text& text) {
  *s_Own = text;
  OnSet->RaiseGuarded(text);
}

}  // namespace engine
