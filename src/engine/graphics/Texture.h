#pragma once

#include "engine/base/Vector2.h"
#include "engine/graphics/Gpu.h"
#include "engine/graphics/Picture.h"
#include "engine/world/Asset.h"

namespace engine {

struct TextureLayer;

// The codes of cached files.
enum class TextureFormat {
  Alpha = 1,
  Rgba = 4,
  Bc1 = 10,
  Bc3 = 12,
  Bc4 = 26,
  Bc5 = 27,
  Pvrtc2 = 30,
  Pvrtc2Alpha,
  Pvrtc4,
  Pvrtc4Alpha,
  Etc1 = 34,
  EacR = 41,
  EacRSigned,
  EacRg,
  EacRgSigned,
  Etc2,
  Etc2Cutout,
  Etc2Alpha,
  Astc4 = 48,
  Astc5,
  Astc6,
  Astc8,
  Astc10,
  Astc12,
};

// A picture that surfaces can show. Content holds it as a file (.png, .jpg) or a recipe. The lowest row is the first.
class Texture : public Asset {
  DESCRIBED(Texture, Asset)

 public:
  Texture();
  ~Texture() override;

  // None when the size is impossible or the format can't be shown here. It lasts until Resources::Unload.
  static Ref<Texture> Create(int width, int height, TextureFormat format = TextureFormat::Rgba, bool mips = false,
                             bool linear = false);
  static Ref<Texture> Create(const Picture& picture, bool mips = true);
  static bool Supports(TextureFormat format);

  Vector2 Size() const { return Vector2(float(width), float(height)); }
  TextureFormat Format() const { return m_Format; }
  int MipCount() const { return m_MipCount; }

  bool LoadRaw(Bytes data);  // all levels, the largest first; false when the count of bytes is wrong
  const Bytes& Raw() const;
  Picture Pixels() const;            // of its largest level; none unless its format is Rgba
  virtual bool CanPaintNow() const;  // false while its recipe had better wait for a later frame
  void PaintSoon();                  // on a worker, before all others: it is about to be seen
  void Upload();                     // what was loaded shows from the next picture on
  void SetPicture(const Picture& picture, bool mips = false);  // of any size
  // For what grows piece by piece, as glyphs and video frames do. Only without mips.
  virtual void Write(int x, int y, int columns, int rows, std::span<const uint8_t> data);

  virtual uint32_t GpuName();  // 0 while there is nothing to show; only while drawing
  void Shrink() override;

  FIELD(width, int) = 0;  // pixels
  FIELD(height, int) = 0;
  FIELD(smooth, bool) = true;  // between its pixels
  FIELD(repeat, bool) = false;
  FIELD(background, Color);
  FIELD(layers, List<TextureLayer>);

 protected:
  friend class SpriteAtlas;
  virtual Picture Paint() const;  // the recipe, at the first need
  void Fill(const Picture& picture, bool mips) const;
  void UploadWhole();
  void UploadRows();
  void SetSampling() const;

  mutable Bytes m_Raw;  // the driver can't give them back
  mutable TextureFormat m_Format = TextureFormat::Rgba;
  mutable int m_MipCount = 1;
  mutable bool m_IsPainted = false;
  int m_DriverMips = 0;  // further levels that the driver has room for
  GpuHandle m_Gpu;
  int m_StaleFrom = 0, m_StaleTo = 0;  // rows that the driver doesn't have yet
};

// A texture that cameras and videos draw into; it has no bytes to read back.
class RenderTexture : public Texture {
  DESCRIBED(RenderTexture, Texture)

 public:
  // From a pool and back, for the time between; without depth.
  static Ref<RenderTexture> Take(int width, int height);
  static void Return(const Ref<RenderTexture>& texture);

  uint32_t GpuName() override;
  void Write(int x, int y, int columns, int rows, std::span<const uint8_t> data) override;
};

}  // namespace engine
