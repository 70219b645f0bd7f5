#pragma once

struct FT_GlyphSlotRec_;

namespace engine {

// Turns a slot's outline, GlyphAtlas::kSize large, into the distances from its edge. False for what has no shape. Any
// thread, with a library of its own.
bool DrawGlyph(FT_GlyphSlotRec_& slot, float round);

}  // namespace engine
