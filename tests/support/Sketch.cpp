/*
 * Draws colliders in software, with parallel rays and a depth for each pixel. `Draw` first fills a
 * picture with the floor, then `DrawTube` paints each chosen collider wherever it is nearer than
 * what is there. The pictures stay in memory until the destructor joins them into one PNG.
 */
#include "support/Sketch.h"

#include <filesystem>

#include "engine/world/Scenes.h"

#define STB_IMAGE_WRITE_IMPLEMENTATION
#define STB_IMAGE_WRITE_STATIC
#pragma clang diagnostic push
#pragma clang diagnostic ignored "-Wunused-function"
#include <stb/stb_image_write.h>
#pragma clang diagnostic pop

namespace engine {
namespace {

const Quaternion kCamera = Euler(10, -70, 0);

}  // namespace

void Sketch::Draw(Vector3 middle, const std::function<std::optional<Color>(const Collider&)>& colorOf) {
  Picture& picture = *m_Pictures.emplace_back(std::make_unique<Picture>());
  for (int y = 0; y < kSize; ++y)
    for (int x = 0; x < kSize; ++x) {
      // At 2.4 metres a pixel is 0.012 wide, so column 0 lies 1.2 metres left of the middle. Rows
      // count downwards, hence the swapped sign.
      Vector3 from = middle + kCamera * (Vector3(float(x - kSize / 2), float(kSize / 2 - y), 0) * (m_Metres / kSize));
      Vector3 ahead = kCamera * Vector3::Forward();
      // Solves for height 0 along the ray; the camera's tilt keeps `ahead.y` from being 0. Depths
      // count from the plane through `middle`, as those from `seen` do, and may be negative.
      float depth = -from.y / ahead.y;
      Vector3 ground = from + ahead * depth;
      bool isDark = (int(std::floor(ground.x * 2)) + int(std::floor(ground.z * 2))) & 1;
      picture.pixels[y][x] = isDark ? Color32(190, 196, 188) : Color32(205, 210, 200);
      picture.depths[y][x] = depth;
    }
  for (const Ref<Collider>& collider : Scenes::FindAll<Collider>()) {
    Collider::Form form = collider->Measure();
    std::optional<Color> color = colorOf(*collider);
    if (!color || form.kind > Collider::Form::Capsule) continue;
    Vector3 half;
    half[form.axis] = form.length / 2;
    auto seen = [&](Vector3 point) {
      const Transform& transform = *collider->GetTransform();
      return Inverse(kCamera) * (transform.Position() + transform.Rotation() * point - middle);
    };
    DrawTube(picture, seen(form.center - half), seen(form.center + half), form.radius, *color);
  }
}

// Both ends in the camera's axes: z is how far away.
void Sketch::DrawTube(Picture& picture, Vector3 a, Vector3 b, float radius, Color color) const {
  Vector2 along = Vector2(b) - Vector2(a);
  for (int y = 0; y < kSize; ++y)
    for (int x = 0; x < kSize; ++x) {
      Vector2 at = Vector2(float(x - kSize / 2), float(kSize / 2 - y)) * (m_Metres / kSize);
      float length = LengthSquared(along);
      // Seen end on, the line has no length to divide by, and the nearer end is taken.
      float share = length > 1e-9f ? Clamp01(Dot(at - Vector2(a), along) / length) : a.z < b.z ? 0.0f : 1.0f;
      Vector3 middle = Lerp(a, b, share);
      Vector2 beside = at - Vector2(middle);
      float square = radius * radius - LengthSquared(beside);
      if (square < 0) continue;
      // How far the round surface bulges towards the viewer: with radius 0.1 and 0.06 beside the
      // line it is 0.08.
      float front = std::sqrt(square);
      if (middle.z - front > picture.depths[y][x]) continue;
      picture.depths[y][x] = middle.z - front;
      // Light falls from the upper left and the front; shade keeps 0.45 of the colour.
      float light = 0.45f + 0.55f * std::max(0.0f, (beside.y * 0.6f - beside.x * 0.4f + front * 0.7f) / radius);
      picture.pixels[y][x] = Color(color.r * light, color.g * light, color.b * light);
    }
}

Sketch::~Sketch() {
  constexpr size_t kColumns = 10;
  // Rows are rounded up: 23 pictures give 10 columns and 3 rows, and the cells left over stay
  // white.
  size_t columns = std::min(kColumns, m_Pictures.size()), rows = (m_Pictures.size() + kColumns - 1) / kColumns;
  std::vector<Color32> all(columns * rows * kSize * kSize, Color32(255, 255, 255));
  for (size_t i = 0; i < m_Pictures.size(); ++i)
    for (size_t y = 0; y < kSize; ++y)
      std::copy_n(m_Pictures[i]->pixels[y], kSize, &all[((i / columns * kSize + y) * columns + i % columns) * kSize]);
  std::filesystem::create_directories("build/pictures");
  std::string file = "build/pictures/" + m_Name + ".png";
  stbi_write_png(file.c_str(), int(columns * kSize), int(rows * kSize), 4, all.data(), 0);
}

}  // namespace engine
