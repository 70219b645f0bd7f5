/*
 * Converts between texture files and textures. Deserialize splits a file into header and pixel
 * data, or decodes a PNG or JPEG, and CreateTexture uploads the result; ExtractAsync joins the two
 * across threads. CreateRaw and Serialize go the other way and write the layout that Deserialize
 * reads in its last branch.
 */
#include "foundation/download/RawTex.h"

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/world/Resources.h"
#include "engine/world/Workers.h"
#include "foundation/download/TextureConversion.h"
#include "foundation/fastio/FixedWidth.h"

namespace game {

using Conversion = TextureConversion;

RawTex RawTex::Deserialize(const Bytes& src, const Text& fileExtension) {
  RawTex raw;
  raw.fileExtension = fileExtension;
  if (fileExtension == Conversion::JPG_EXTENSION || fileExtension == Conversion::PNG_EXTENSION) {
    raw.picture = DecodePicture(src);
    if (!raw.picture) throw FormatFault("This is no picture that can be shown.");
    return raw;
  }

  int64_t headerSize = Conversion::HEADER_SIZE(fileExtension, src);
  // A PVR file states part of its header's size itself, so the size must be checked before the
  // bytes are split there.
  if (headerSize > src.Count()) throw FormatFault("The texture file is cut off.");
  raw.headerData = Bytes(src.begin(), src.begin() + headerSize);
  raw.texureData = Bytes(src.begin() + headerSize, src.end());
  auto number = [&raw](int offset) { return Conversion::ReadAt<uint16_t>(raw.headerData, offset); };
  if (fileExtension == Conversion::PVR_EXTENSION) {
    raw.linear = raw.headerData[16] == 0;
    raw.height = number(24);
    raw.width = number(28);
    raw.format = Conversion::FormatFromPVRHeader(raw.headerData);
    raw.mipChain = number(44) > 1;
  } else if (fileExtension == Conversion::DDS_EXTENSION) {
    raw.height = number(12);
    raw.width = number(16);
    raw.format = Conversion::FormatFromDDSHeader(raw.headerData);
    raw.mipChain = number(28) > 1;
  } else {
    // These offsets mirror the order in which CreateRaw appends the fields: height at 0, width at
    // 2, format at 4, the mip flag at 6. Change both together.
    raw.height = number(0);
    raw.width = number(2);
    raw.format = Conversion::FormatFromRAWHeader(raw.headerData);
    raw.mipChain = raw.headerData[6] != 0;
  }
  return raw;
}

Ref<Texture> RawTex::CreateTexture() const {
  if (picture) return Texture::Create(*picture);
  Ref<Texture> texture = Texture::Create(width, height, format, mipChain, linear);
  if (texture && texture->LoadRaw(texureData)) {
    texture->Upload();
    return texture;
  }
  // The texture may exist although its data was refused, and nobody else holds it.
  Resources::Unload(texture);
  Log::Error(Format("A {0} texture of {1} x {2} pixels, format {3}, can't be shown.", fileExtension, width, height,
                    int(format)));
  return {};
}

void RawTex::ExtractAsync(Bytes data, Callback<Ref<Texture>> onComplete, const Text& extension) {
  Workers::Run(
      nullptr, [data = std::move(data), extension] { return Deserialize(data, extension); },
      [onComplete](const std::optional<RawTex>& raw) { onComplete(raw ? raw->CreateTexture() : nullptr); });
}

RawTex RawTex::CreateRaw(const Texture& fromTex) {
  RawTex raw;
  raw.fileExtension = Conversion::RAW_EXTENSION;
  raw.height = uint16_t(fromTex.height);
  raw.width = uint16_t(fromTex.width);
  raw.format = fromTex.Format();
  raw.mipChain = fromTex.MipCount() > 1;
  raw.texureData = fromTex.Raw();
  raw.headerData.Append(ToBytes(raw.height, raw.width, uint16_t(raw.format)));
  raw.headerData.Add(raw.mipChain);
  return raw;
}

// Meant for the result of CreateRaw; a decoded PNG or JPEG has neither header nor data here.
Bytes RawTex::Serialize() const {
  Bytes file = headerData;
  file.Append(texureData);
  return file;
}

}  // namespace game
