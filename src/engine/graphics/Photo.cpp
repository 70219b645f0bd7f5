#include "engine/graphics/Photo.h"

#include "engine/graphics/Camera.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/Painter.h"
#include "engine/graphics/SkinnedMeshRenderer.h"
#include "engine/graphics/Sky.h"
#include "engine/graphics/TextureRecipe.h"
#include "engine/graphics/Window.h"
#include "engine/world/Clock.h"
#include "engine/world/ContentBuilder.h"
#include "engine/world/Resources.h"

namespace engine {

REGISTER(Photo);

namespace {

constexpr int kMostInFrame = 2, kLargest = 2048;
constexpr float kMargin = 0.03f;  // of the height, outside the outline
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

std::vector<Object*> BuildSubject(const Photo& photo) {
  std::vector<Object*> objects;
  if (!photo.scene.IsEmpty()) {
    Ref<TextAsset> file = Resources::Load<TextAsset>(photo.scene);
    objects = ContentBuilder(photo.scene).BuildScene(file ? ParseJson(file->text) : Value(), nullptr);
    if (!photo.subject.AsObject()) return objects;
  }
  if (Object* object = ContentBuilder(photo.Name()).BuildTemplate(photo.subject)) objects.push_back(object);
  return objects;
}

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
  std::vector<Object*> objects = Window::UseContext() ? BuildSubject(*this) : std::vector<Object*>();
  Picture picture = Take(objects);
  for (Object* object : objects) DestroyNow(object);
  return picture;
}

Picture Photo::Take(const std::vector<Object*>& objects) const {
  Picture picture(std::clamp(width, 1, kLargest), std::clamp(height, 1, kLargest));
  if (!Window::UseContext()) return picture;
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
