#include "engine/text/Font.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_MODULE_H
#include <hb-ot.h>
#include <utf8proc.h>

#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/world/Device.h"
#include "engine/world/Resources.h"
#include "engine/world/WorldSettings.h"

namespace engine {

REGISTER(Font);

namespace {

constexpr const char* kFolder = "/usr/share/fonts/truetype/noto/";

struct Library {
  Library() {
    FT_Init_FreeType(&library);
    int spread = int(GlyphAtlas::kSpread);
    for (const char* module : {"sdf", "bsdf"}) FT_Property_Set(library, module, "spread", &spread);
  }
  ~Library() { FT_Done_FreeType(library); }
  FT_Library library = nullptr;
};
PerWorld<std::shared_ptr<Library>> s_Library;

}  // namespace

std::unique_ptr<FontFace> FontFace::Open(const std::filesystem::path& file, float round) {
  if (!*s_Library) *s_Library = std::make_shared<Library>();
  std::unique_ptr<FontFace> face(new FontFace);
  face->m_Library = *s_Library;
  if (FT_New_Face((*s_Library)->library, file.c_str(), 0, &face->m_Outlines) != 0) return nullptr;
  FT_Set_Pixel_Sizes(face->m_Outlines, 0, uint32_t(GlyphAtlas::kSize));
  hb_blob_t* blob = hb_blob_create_from_file(file.c_str());
  hb_face_t* shapes = hb_face_create(blob, 0);
  face->m_Shaper = hb_font_create(shapes);
  face->m_Unit = 1 / float(std::max(hb_face_get_upem(shapes), 1u));
  face->m_Round = round;
  hb_face_destroy(shapes);
  hb_blob_destroy(blob);
  return face;
}

FontFace::~FontFace() {
  hb_font_destroy(m_Shaper);
  FT_Done_Face(m_Outlines);
}

bool FontFace::Has(uint32_t character) const { return FT_Get_Char_Index(m_Outlines, character) != 0; }

const Glyph& FontFace::GlyphAt(uint32_t index) const {
  auto [found, isNew] = m_Glyphs.try_emplace(index);
  if (isNew && FT_Load_Glyph(m_Outlines, index, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) == 0)
    found->second = GlyphAtlas::Current->Add(*m_Outlines->glyph, m_Round);
  return found->second;
}

// Those that every screen needs are drawn while the game loads. A driven world's clock waits for each.
void Font::OnLoaded() {
  for (const auto& [path, characters] : emoji) {
    auto rest = reinterpret_cast<const utf8proc_uint8_t*>(characters.View().data());
    utf8proc_int32_t character;
    for (int left = characters.Size(), length; left > 0; rest += length, left -= length) {
      length = std::max(int(utf8proc_iterate(rest, left, &character)), 1);
      m_Emoji[uint32_t(character)] = path;
    }
  }
  if (!Device::HasGraphics() || WorldSettings::Current->driven) return;
  for (uint32_t character = '!', index = 0; character <= '~'; ++character)
    if (const FontFace* face = FaceFor(character); face && hb_font_get_nominal_glyph(face->Shaper(), character, &index))
      face->GlyphAt(index);
}

Ref<Font> Font::Usual() { return Resources::Load<Font>("Fonts/Default"); }

const FontFace* Font::FaceFor(uint32_t character) {
  for (int i = 0, own = files.Count(); i < own + spareFiles.Count(); ++i) {
    if (i == int(m_Faces.size())) {
      std::string path = i < own ? kFolder + files[i].Str() + ".ttf" : spareFiles[i - own].Str();
      m_Faces.push_back(FontFace::Open(path, i == 0 ? round : 0));
      if (!m_Faces.back() && i < own) Log::Error("There is no font \"" + files[i] + "\".");
    }
    const FontFace* face = m_Faces[size_t(i)].get();
    if (face && face->Has(character)) return face;
  }
  return m_Faces.empty() ? nullptr : m_Faces[0].get();
}

Ref<Sprite> Font::EmojiFor(uint32_t character) {
  constexpr uint32_t kFirst = 0x203C, kFirstPicture = 0x1F000, kLastPicture = 0x1FAFF;
  if (character < kFirst || m_Emoji.empty()) return {};
  if (auto found = m_Emoji.find(character); found != m_Emoji.end()) return Resources::Load<Sprite>(found->second);
  if (character < kFirstPicture || character > kLastPicture) return {};
  const FontFace* face = FaceFor(character);
  return face && face->Has(character) ? Ref<Sprite>() : Resources::Load<Sprite>(otherEmoji);
}

}  // namespace engine
