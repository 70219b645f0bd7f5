#include "engine/graphics/Photo.h"

#include "engine/base/Json.h"
#include "engine/base/Post.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/Painter.h"
#include "engine/graphics/SkinnedMeshRenderer.h"
#include "engine/graphics/Sky.h"
#include "engine/graphics/TextureRecipe.h"
#include "engine/graphics/Window.h"
#include "engine/world/Clock.h"
#include "engine/world/ContentBuilder.h"
#include "engine/world/MadeOnce.h"
#include "engine/world/Resources.h"
#include "engine/world/Scenes.h"

namespace engine {

REGISTER(Photo);

namespace {

constexpr int kMostInFrame = 2, kLargest = 2048;
constexpr float kMargin = 0.03f;  // of the height, outside the outline
constexpr double kInUse = 5;      // s after it was drawn: who scrolls back finds it still there
constexpr const char* kCamera = R"({ "components": { "Camera": {} },
  "children": [{ "rotation": [26, 30, 0], "components": { "Light": {} } }] })";

struct Photographer {
  Painter painter;
  int frame = -1;
  int taken = 0;  // in that frame

  int& TakenNow() {
    if (std::exchange(frame, Clock::Frames()) != frame) taken = 0;
    return taken;
  }
};
PerWorld<Photographer> s_Photographer;

// The photos that hold their picture.
class Album {
 public:
  Album() {
    Scenes::OnLoaded->Add([this](const Text&) { Thin(0); });
  }

  void Add(Photo* photo) {
    m_Pages[photo->Id()] = {photo, photo->width * photo->height, Clock::Real()};
    Post([this] { Thin(kInUse); });  // between frames, when no draw list holds any
  }
  void Remove(const Photo& photo) { m_Pages.erase(photo.Id()); }
  void MarkShown(const Photo& photo) {
    if (auto page = m_Pages.find(photo.Id()); page != m_Pages.end()) page->second.shownAt = Clock::Real();
  }

  int Pixels() const {
    int sum = 0;
    for (const auto& [id, page] : m_Pages) sum += page.pixels;
    return sum;
  }

 private:
  struct Page {
    Ref<Photo> photo;
    int pixels;
    double shownAt;
  };

  void Thin(double sparedSeconds) {
    while (Pixels() > Photo::kKeptPixels) {
      auto oldest = std::ranges::min_element(m_Pages, {}, [](const auto& page) { return page.second.shownAt; });
      if (oldest->second.shownAt > Clock::Real() - sparedSeconds) return;
      if (Ref<Photo> photo = m_Pages.extract(oldest).mapped().photo) photo->Shrink();
    }
  }

  std::map<int, Page> m_Pages;
};
PerWorld<Album> s_Album;

// What a photo shows, while it is taken.
struct Subject {
  std::vector<Object*> objects;
  std::vector<Ref<Asset>> assets;  // that have no file of their own

  explicit Subject(const Photo& photo) {
    if (!photo.scene.IsEmpty()) AddScene(photo.scene);
    if (photo.scene.IsEmpty() || photo.subject.AsObject()) AddObject(photo);
  }
  Subject(const Subject&) = delete;
  ~Subject() {
    for (Object* object : objects) DestroyNow(object);
    for (const Ref<Asset>& asset : assets) Resources::Unload(asset);
  }

  void AddScene(const Text& path) {
    Ref<TextAsset> file = Resources::Load<TextAsset>(path);
    ContentBuilder builder(path);
    objects = builder.BuildScene(file ? ParseJson(file->text) : Value(), nullptr);
    assets = builder.Assets();
  }

  void AddObject(const Photo& photo) {
    ContentBuilder builder(photo.Name());
    if (Object* object = builder.BuildTemplate(photo.subject)) objects.push_back(object);
    assets.insert(assets.end(), builder.Assets().begin(), builder.Assets().end());
  }
};

void Furnish(Painter::Studio& studio, const Object& object) {
  if (!object.IsActive()) return;
  for (Component* component : object.Components()) {
    if (!component->IsEnabled()) continue;
    if (auto* renderer = As<MeshRenderer>(*component); renderer && renderer->mesh) studio.renderers.push_back(renderer);
    if (auto* light = As<Light>(*component); light && light->kind == LightKind::Directional) studio.sun = light;
    if (auto* sky = As<Sky>(*component)) studio.sky = sky;
  }
  for (Transform* child : object.GetTransform()->Children()) Furnish(studio, *child->GetObject());
}

void VisitCorners(MeshRenderer& renderer, FunctionRef<void(Vector3)> visit) {
  const Transform& place = *renderer.GetTransform();
  auto* skinned = As<SkinnedMeshRenderer>(renderer);
  Mesh posed;
  if (skinned) skinned->Bake(posed);
  Matrix4 toWorld = skinned ? Matrix4::Pose(place.Position(), place.Rotation()) : place.WorldMatrix();
  for (const MeshVertex& vertex : (skinned ? posed : *renderer.mesh).Geometry().vertices)
    visit(toWorld.Point(vertex.position));
}

// The nearest place from which a camera sees every corner; `slope` is how far it sees to the sides at a distance of 1.
Vector3 PlaceThatSeesAll(const Painter::Studio& studio, Quaternion rotation, Vector2 slope) {
  Quaternion toCamera = Inverse(rotation);
  Vector2 high(-1e6f), low(-1e6f);
  for (Renderer* renderer : studio.renderers)
    VisitCorners(static_cast<MeshRenderer&>(*renderer), [&](Vector3 corner) {
      Vector3 seen = toCamera * corner;
      high = Max(high, Vector2(seen.x, seen.y) - slope * seen.z);
      low = Max(low, -Vector2(seen.x, seen.y) - slope * seen.z);
    });
  Vector2 middle = (high - low) / 2, back = (high + low) / 2;
  return rotation * Vector3(middle.x, middle.y, -std::max(back.x / slope.x, back.y / slope.y));
}

void Aim(Camera& camera, const Photo& photo, const Painter::Studio& studio) {
  Quaternion rotation = Euler(photo.rotation);
  Vector2 room = Vector2(camera.Aspect(), 1) - Vector2(2 * (photo.outline + kMargin));
  Vector2 slope = room * std::tan(photo.fieldOfView * kDegToRad / 2);
  camera.fieldOfView = photo.fieldOfView;
  camera.nearPlane = 0.1f;
  camera.background = photo.background;
  camera.GetTransform()->SetRotation(rotation);
  camera.GetTransform()->SetPosition(photo.lookAt ? *photo.lookAt - rotation * Vector3(0, 0, photo.distance)
                                                  : PlaceThatSeesAll(studio, rotation, slope));
}

// How much of each pixel lies within `radius` of what is solid.
std::vector<float> Widened(const Picture& picture, float radius) {
  std::vector<float> cover(picture.pixels.size());
  int reach = int(radius) + 1;
  for (int y = 1; y + 1 < picture.height && radius > 0; ++y)
    for (int x = 1; x + 1 < picture.width; ++x) {
      float own = float(picture.At(x, y).a) / 255;
      if (own == 0 || std::min({picture.At(x - 1, y).a, picture.At(x + 1, y).a, picture.At(x, y - 1).a,
                                picture.At(x, y + 1).a}) > 0)
        continue;
      for (int row = std::max(y - reach, 0); row <= std::min(y + reach, picture.height - 1); ++row)
        for (int column = std::max(x - reach, 0); column <= std::min(x + reach, picture.width - 1); ++column) {
          float& there = cover[size_t(row * picture.width + column)];
          there = std::max(there, Clamp01(radius + own - Length(Vector2(float(column - x), float(row - y)))));
        }
    }
  return cover;
}

// Lays the outline under it, and takes the alpha out of its colours.
void Develop(Picture& picture, float outline) {
  Color ink = TextureLayer().outlineColor;
  std::vector<float> around = Widened(picture, outline * float(picture.height));
  for (size_t i = 0; i < around.size(); ++i) {
    if (picture.pixels[i].a == 255) continue;
    Color color = picture.pixels[i];
    color = color + ink * (around[i] * (1 - color.a));
    Color plain = color.a > 0 ? color / color.a : ink;
    plain.a = color.a;
    picture.pixels[i] = plain;
  }
}

}  // namespace

bool Photo::CanPaintNow() const { return m_IsPainted || s_Photographer->TakenNow() < kMostInFrame; }

Picture Photo::Paint() const {
  s_Album->Add(const_cast<Photo*>(this));
  if (!Window::IsOpen()) return Take({});
  const int taken = s_Photographer->TakenNow();
  Picture picture = MadeOnce<Picture>(ToJson(*this).Str(), [&] { return Take(Subject(*this).objects); });
  s_Photographer->TakenNow() = taken + 1;
  return picture;
}

uint32_t Photo::GpuName() {
  s_Album->MarkShown(*this);
  return Texture::GpuName();
}

void Photo::Shrink() {
  s_Album->Remove(*this);
  m_Raw = {};
  m_Gpu = {};
  m_IsPainted = false;
}

int Photo::PixelsHeld() { return s_Album->Pixels(); }

Picture Photo::Take(const std::vector<Object*>& objects) const {
  Picture picture(std::clamp(width, 1, kLargest), std::clamp(height, 1, kLargest));
  if (!Window::IsOpen()) return picture;
  ++s_Photographer->TakenNow();
  Object* tripod = ContentBuilder(Name()).BuildTemplate(ParseJson(kCamera));
  // Small pictures need bolder lines than the screen.
  Painter::Studio studio{.sun = tripod->GetInChildren<Light>().Get(), .outlineScale = scene.IsEmpty() ? 2.0f : 1.0f};
  for (Object* object : objects) Furnish(studio, *object);
  if (!studio.renderers.empty()) {
    const bool wasCoarse = Screen::IsCoarse();
    Screen::SetCoarse(false);  // one that a match takes is shown in the menus, too
    Camera& camera = *tripod->Get<Camera>();
    camera.target = RenderTexture::Take(picture.width, picture.height);
    Aim(camera, *this, studio);
    picture = s_Photographer->painter.Photograph(camera, studio);
    Screen::SetCoarse(wasCoarse);
    RenderTexture::Return(camera.target);
    Develop(picture, outline);
  }
  DestroyNow(tripod);
  return picture;
}

}  // namespace engine
