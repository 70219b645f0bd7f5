#pragma once

#include "engine/graphics/Texture.h"

namespace engine {

// How many bytes all levels of a texture take; nothing for an unknown format.
std::optional<size_t> BytesFor(TextureFormat format, int width, int height, int mipCount);

int FullMipCount(int width, int height);

// What the driver calls it; 0 for formats that need unpacking.
uint32_t DriverFormat(TextureFormat format);
// Whether phones may lack it; then the driver's list must name this extension.
const char* NeededExtension(TextureFormat format);

bool CanUnpack(TextureFormat format);
// One level of BC1, 3, 4 or 5 as pixels.
std::vector<Color32> Unpack(TextureFormat format, int width, int height, const uint8_t* data);

}  // namespace engine
