/*
 * Opens font files, puts their glyphs into the glyph atlas and finds the file or the emoji picture
 * that shows a character. A Font opens its files one by one as characters ask for them; a FontFace
 * pairs a FreeType face for drawing with a HarfBuzz font for shaping. Workers may draw common
 * letters ahead, and GlyphAt takes those where it can and loads the others itself.
 */
#include "engine/text/Font.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_MODULE_H
#include FT_OUTLINE_H
#include <hb-ot.h>
#include <utf8proc.h>

#include <mutex>

#include "engine/base/Format.h"
#include "engine/base/Json.h"
#include "engine/base/Letters.h"
#include "engine/base/Log.h"
#include "engine/text/GlyphDrawing.h"
#include "engine/world/Device.h"
#include "engine/world/Resources.h"
#include "engine/world/Workers.h"
#include "engine/world/WorldSettings.h"

namespace engine {

REGISTER(Font);

namespace {

constexpr const char *kFolder = "/usr/share/fonts/truetype/noto/", *kPackage = "fonts-noto-core";

// Each thread needs its own.
struct Library {
  Library() {
    FT_Init_FreeType(&library);
    int spread = int(GlyphAtlas::kSpread);
    for (const char* module : {"sdf", "bsdf"}) FT_Property_Set(library, module, "spread", &spread);
  }
  ~Library() { FT_Done_FreeType(library); }

  FT_Face Open(const std::filesystem::path& file) const {
    FT_Face face = nullptr;
    if (FT_New_Face(library, file.c_str(), 0, &face) != 0) return nullptr;
    FT_Set_Pixel_Sizes(face, 0, uint32_t(GlyphAtlas::kSize));
    return face;
  }

  FT_Library library = nullptr;
};
PerWorld<std::shared_ptr<Library>> s_Library;

constexpr int kLoadFlags = FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP;

// Some letters, drawn by a worker or by whoever can't wait for it to begin.
class Letters {
 public:
  Letters(std::filesystem::path file, float round, std::vector<uint32_t> indices)
      : m_File(std::move(file)), m_Round(round), m_Indices(std::move(indices)) {}

  // Whoever comes first draws, and the other waits in call_once until all the letters are there.
  void Draw() {
    std::call_once(m_Once, [this] {
      Library own;
      FT_Face face = own.Open(m_File);
      for (uint32_t index : m_Indices) {
        Letter& letter = m_Drawn[index];
        // A letter that fails below stays an empty bitmap, so SlotOf has something to give for it.
        letter.slot.format = FT_GLYPH_FORMAT_BITMAP;
        if (!face || FT_Load_Glyph(face, index, kLoadFlags) != 0 || !DrawGlyph(*face->glyph, m_Round)) continue;
        const FT_Bitmap& bitmap = face->glyph->bitmap;
        letter.slot = *face->glyph;
        letter.pixels.assign(bitmap.buffer, bitmap.buffer + size_t(bitmap.rows) * size_t(bitmap.pitch));
        // The copied slot still points into the face's buffer, which goes with the library at the
        // end of this function.
        letter.slot.bitmap.buffer = letter.pixels.data();
      }
    });
  }
  FT_GlyphSlot SlotOf(uint32_t index) {
    Draw();
    return &m_Drawn.at(index).slot;
  }

 private:
  struct Letter {
    FT_GlyphSlotRec slot{};
    std::vector<uint8_t> pixels;
  };
  const std::filesystem::path m_File;
  const float m_Round;
  const std::vector<uint32_t> m_Indices;
  std::once_flag m_Once;
  std::unordered_map<uint32_t, Letter> m_Drawn;
};

// A face holds those that every screen needs.
using LettersAhead = std::unordered_map<uint32_t, std::shared_ptr<Letters>>;

// Gives the letters from '!' to '~' to workers in batches of 8: 94 characters make 12 jobs, the
// last with the 6 from 'y' to '~'.
void DrawAhead(FT_Face face, const std::filesystem::path& file, float round) {
  constexpr char kFirst = '!', kLast = '~', kAtOnce = 8;
  auto ahead = std::make_unique<LettersAhead>();
  for (int from = kFirst; from <= kLast; from += kAtOnce) {
    std::vector<uint32_t> indices;
    for (int letter = from; letter < std::min(from + kAtOnce, kLast + 1); ++letter)
      if (uint32_t index = FT_Get_Char_Index(face, uint32_t(letter))) indices.push_back(index);
    auto letters = std::make_shared<Letters>(file, round, indices);
    for (uint32_t index : indices) (*ahead)[index] = letters;
    // The job shares the batch, so the face may close before it has run.
    Workers::Run(nullptr, [letters] { letters->Draw(); });
  }
  // FT_Done_Face calls this function, which frees the map.
  face->generic = {ahead.release(),
                   [](void* face) { delete static_cast<LettersAhead*>(static_cast<FT_Face>(face)->generic.data); }};
}

// None for other letters.
FT_GlyphSlot DrawnAhead(FT_Face face, uint32_t index) {
  auto ahead = static_cast<LettersAhead*>(face->generic.data);
  if (!ahead || !ahead->contains(index)) return nullptr;
  return ahead->at(index)->SlotOf(index);
}

// Letters of a file that has only thin ones would be lost among the others.
void MakeBold(FT_Face face) {
  if (face->style_flags & FT_STYLE_FLAG_BOLD) return;
  // In 64ths of a pixel, a 32nd of the size: at 32 pixels it would be 64, one pixel. The outline
  // grows to the right and upwards, so half of that is taken back to keep it centred.
  constexpr auto kMore = FT_Pos(GlyphAtlas::kSize * 64 / 32);
  FT_Outline_Embolden(&face->glyph->outline, kMore);
  FT_Outline_Translate(&face->glyph->outline, -kMore / 2, -kMore / 2);
}

// A driven world's clock waits for each letter.
bool DrawsAhead() { return Device::HasGraphics() && !WorldSettings::Current->driven; }

}  // namespace

std::unique_ptr<FontFace> FontFace::Open(const std::filesystem::path& file, float round) {
  if (!*s_Library) *s_Library = std::make_shared<Library>();
  std::unique_ptr<FontFace> face(new FontFace);
  // Keeps the library alive as long as the face, since FT_Done_FreeType would close the face too.
  face->m_Library = *s_Library;
  face->m_Outlines = (*s_Library)->Open(file);
  if (!face->m_Outlines) return nullptr;
  // Only the file that most texts are written in has round corners.
  if (round > 0 && DrawsAhead()) DrawAhead(face->m_Outlines, file, round);
  hb_blob_t* blob = hb_blob_create_from_file(file.c_str());
  hb_face_t* shapes = hb_face_create(blob, 0);
  face->m_Shaper = hb_font_create(shapes);
  // A font with 1000 units per em gives 0.001; max keeps out a division by zero.
  face->m_Unit = 1 / float(std::max(hb_face_get_upem(shapes), 1u));
  face->m_Round = round;
  // The shaper holds its own references, so these can go.
  hb_face_destroy(shapes);
  hb_blob_destroy(blob);
  return face;
}

FontFace::~FontFace() {
  hb_font_destroy(m_Shaper);
  FT_Done_Face(m_Outlines);
}

bool FontFace::Has(uint32_t character) const { return FT_Get_Char_Index(m_Outlines, character) != 0; }

// Loads an index once and then gives the stored glyph. One that can't be loaded keeps its default
// Glyph and isn't tried again.
const Glyph& FontFace::GlyphAt(uint32_t index) const {
  auto [found, isNew] = m_Glyphs.try_emplace(index);
  if (!isNew) return found->second;
  FT_GlyphSlot slot = DrawnAhead(m_Outlines, index);
  if (!slot && FT_Load_Glyph(m_Outlines, index, kLoadFlags) == 0) {
    MakeBold(m_Outlines);
    slot = m_Outlines->glyph;
  }
  if (slot) found->second = GlyphAtlas::Current->Add(*slot, m_Round);
  return found->second;
}

void Font::OnLoaded() {
  for (const auto& [path, characters] : emoji) {
    auto rest = reinterpret_cast<const utf8proc_uint8_t*>(characters.View().data());
    utf8proc_int32_t character;
    for (int left = characters.Size(), length; left > 0; rest += length, left -= length) {
      // A broken sequence gives a negative length; a step of one byte keeps the loop moving
      // forward.
      length = std::max(int(utf8proc_iterate(rest, left, &character)), 1);
      m_Emoji[uint32_t(character)] = path;
    }
  }
  // Opening the first file sets the workers to drawing before a text asks for its letters.
  if (DrawsAhead()) FaceFor('A');
}

Ref<Font> Font::Usual() { return Resources::Load<Font>("Fonts/Default"); }

// Tries the files in order and opens them only as far as needed. If none has the character, the
// first face is given, which may be null, so the caller must still ask Has.
const FontFace* Font::FaceFor(uint32_t character) {
  const int rare = IsPicture(character) ? 0 : rareFiles.Count();  // which have no emoji
  for (size_t i = 0; i < size_t(files.Count() + spareFiles.Count() + rare); ++i)
    if (const FontFace* face = FaceAt(i); face && face->Has(character)) return face;
  return m_Faces.empty() ? nullptr : m_Faces[0].get();
}

// place may be at most m_Faces.size(), since a new face goes to the end; FaceFor counts up from 0.
// With 2 files and 1 spare, place 2 is spareFiles[0] and place 3 is rareFiles[0]. A file that
// doesn't open leaves a null entry and isn't tried again.
const FontFace* Font::FaceAt(size_t place) {
  if (place < m_Faces.size()) return m_Faces[place].get();
  const int spare = int(place) - files.Count(), rare = spare - spareFiles.Count();
  const bool isSpare = spare >= 0 && rare < 0;
  const Text& file = isSpare ? spareFiles[spare] : rare < 0 ? files[int(place)] : rareFiles[rare];
  std::string path = isSpare ? file.Str() : kFolder + file.Str() + ".ttf";
  m_Faces.push_back(FontFace::Open(path, place == 0 ? round : 0));
  // exchange stands last, so only a real complaint sets the flag; a spare file that doesn't open
  // is passed over in silence.
  if (!m_Faces.back() && !isSpare && !std::exchange(m_HasComplained, true))
    Log::Error(Format("There is no font \"{0}\". The package {1} has the game's letters.", file, kPackage));
  return m_Faces.back().get();
}

// A listed picture goes first, then a font that has the character, which gives none here, and
// otherEmoji comes only where neither does. 'A' already returns at the first test.
Ref<Sprite> Font::EmojiFor(uint32_t character) {
  constexpr uint32_t kFirst = 0x203C, kFirstPicture = 0x1F000, kLastPicture = 0x1FAFF;
  if (character < kFirst || m_Emoji.empty()) return {};
  if (auto found = m_Emoji.find(character); found != m_Emoji.end()) return Resources::Load<Sprite>(found->second);
  if ((character < kFirstPicture || character > kLastPicture) && !IsPicture(character)) return {};
  const FontFace* face = FaceFor(character);
  return face && face->Has(character) ? Ref<Sprite>() : Resources::Load<Sprite>(otherEmoji);
}

}  // namespace engine
