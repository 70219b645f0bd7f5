#pragma once

#include "engine/graphics/Texture.h"

namespace engine {

// One of Texture::Create. Unlike those of content they come and go, as downloaded pictures do.
class MadeTexture final : public Texture {};

}  // namespace engine
