/*
 * Holds a texture's pixels in memory, paints them from a recipe of layers when first needed, and
 * brings them to the driver. Raw is where painting is settled: it takes what a worker has made or
 * paints on the spot. GpuName goes through Raw and then uploads only if there is no driver texture
 * yet or rows are marked as stale. Jobs for the driver run later on its own thread, so their bytes
 * are copied or waited for. Render textures keep no pixels in memory and only have storage at the
 * driver.
 */
#include "engine/graphics/Texture.h"

#include <GLES3/gl3.h>

#include <deque>
#include <fstream>
#include <mutex>
#include <set>

#include "engine/base/Json.h"
#include "engine/graphics/GpuThread.h"
#include "engine/graphics/MadeTexture.h"
#include "engine/graphics/TextureFormats.h"
#include "engine/graphics/TextureRecipe.h"
#include "engine/graphics/Window.h"
#include "engine/world/MadeOnce.h"
#include "engine/world/Resources.h"
#include "engine/world/Scenes.h"
#include "engine/world/Workers.h"
#include "engine/world/WorldSettings.h"

namespace engine {

REGISTER(Texture);
REGISTER(RenderTexture);

namespace {

constexpr int kLargest = 4096;
constexpr size_t kDearToCopy = 1 << 23;  // bytes; beyond, waiting for the driver takes less

// Decodes the whole file at once, with all smaller levels. The caller takes over the texture;
// until then the unique_ptr frees it if anything throws.
Asset* LoadFile(const std::filesystem::path& file) {
  std::ifstream stream(file, std::ios::binary);
  std::vector<char> bytes(std::istreambuf_iterator<char>(stream), {});
  auto picture = DecodePicture(std::span(reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size()));
  if (!picture) throw FormatFault("This is no picture that can be shown.");
  auto texture = std::make_unique<Texture>();
  texture->SetPicture(*picture, true);
  return texture.release();
}
[[maybe_unused]] const bool s_Png = Resources::Loader<Texture>(".png", &LoadFile);
[[maybe_unused]] const bool s_Jpg = Resources::Loader<Texture>(".jpg", &LoadFile);

struct Extensions {
  std::set<std::string, std::less<>> names;
  Extensions() {
    if (!Window::IsOpen()) return;
    // Waits for the answer, as the names must be there when the constructor is done. Without a
    // window the set stays empty.
    GpuThread::Do([this] {
      int count = 0;
      glGetIntegerv(GL_NUM_EXTENSIONS, &count);
      for (int i = 0; i < count; ++i)
        names.insert(reinterpret_cast<const char*>(glGetStringi(GL_EXTENSIONS, uint32_t(i))));
    });
  }
};
PerWorld<Extensions> s_Extensions;

bool DriverSupports(TextureFormat format) {
  const char* extension = NeededExtension(format);
  // The driver needs a name for the format and, where the format asks for one, the extension as
  // well.
  return DriverFormat(format) && (!extension || s_Extensions->names.contains(extension));
}

// Half as wide and high: each pixel is the mean of four, where what can't be seen hardly colours its neighbours.
void Halve(const Color32* from, int width, int height, Color32* to) {
  for (int y = 0; y < std::max(1, height / 2); ++y) {
    const Color32* low = from + size_t(y) * 2 * size_t(width);
    // A picture one pixel high has no second row, so the first counts twice; the same goes for
    // columns below.
    const Color32* high = y * 2 + 1 < height ? low + width : low;
    for (int x = 0; x < std::max(1, width / 2); ++x, ++to) {
      const int left = x * 2, right = std::min(left + 1, width - 1);
      const Color32 four[] = {low[left], low[right], high[left], high[right]};
      int sum[4] = {}, weight = 0;
      // With equal alpha a plain mean is right, and alpha stays exactly as it was.
      if (four[0].a == four[1].a && four[0].a == four[2].a && four[0].a == four[3].a) {
        for (Color32 c : four) sum[0] += c.r, sum[1] += c.g, sum[2] += c.b;
        *to = Color32(uint8_t(sum[0] / 4), uint8_t(sum[1] / 4), uint8_t(sum[2] / 4), four[0].a);
        continue;
      }
      for (Color32 c : four) {
        // An opaque pixel weighs 256 and a clear one 1. One opaque red among three clear black
        // ones gives 255 * 256 / 259 = 252 red, with an alpha of 64.
        int w = c.a + 1;
        sum[0] += c.r * w, sum[1] += c.g * w, sum[2] += c.b * w, sum[3] += c.a, weight += w;
      }
      *to = Color32(uint8_t(sum[0] / weight), uint8_t(sum[1] / weight), uint8_t(sum[2] / weight),
                    uint8_t((sum[3] + 2) / 4));
    }
  }
}

// The pixels of all levels, the largest first.
Bytes Levels(const Picture& picture, int count) {
  Bytes raw = Bytes::Empty();
  if (picture.IsEmpty()) return raw;
  // Sized for all levels at once, since the pointers below must stay valid.
  raw.Resize(int(*BytesFor(TextureFormat::Rgba, picture.width, picture.height, count)));
  auto level = reinterpret_cast<Color32*>(raw.begin());
  std::copy(picture.pixels.begin(), picture.pixels.end(), level);
  // `count` includes the first level, which is already in place.
  for (int width = picture.width, height = picture.height; --count > 0;
       width = std::max(1, width / 2), height = std::max(1, height / 2)) {
    // The levels lie one behind the other without gaps, as UploadWhole and the atlas read them.
    Color32* next = level + size_t(width) * size_t(height);
    Halve(level, width, height, next);
    level = next;
  }
  return raw;
}

// Asks all of them: photos that are missing are taken together, not one after the other.
bool CanPaint(const List<TextureLayer>& layers) {
  return std::count_if(layers.begin(), layers.end(), [](const TextureLayer& layer) {
           // Only textures without a recipe are asked themselves.
           const Texture* pixels = layer.texture && layer.texture->layers.IsEmpty() ? layer.texture.Get() : nullptr;
           return (pixels && !pixels->CanPaintNow()) || !CanPaint(layer.layers);
         }) == 0;
}

// False when pixels take part that are no recipe's.
bool AddRecipe(const List<TextureLayer>& layers, std::string& recipe) {
  // The text serves as a key: equal recipes give equal text. Recipes of textures shown in layers
  // are appended, so a change in one of them changes the key too.
  WriteJson(TypeOf<List<TextureLayer>>(), &layers, recipe);  // but for the other recipes in it
  return std::all_of(layers.begin(), layers.end(), [&](const TextureLayer& layer) {
    if (layer.texture && (layer.texture->layers.IsEmpty() || !AddRecipe(layer.texture->layers, recipe))) return false;
    return AddRecipe(layer.layers, recipe);
  });
}

// Whether a texture without a recipe appears directly or in nested layers.
bool ShowsPixels(const List<TextureLayer>& layers) {
  return std::any_of(layers.begin(), layers.end(), [](const TextureLayer& layer) {
    return (layer.texture && layer.texture->layers.IsEmpty()) || ShowsPixels(layer.layers);
  });
}

using Copies = std::vector<std::unique_ptr<Texture>>;

// Lays the recipes of other textures into this one, so that a worker needs no other. False when it can't be, as with
// pixels that are no recipe's, unless they may be copied.
bool Unfold(List<TextureLayer>& layers, Copies* copies, int depth = 0) {
  // Also ends recipes that show each other in a circle.
  constexpr int kMostDepth = 8;
  return std::all_of(layers.begin(), layers.end(), [=](TextureLayer& layer) {
    if (layer.texture && layer.texture->layers.IsEmpty()) {
      if (!copies) return false;
      // Each copy is held by its own pointer, so its address stays the same while the vector
      // grows. The layers refer to it, so the copies must live as long as they do.
      Texture& copy = *copies->emplace_back(std::make_unique<Texture>());
      copy.SetPicture(layer.texture->Pixels());
      layer.texture = &copy;
    } else if (layer.texture) {
      if (depth >= kMostDepth) return false;
      layer.stamp = Stamp::Group;
      // Taken before the reference is dropped in the next line, because the layers belong to that
      // texture.
      layer.layers = layer.texture->layers;
      layer.texture = {};
    }
    return Unfold(layer.layers, copies, depth + 1);
  });
}

Picture PaintAll(int width, int height, Color background, const List<TextureLayer>& layers) {
  Picture picture(width, height, background);
  for (const TextureLayer& layer : layers) PaintLayer(layer, picture);
  return picture;
}

// By a worker, or by whoever can't wait for it to begin.
struct Painting {
  // Copies all that painting needs, so that the worker never touches the texture, which the main
  // thread may change or drop.
  explicit Painting(const Texture& texture)
      : width(std::clamp(texture.width, 1, kLargest)),
        height(std::clamp(texture.height, 1, kLargest)),
        background(texture.background),
        layers(texture.layers) {}

  // Whoever comes first paints; a second caller waits until that is done.
  void Finish() {
    std::call_once(
        m_Once, [this] { m_Raw = Levels(PaintAll(width, height, background, layers), FullMipCount(width, height)); });
  }
  // Moves the bytes out, so it gives them only once.
  Bytes Take() {
    Finish();
    return std::move(m_Raw);
  }

  int Pixels() const { return width * height; }

  const int width, height;
  const Color background;
  List<TextureLayer> layers;

 private:
  std::once_flag m_Once;
  Bytes m_Raw;
};

// Once a scene is built, or some texture is needed, workers paint those that were loaded, in this order. Most of a
// menu's are on screens that nobody may open, so they don't run far ahead.
class Ahead {
 public:
  Ahead() {
    Scenes::OnBuilt->Add([this] { Begin(); });
  }
  // Only a reference goes into the queue; the recipe is read when its turn comes.
  void Enter(Texture& texture) { m_Loaded.emplace_back(&texture); }

  // None for what hasn't begun: that is up to the caller.
  std::shared_ptr<Painting> Take(const Texture& texture) {
    // Forgetting comes first: it gives back the pixels that the painting counted for, and Begin
    // can use them for the next in line.
    std::shared_ptr<Painting> painting = Forget(texture);
    Begin();
    return painting;
  }

  // Takes the texture out of both the queue and the begun ones. A job that runs already keeps its
  // painting alive by itself.
  std::shared_ptr<Painting> Forget(const Texture& texture) {
    Leave(texture);
    auto node = m_Begun.extract(texture.Id());
    if (!node) return nullptr;
    m_Pixels -= node.mapped().painting->Pixels();
    return node.mapped().painting;
  }

  // Begins with a recipe that shows photos. Those have come late already, so that nobody need wait for it, either.
  bool HasPainted(const Texture& texture) {
    // The first call starts the job, later ones ask whether it is done.
    if (auto begun = m_Begun.find(texture.Id()); begun != m_Begun.end()) return begun->second.job.IsDone();
    auto painting = std::make_shared<Painting>(texture);
    auto copies = std::make_shared<Copies>();
    // What can't be unfolded counts as ready, and Raw then paints it on the spot instead of
    // waiting for a job that never comes.
    if (!Unfold(painting->layers, copies.get())) return true;
    m_Pixels += painting->Pixels();
    // Both end on the main thread, as all that holds objects.
    m_Begun[texture.Id()] = {
        painting, Workers::Run(
                      nullptr, [painting = painting.get()] { painting->Finish(); }, [painting, copies](bool) {})};
    return false;
  }

  void Hurry(const Texture& texture) {
    // A texture still in the queue begins now, even past the limit on pixels.
    if (Leave(texture)) Begin(texture);
    if (auto begun = m_Begun.find(texture.Id()); begun != m_Begun.end()) Workers::Hurry(begun->second.job);
  }

 private:
  // Checked before each start, so the last one may go over it: with textures of 512 by 512,
  // fifteen make 3.93 million and a sixteenth still begins.
  static constexpr int kMostPixels = 4'000'000;
  struct Begun {
    std::shared_ptr<Painting> painting;
    Workers::Job job;
  };

  bool Leave(const Texture& texture) {
    return std::erase_if(m_Loaded, [&](const Ref<Texture>& loaded) { return loaded == &texture; }) > 0;
  }

  void Begin() {
    // References to textures that are gone by now are empty and just dropped.
    for (; !m_Loaded.empty() && m_Pixels < kMostPixels; m_Loaded.pop_front())
      if (m_Loaded.front()) Begin(*m_Loaded.front());
  }
  void Begin(const Texture& texture) {
    if (texture.layers.IsEmpty()) return;
    auto painting = std::make_shared<Painting>(texture);
    // Without copies this refuses recipes that show pixels; those wait for HasPainted.
    if (!Unfold(painting->layers, nullptr)) return;
    m_Pixels += painting->Pixels();
    // The job shares the painting, so Forget may drop it while the worker is busy.
    m_Begun[texture.Id()] = {painting, Workers::RunAhead(Workers::Ahead::Pictures, [painting] { painting->Finish(); })};
  }

  std::deque<Ref<Texture>> m_Loaded;
  // By texture id, with what was begun and not yet taken or forgotten.
  std::unordered_map<int, Begun> m_Begun;
  int m_Pixels = 0;  // of those
};
PerWorld<Ahead> s_Ahead;

// A driven world's clock waits for its pictures.
bool PaintsAhead() { return Window::IsOpen() && !WorldSettings::Current->driven; }

}  // namespace

Texture::Texture() {
  // Layers are filled in after construction, so the queue can't read them yet.
  if (PaintsAhead()) s_Ahead->Enter(*this);
}
Texture::~Texture() = default;

bool Texture::Supports(TextureFormat format) { return DriverSupports(format) || CanUnpack(format); }

Ref<Texture> Texture::Create(int width, int height, TextureFormat format, bool mips, bool) {
  // Sizes out of range and formats that can be neither shown nor unpacked give an empty reference.
  if (width < 1 || height < 1 || width > kLargest || height > kLargest || !Supports(format)) return {};
  Texture* texture = Resources::Make<MadeTexture>();
  texture->width = width;
  texture->height = height;
  texture->m_Format = format;
  texture->m_MipCount = mips ? FullMipCount(width, height) : 1;
  texture->m_Raw.Resize(int(*BytesFor(format, width, height, texture->m_MipCount)));
  // Its bytes are its content; otherwise Raw would paint over them.
  texture->m_IsPainted = true;
  return texture;
}

Ref<Texture> Texture::Create(const Picture& picture, bool mips) {
  Texture* texture = Resources::Make<MadeTexture>();
  texture->SetPicture(picture, mips);
  return texture;
}

bool Texture::LoadRaw(Bytes data) {
  // The data must fit exactly, with all levels. A texture that the driver already has shows it
  // only after Upload.
  if (size_t(data.Count()) != BytesFor(m_Format, width, height, m_MipCount)) return false;
  m_Raw = std::move(data);
  m_IsPainted = true;
  return true;
}

// Const for callers, though the first call may paint and fill in the pixels and the number of
// levels.
const Bytes& Texture::Raw() const {
  if (m_IsPainted) return m_Raw;
  if (auto painting = PaintsAhead() && !layers.IsEmpty() ? s_Ahead->Take(*this) : nullptr) {
    // Waits if the worker is still at it, and paints here if it hasn't begun.
    m_Raw = painting->Take();
    // From the painting's own size, which is clamped and may differ from the fields.
    m_MipCount = FullMipCount(painting->width, painting->height);
    m_IsPainted = true;
  } else {
    Fill(Paint(), true);
  }
  return m_Raw;
}

Picture Texture::Pixels() const {
  if (m_Format != TextureFormat::Rgba || width < 1 || height < 1) return {};
  Picture picture(std::min(width, kLargest), std::min(height, kLargest));
  size_t size = picture.pixels.size() * 4;
  // Raw holds the largest level first, so only the start of it is needed; with too few bytes the
  // picture stays empty.
  if (size_t(Raw().Count()) < size) return {};
  std::memcpy(static_cast<void*>(picture.pixels.data()), m_Raw.begin(), size);
  return picture;
}

bool Texture::CanPaintNow() const {
  if (m_IsPainted) return true;
  if (!CanPaint(layers)) return false;
  // A recipe of plain shapes can always be painted in Raw. One that shows pixels is left to a
  // worker first, and this stays false until it is done.
  return !PaintsAhead() || !ShowsPixels(layers) || s_Ahead->HasPainted(*this);
}

void Texture::PaintSoon() {
  if (PaintsAhead() && !m_IsPainted) s_Ahead->Hurry(*this);
}

// Only marks all rows; the next GpuName sends them.
void Texture::Upload() { m_StaleFrom = 0, m_StaleTo = height; }

void Texture::SetPicture(const Picture& picture, bool mips) {
  // The driver's texture has the old size and format, so a new one is needed. This must be checked
  // before the fields change.
  if (width != picture.width || height != picture.height || m_Format != TextureFormat::Rgba) m_Gpu = {};
  width = picture.width;
  height = picture.height;
  m_Format = TextureFormat::Rgba;
  Fill(picture, mips);
  Upload();
}

void Texture::Fill(const Picture& picture, bool mips) const {
  m_MipCount = mips ? FullMipCount(picture.width, picture.height) : 1;
  m_Raw = Levels(picture, m_MipCount);
  m_IsPainted = true;
}

Picture Texture::Paint() const {
  int wide = std::clamp(width, 1, kLargest), high = std::clamp(height, 1, kLargest);
  // Everything that shapes the result goes into the key: size, background and layers.
  std::string recipe = std::to_string(wide) + "x" + std::to_string(high) + ToJson(background).Str();
  // Pixels without a recipe aren't described by the text, so it can't stand for the picture.
  if (!AddRecipe(layers, recipe)) recipe.clear();
  return MadeOnce<Picture>(recipe, [&] { return PaintAll(wide, high, background, layers); });
}

// Changes part of a painted texture that has one level and plain pixels; anything else throws
// before a byte is written.
void Texture::Write(int x, int y, int columns, int rows, std::span<const uint8_t> data) {
  int bytes = m_Format == TextureFormat::Alpha ? 1 : 4;
  if (x < 0 || y < 0 || columns < 0 || rows < 0 || x + columns > width || y + rows > height ||
      data.size() < size_t(columns) * size_t(rows) * size_t(bytes) || m_MipCount > 1 || !m_IsPainted ||
      (m_Format != TextureFormat::Alpha && m_Format != TextureFormat::Rgba))
    throw ArgumentRangeFault("data");
  size_t row = size_t(columns * bytes);
  // Row by row, since the data is packed tightly while the texture's rows may be wider.
  for (int i = 0; i < rows; ++i)
    std::memcpy(m_Raw.begin() + ((y + i) * width + x) * bytes, data.data() + size_t(i) * row, row);
  // An empty range means that nothing waits. Otherwise the range grows to hold both: rows 10 to 14
  // and then 30 to 32 upload as 10 to 32.
  bool isFresh = m_StaleFrom >= m_StaleTo;
  m_StaleFrom = isFresh ? y : std::min(m_StaleFrom, y);
  m_StaleTo = isFresh ? y + rows : std::max(m_StaleTo, y + rows);
}

uint32_t Texture::GpuName() {
  // First of all, because painting decides the number of levels used below.
  const Bytes& raw = Raw();
  if (raw.IsEmpty()) return 0;
  if (m_Gpu && m_StaleFrom >= m_StaleTo) return m_Gpu;
  const bool isNew = !m_Gpu;
  if (isNew) m_Gpu = GpuThread::New(GpuKind::Texture);
  // Only a single level of plain pixels can be renewed in part; smaller levels would no longer
  // match, and packed formats aren't stored in plain rows.
  if (isNew || m_MipCount > 1 || (m_Format != TextureFormat::Alpha && m_Format != TextureFormat::Rgba))
    UploadWhole();
  else
    UploadRows();
  m_StaleFrom = m_StaleTo = 0;
  return m_Gpu;
}

void Texture::UploadRows() {
  const bool isAlpha = m_Format == TextureFormat::Alpha;
  const int row = width * (isAlpha ? 1 : 4), rows = m_StaleTo - m_StaleFrom;
  // Everything is captured by value, since the texture may change or go before the job runs.
  GpuThread::Add([texture = uint32_t(m_Gpu), format = isAlpha ? GL_RED : GL_RGBA, from = m_StaleFrom, width = width,
                  rows, data = GpuThread::Copy(m_Raw.begin() + m_StaleFrom * row, size_t(rows * row))] {
    glBindTexture(GL_TEXTURE_2D, texture);
    // Rows are packed without padding, and an alpha texture 5 pixels wide has rows of 5 bytes.
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glTexSubImage2D(GL_TEXTURE_2D, 0, 0, from, width, rows, uint32_t(format), GL_UNSIGNED_BYTE, data);
  });
}

void Texture::UploadWhole() {
  GpuThread::Add([texture = uint32_t(m_Gpu)] {
    glBindTexture(GL_TEXTURE_2D, texture);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
  });
  // Asked before the jobs are queued, because the first question about extensions itself waits for
  // the GPU thread.
  const bool isKnown = DriverSupports(m_Format);
  const size_t whole = size_t(m_Raw.Count());
  // Small textures are copied, so that this returns at once; large ones are read in place, and the
  // last line waits for that.
  const bool isCopied = whole < kDearToCopy;
  const uint8_t* data = isCopied ? GpuThread::Copy(m_Raw.begin(), whole) : m_Raw.begin();
  for (int level = 0; level < m_MipCount; ++level) {
    int wide = std::max(1, width >> level), high = std::max(1, height >> level);
    size_t size = *BytesFor(m_Format, wide, high, 1);
    GpuThread::Add([=, format = m_Format] {
      if (format == TextureFormat::Alpha)
        glTexImage2D(GL_TEXTURE_2D, level, GL_R8, wide, high, 0, GL_RED, GL_UNSIGNED_BYTE, data);
      else if (format == TextureFormat::Rgba)
        glTexImage2D(GL_TEXTURE_2D, level, GL_RGBA8, wide, high, 0, GL_RGBA, GL_UNSIGNED_BYTE, data);
      else if (isKnown)
        glCompressedTexImage2D(GL_TEXTURE_2D, level, DriverFormat(format), wide, high, 0, int(size), data);
      else
        glTexImage2D(GL_TEXTURE_2D, level, GL_RGBA8, wide, high, 0, GL_RGBA, GL_UNSIGNED_BYTE,
                     Unpack(format, wide, high, data).data());
    });
    data += size;
  }
  SetSampling();
  // An empty job that is waited for: when it has run, those before it have read m_Raw, which may
  // change again.
  if (!isCopied) GpuThread::Do([] {});
}

void Texture::SetSampling() const {
  GpuThread::Add([most = m_MipCount - 1 + m_DriverMips, near = smooth ? GL_LINEAR : GL_NEAREST,
                  wrap = repeat ? GL_REPEAT : GL_CLAMP_TO_EDGE] {
    // Tells the driver how many levels there are; with levels missing below the limit, filtering
    // across them wouldn't work.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, most);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, near);
    // The filter between levels is only used when there is more than one.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, most > 0 ? GL_LINEAR_MIPMAP_LINEAR : near);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, wrap);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, wrap);
  });
}

// A recipe can be painted again.
void Texture::Shrink() {
  // Without layers the pixels couldn't be made again, so they stay.
  if (layers.IsEmpty()) return;
  // A painting under way is dropped too, or its pixels would go on counting against the limit.
  if (PaintsAhead()) s_Ahead->Forget(*this);
  m_Raw = {};
  m_Gpu = {};
  m_IsPainted = false;
}

// ---- Render textures

namespace {

PerWorld<List<Ref<RenderTexture>>> s_Free;

}  // namespace

// Reuses a returned texture of exactly this size, which still shows what was last drawn on it.
Ref<RenderTexture> RenderTexture::Take(int width, int height) {
  auto& free = *s_Free;
  for (int i = 0; i < free.Count(); ++i)
    if (free[i] && free[i]->width == width && free[i]->height == height) {
      Ref<RenderTexture> texture = free[i];
      free.RemoveAt(i);
      return texture;
    }
  if (width < 1 || height < 1 || width > kLargest || height > kLargest) return {};
  RenderTexture* texture = Resources::Make<RenderTexture>();
  texture->width = width;
  texture->height = height;
  // There is no recipe to paint, so Raw just returns its empty bytes.
  texture->m_IsPainted = true;
  return texture;
}

void RenderTexture::Return(const Ref<RenderTexture>& texture) {
  auto& free = *s_Free;
  // Held twice, the same texture could be given to two takers at once.
  if (!texture || free.Contains(texture)) return;
  free.Add(texture);
  // A few sizes come again and again; the others go.
  if (free.Count() > 8) {
    Ref<RenderTexture> oldest = free.First();
    free.RemoveAt(0);
    Resources::Unload(oldest);
  }
}

uint32_t RenderTexture::GpuName() {
  // The storage is made once and its size is fixed from then on, so width, height and m_DriverMips
  // must be set before.
  if (!m_Gpu) {
    m_Gpu = GpuThread::New(GpuKind::Texture);
    GpuThread::Add([texture = uint32_t(m_Gpu), width = width, height = height, levels = 1 + m_DriverMips] {
      glBindTexture(GL_TEXTURE_2D, texture);
      glTexStorage2D(GL_TEXTURE_2D, levels, GL_RGBA8, width, height);
    });
    SetSampling();
  }
  return m_Gpu;
}

void RenderTexture::Write(int x, int y, int columns, int rows, std::span<const uint8_t> data) {
  size_t size = size_t(columns) * size_t(rows) * 4;
  if (x < 0 || y < 0 || columns < 0 || rows < 0 || x + columns > width || y + rows > height || data.size() < size)
    throw ArgumentRangeFault("data");
  if (!Window::IsOpen()) return;
  // GpuName runs while the captures are made, so the job that creates the storage is queued ahead
  // of this one.
  GpuThread::Add([=, texture = GpuName(), copy = GpuThread::Copy(data.data(), size)] {
    glBindTexture(GL_TEXTURE_2D, texture);
    glTexSubImage2D(GL_TEXTURE_2D, 0, x, y, columns, rows, GL_RGBA, GL_UNSIGNED_BYTE, copy);
  });
}

}  // namespace engine
