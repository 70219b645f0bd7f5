/*
 * Follows textures from their bytes to the screen: decoding of whole and damaged files, sizes of
 * packed formats, painted recipes, the atlas and writing into a part of a texture. The decoding
 * tests need no world and judge the returned Picture. Those on TextureTest compare what Raw gives,
 * while those on PictureWorld put a sprite before a camera, run a frame and read pixels from the
 * saved picture. There the camera stands one unit away with a view of 90 degrees, which fixes how
 * texels map to the screen.
 */
#include "engine/graphics/Texture.h"
#include "engine/graphics/TextureRecipe.h"

#include <sanitizer/allocator_interface.h>

#include <fstream>
#include <random>

#include "engine/graphics/Camera.h"
#include "engine/graphics/SpriteRenderer.h"
#include "engine/graphics/TextureFormats.h"
#include "engine/graphics/Window.h"
#include "engine/world/Resources.h"
#include "support/PictureWorld.h"

namespace engine {
namespace {

TEST(Picture, SurvivesPng) {
  Picture picture(3, 2, Color32(10, 20, 30, 40));
  // One odd pixel in a corner, so that a flipped or mirrored result would not compare equal.
  picture.At(0, 0) = Color32(255, 0, 0);
  Bytes png = picture.ToPng();
  auto read = DecodePicture({png.begin(), png.end()});
  ASSERT_TRUE(read);
  EXPECT_EQ(read->pixels, picture.pixels);

  EXPECT_FALSE(DecodePicture({}));
  // Twenty bytes end within the header: 8 of signature, 8 for the chunk's length and type and 4 of
  // width, with the height cut off.
  EXPECT_FALSE(DecodePicture({png.begin(), png.begin() + 20}));
  // A header that promises more than anyone wants is refused before a byte is unpacked.
  for (int at : {16, 20}) {
    // Width starts at byte 16 and height at byte 20, both with the highest byte first. Setting the
    // lower two bytes to 0x10 and 0x01 makes the side 0x1001, or 4097.
    Bytes huge = png;
    huge[at + 2] = 0x10, huge[at + 3] = 0x01;
    EXPECT_FALSE(DecodePicture({huge.begin(), huge.end()}));
  }
}

// 16 x 16, red above blue.
std::vector<uint8_t> SmallJpeg() {
  // The path is relative to the working directory. If the file isn't found the result is empty,
  // and the test stops at its first ASSERT.
  std::ifstream file("tests/content/RedAboveBlue.jpg", std::ios::binary);
  return {std::istreambuf_iterator<char>(file), {}};
}

TEST(Picture, ReadsJpegAndSurvivesItsDamage) {
  const std::vector<uint8_t> whole = SmallJpeg();
  auto read = DecodePicture(whole);
  ASSERT_TRUE(read);
  // Rows count from the bottom, so y = 14 lies in the upper, red half. The margins allow for
  // JPEG's losses.
  EXPECT_TRUE(read->At(3, 14).r > 240 && read->At(3, 14).b < 15 && read->At(3, 14).a == 255);
  EXPECT_TRUE(read->At(3, 1).b > 240 && read->At(3, 1).r < 15);

  std::vector<uint8_t> tables{0xFF, 0xD8, 0xFF, 0xC4, 0x00, 0x13, 0x13};  // with more codes than there can be
  // Fills up to 23 bytes: the 7 above and 16 counts of 255, though a code of one bit has room for
  // two.
  tables.resize(23, 0xFF);
  EXPECT_FALSE(DecodePicture(tables));
  // Goes through the beginnings that lack at least five bytes of the file. The sum on the left
  // keeps the unsigned size from wrapping, as a subtraction could.
  for (size_t size = 0; size + 4 < whole.size(); ++size) EXPECT_FALSE(DecodePicture(std::span(whole).first(size)));
  // A fixed seed makes a failure repeat itself.
  std::mt19937 random(1);
  for (int i = 0; i < 3'000; ++i) {
    std::vector<uint8_t> bytes = whole;
    // The remainder is 0 to 3 and the loop includes zero, so one to four bytes are overwritten.
    // Whether the result still decodes doesn't matter here; it must just not crash or trip a
    // sanitizer.
    for (int changes = int(random() % 4); changes >= 0; --changes) bytes[random() % bytes.size()] = uint8_t(random());
    DecodePicture(bytes);
  }
}

#if __has_feature(address_sanitizer)
TEST(Picture, ReservesLittleForASmallFile) {
  // Static, because the hooks are plain function pointers and can't capture anything.
  static std::atomic<size_t> s_Largest;
  __sanitizer_install_malloc_and_free_hooks(
      [](const volatile void*, size_t size) { s_Largest = std::max<size_t>(s_Largest, size); },
      [](const volatile void*) {});
  const Bytes png = Picture(3, 2).ToPng();
  Bytes longChunk = png, manyPixels = png;
  // Byte 33 follows the signature (8) and the header chunk (25), so it is the highest byte of the
  // next chunk's length, which now claims over a billion bytes.
  longChunk[33] = 0x3F;
  // Turns 3 x 2 into 3843 x 3842, nearly 15 million pixels, which a file this small can't hold.
  manyPixels[18] = manyPixels[22] = 0x0F;
  for (const Bytes& bytes : {longChunk, manyPixels}) EXPECT_FALSE(DecodePicture({bytes.begin(), bytes.end()}));
  EXPECT_LT(s_Largest, 1'000'000u);

  // Has to come after the limit was checked, as these pixels alone take 16 MB.
  Bytes flat = Picture(2048, 2048).ToPng();
  EXPECT_TRUE(DecodePicture({flat.begin(), flat.end()})) << "however well it packs";
}
#endif

using TextureTest = TestWorld;

TEST_F(TextureTest, OnlyContentGoesIntoTheAtlas) {
  Ref<Texture> avatar = Texture::Create(Picture(64, 64));
  EXPECT_TRUE(Sprite::FromTexture(avatar)->Where().texture == avatar.Get());
  Ref<Sprite> star = Resources::Load<Sprite>("Sprites/Star");
  EXPECT_TRUE(star->Where().texture != star->texture.Get());
}

TEST_F(TextureTest, TakesOnlyTheRightCountOfBytes) {
  // The counts come from whole blocks and, with mips, from the sum of the levels. Rgba at 4 x 4
  // has 16 + 4 + 1 pixels of 4 bytes, which is 84. Bc1 at 5 x 4 needs two blocks of 8 bytes, and
  // Bc3 at 8 x 8 has 4 + 1 + 1 + 1 blocks of 16, which is 112.
  struct {
    TextureFormat format;
    int width, height;
    bool mips;
    int bytes;
  } cases[] = {{TextureFormat::Rgba, 5, 3, false, 60},      {TextureFormat::Rgba, 4, 4, true, 84},
               {TextureFormat::Bc1, 5, 4, false, 16},       {TextureFormat::Bc3, 8, 8, true, 112},
               {TextureFormat::Etc2Alpha, 9, 4, false, 48}, {TextureFormat::Etc1, 4, 4, false, 8}};
  for (const auto& c : cases) {
    Ref<Texture> texture = Texture::Create(c.width, c.height, c.format, c.mips);
    ASSERT_TRUE(texture) << int(c.format);
    EXPECT_FALSE(texture->LoadRaw(Bytes(std::vector<uint8_t>(size_t(c.bytes - 1)))));
    Bytes data(std::vector<uint8_t>(size_t(c.bytes), 7));
    EXPECT_TRUE(texture->LoadRaw(data));
    EXPECT_EQ(texture->Raw(), data);
  }
  // From 512 down to 1 by halves makes ten levels.
  EXPECT_EQ(Texture::Create(512, 512, TextureFormat::Bc1, true)->MipCount(), 10);
  for (auto format : {TextureFormat::Pvrtc4, TextureFormat(25), TextureFormat(-1)})
    EXPECT_FALSE(Texture::Create(8, 8, format));
  EXPECT_FALSE(Texture::Create(0, 8));
  EXPECT_FALSE(Texture::Create(1 << 20, 8));
}

TEST_F(TextureTest, RecipesPaintTheirLayers) {
  Texture texture;
  texture.width = 64, texture.height = 32;
  texture.background = Color::Blue();
  TextureLayer box;
  box.stamp = Stamp::Box;
  box.size = {0.5f, 0.5f};
  box.position = {0.25f, 0.5f};
  box.color = Color::Red();
  texture.layers = {box};
  auto pixels = reinterpret_cast<const Color32*>(texture.Raw().begin());
  // The index is y * 64 + x. This pixel is at the box's own position, 0.25 * 64 = 16 and 0.5 * 32
  // = 16; the next two are 32 columns and 14 rows away, where the background must remain.
  EXPECT_EQ(pixels[16 * 64 + 16], Color32(255, 0, 0));
  EXPECT_EQ(pixels[16 * 64 + 48], Color32(0, 0, 255));
  EXPECT_EQ(pixels[2 * 64 + 16], Color32(0, 0, 255));
}

// Whoever needs it first, and however early: recipes within recipes, too.
TEST_F(TextureTest, WorkersPaintAheadWhatIsPaintedAtNeed) {
  for (const char* path : {"Textures/Emotes/Face", "Textures/Powers/Icons/heal_tower"}) {
    const Bytes atNeed = Resources::Load<Texture>(path)->Raw();
    World slow(Settings());
    // The calls below name no world; until the end of this round they work on the second one.
    World::Use use(slow);
    ASSERT_TRUE(Window::Open({.isHidden = true}));
    WorldSettings::Current->driven = false;
    Ref<Texture> ahead = Resources::Load<Texture>(path);
    EXPECT_EQ(ahead->Raw(), atNeed) << path;
    ahead->Shrink();
    EXPECT_EQ(ahead->Raw(), atNeed) << path;
  }
}

// The same blocks by the driver and by hand.
TEST_F(PictureWorld, UnpackedBlocksLookLikeTheDriversOwn) {
  Camera* camera = Add<Camera>();
  camera->GetTransform()->SetPosition({0, 0, -1});
  camera->fieldOfView = 90;
  SpriteRenderer* renderer = Add<SpriteRenderer>();
  uint8_t block[16] = {200, 40, 0x12, 0x34, 0x56, 0x78, 0x9A, 0xBC, 0x1F, 0xF8, 0x85, 0x2A, 0x1B, 0xE4, 0x72, 0x0D};
  for (auto format : {TextureFormat::Bc1, TextureFormat::Bc3, TextureFormat::Bc4, TextureFormat::Bc5}) {
    // Bc3 stores 8 bytes of alpha before its 8 bytes of colour. Bc1 has the colour alone, so it
    // starts at the second half.
    const uint8_t* data = format == TextureFormat::Bc1 ? block + 8 : block;
    Ref<Texture> packed = Texture::Create(4, 4, format);
    packed->LoadRaw(Bytes(data, data + packed->Raw().Count()));
    Picture byHand(4, 4);
    byHand.pixels = Unpack(format, 4, 4, data);
    Picture pictures[2];
    for (int i = 0; i < 2; ++i) {
      Ref<Texture> texture = i ? Texture::Create(byHand, false) : packed;
      // Without smoothing, neighbouring texels don't blend into the pixels that are compared.
      texture->smooth = false;
      renderer->sprite = Sprite::FromTexture(texture, Vector2(0.5f), 4);
      Frame();
      pictures[i] = Save("blocks-" + std::to_string(int(format)) + (i ? "-by-hand" : ""));
    }
    for (int i = 0; i < 16; ++i) {
      int x = 320 - 180 + 45 + i % 4 * 90, y = 45 + i / 4 * 90;
      Color32 a = pictures[0].At(x, y), b = pictures[1].At(x, y);
      for (int difference : {a.r - b.r, a.g - b.g, a.b - b.b})
        EXPECT_LE(std::abs(difference), 4) << int(format) << " at " << i % 4 << ", " << i / 4;
    }
  }
}

// As an atlas of glyphs grows, and as the frames of a video follow each other.
TEST_F(PictureWorld, WhatIsWrittenShowsInTheNextPicture) {
  Camera* camera = Add<Camera>();
  camera->GetTransform()->SetPosition({0, 0, -1});
  camera->fieldOfView = 90;
  Ref<Texture> atlas = Texture::Create(300, 300, TextureFormat::Alpha);
  Ref<RenderTexture> video = RenderTexture::Take(300, 300);
  SpriteRenderer* renderer = Add<SpriteRenderer>();
  auto shown = [&](Ref<Texture> texture, int x, int y) {
    renderer->sprite = Sprite::FromTexture(texture, {0, 0}, 300);
    Frame();
    // The view is two units high, so a unit takes 180 pixels, and the sprite's lower left corner
    // is at the centre of the screen. Texel (50, 200) is thus found at (350, 300).
    return Save("written").At(320 + x * 180 / 300, 180 + y * 180 / 300);
  };
  EXPECT_EQ(shown(atlas, 50, 200).r, 0);
  std::vector<uint8_t> glyph(100 * 50, 255), frame(300 * 300 * 4, 200);
  // Covers x from 20 to 119 and y from 180 to 229: (50, 200) is inside, (50, 100) is not.
  atlas->Write(20, 180, 100, 50, glyph);
  EXPECT_EQ(shown(atlas, 50, 200).r, 255);
  EXPECT_EQ(shown(atlas, 50, 100).r, 0);
  EXPECT_EQ(atlas->Raw()[200 * 300 + 50], 255);
  // The bytes would suffice, but 250 + 100 reaches past the width of 300. The later throw is the
  // other case: the place fits, but 5,000 bytes are given for 360,000.
  EXPECT_THROW(atlas->Write(250, 0, 100, 50, glyph), ArgumentRangeFault);
  video->Write(0, 0, 300, 300, frame);
  EXPECT_GT(shown(video, 150, 150).g, 150);
  EXPECT_THROW(video->Write(0, 0, 300, 300, glyph), ArgumentRangeFault);

  RenderTexture::Return(video);
  // A returned texture is handed out again for its own size, and just once.
  EXPECT_NE(RenderTexture::Take(200, 300), video);
  EXPECT_EQ(RenderTexture::Take(300, 300), video);
  EXPECT_NE(RenderTexture::Take(300, 300), video);
}

}  // namespace
}  // namespace engine
