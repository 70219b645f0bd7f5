/*
 * Draws the meshes of a template or scene into a texture's pixels and lays an outline around them.
 * While a player watches, CanPaintNow only leaves an order with Darkroom, which carries it on from
 * frame to frame until a worker's result goes to Keep; otherwise Paint has Take draw it on the
 * spot and wait. Both ways build a Subject, light and aim it in Expose, and finish with Develop.
 * Album adds up the pixels of the photos that hold a picture and shrinks those shown longest ago,
 * so that CanPaintNow has to ask for them anew.
 */
#include "engine/graphics/Photo.h"

#include <deque>

#include "engine/base/Json.h"
#include "engine/base/Post.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/GpuThread.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/Painter.h"
#include "engine/graphics/SkinnedMeshRenderer.h"
#include "engine/graphics/Sky.h"
#include "engine/graphics/TextureRecipe.h"
#include "engine/graphics/Window.h"
#include "engine/world/App.h"
#include "engine/world/Clock.h"
#include "engine/world/ContentBuilder.h"
#include "engine/world/Frame.h"
#include "engine/world/MadeOnce.h"
#include "engine/world/Resources.h"
#include "engine/world/Scenes.h"
#include "engine/world/Workers.h"
#include "engine/world/WorldSettings.h"

namespace engine {

REGISTER(Photo);

namespace {

constexpr int kMostInFrame = 2, kLargest = 2048;
constexpr float kMargin = 0.03f;  // of the height, outside the outline
constexpr double kInUse = 5;      // s after it was drawn: who scrolls back finds it still there
constexpr const char* kCamera = R"({ "components": { "Camera": {} },
  "children": [{ "rotation": [26, 30, 0], "components": { "Light": {} } }] })";

int SideOf(int pixels) { return std::clamp(pixels, 1, kLargest); }

// Of those that somebody waited for.
struct Counter {
  int frame = -1;
  int taken = 0;  // in that frame

  // The first call in a new frame sets the count back to 0. It returns a reference, so callers can
  // raise or overwrite the count.
  int& TakenNow() {
    if (std::exchange(frame, Clock::Frames()) != frame) taken = 0;
    return taken;
  }
};
PerWorld<Counter> s_Counter;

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
    // Thirty photos of 256 x 256 make 1,966,080 pixels and stay; one more makes 2,031,616, and the
    // one shown longest ago goes. An empty album sums to 0, so there is an oldest page whenever
    // the loop runs.
    while (Pixels() > Photo::kKeptPixels) {
      auto oldest = std::ranges::min_element(m_Pages, {}, [](const auto& page) { return page.second.shownAt; });
      if (oldest->second.shownAt > Clock::Real() - sparedSeconds) return;
      // The page leaves the map before Shrink, whose own call of Remove then finds nothing to
      // erase.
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
    // The scene comes first, because AddScene assigns both lists while AddObject appends to them.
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
    // The last directional light and the last sky of the walk win, so a sun set by the caller
    // stays only if the subject has none.
    if (auto* light = As<Light>(*component); light && light->kind == LightKind::Directional) studio.sun = light;
    if (auto* sky = As<Sky>(*component)) studio.sky = sky;
  }
  for (Transform* child : object.GetTransform()->Children()) Furnish(studio, *child->GetObject());
}

// Workers build those that are missing.
bool HasMeshes(const Subject& subject) {
  Painter::Studio studio;
  for (Object* object : subject.objects) Furnish(studio, *object);
  // Counts them all instead of stopping at the first, so that Prepare is called for every mesh and
  // none has to wait for its turn.
  return std::ranges::count_if(studio.renderers, [](Renderer* renderer) {
           return !static_cast<MeshRenderer*>(renderer)->mesh->Prepare();
         }) == 0;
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
  // In the camera's axes, a corner at x and depth z is in view from (cx, cz) if |x - cx| <= slope
  // * (z - cz). So cx - slope * cz must reach the greatest x - slope * z, which is `high`, and -cx
  // - slope * cz the greatest -x - slope * z, which is `low`. The same holds for y.
  Quaternion toCamera = Inverse(rotation);
  Vector2 high(-1e6f), low(-1e6f);
  for (Renderer* renderer : studio.renderers)
    VisitCorners(static_cast<MeshRenderer&>(*renderer), [&](Vector3 corner) {
      Vector3 seen = toCamera * corner;
      high = Max(high, Vector2(seen.x, seen.y) - slope * seen.z);
      low = Max(low, -Vector2(seen.x, seen.y) - slope * seen.z);
    });
  // Half the difference centres the camera, half the sum over the slope is how far back it stands,
  // and the axis that needs more decides. Corners from -1 to 1 at depth 0 with a slope of 0.5 give
  // high = low = 1, so the middle is 0 and the distance 1 / 0.5 = 2.
  Vector2 middle = (high - low) / 2, back = (high + low) / 2;
  return rotation * Vector3(middle.x, middle.y, -std::max(back.x / slope.x, back.y / slope.y));
}

void Aim(Camera& camera, const Photo& photo, const Painter::Studio& studio) {
  Quaternion rotation = Euler(photo.rotation);
  // The view reaches from -1 to 1 in height, so a part of the whole height counts double here. An
  // outline of 0.018 takes 2 * 0.048 = 0.096 from each side and leaves 0.904 for the meshes.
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
  // At a height of 256 and an outline of 0.018 the radius is 4.608 and the reach 5. An opaque
  // pixel then covers fully at a distance of 4, by 0.608 at 5 and not at all at 6.
  int reach = int(radius) + 1;
  for (int y = 1; y + 1 < picture.height && radius > 0; ++y)
    for (int x = 1; x + 1 < picture.width; ++x) {
      float own = float(picture.At(x, y).a) / 255;
      // Only pixels at the rim, with a clear neighbour, spread, which spares the inside the wide
      // loops below. The outer loops keep off the border, where a neighbour would lie outside the
      // picture.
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
    // Until here the colour carries its alpha as a factor. A clear pixel has nothing to divide by
    // and takes the ink's colour, so that filtering at the edge mixes in no foreign one.
    Color plain = color.a > 0 ? color / color.a : ink;
    plain.a = color.a;
    picture.pixels[i] = plain;
  }
}

// Hands it to the driver. False when a patient painter lacks a program.
bool Expose(const Photo& photo, const std::vector<Object*>& objects, Painter& painter, Painter::Print& print) {
  // The light on this temporary camera serves until Furnish finds a directional one in the
  // subject.
  Object* tripod = ContentBuilder(photo.Name()).BuildTemplate(ParseJson(kCamera));
  // Small pictures need bolder lines than the screen.
  Painter::Studio studio{.sun = tripod->GetInChildren<Light>().Get(),
                         .outlineScale = photo.scene.IsEmpty() ? 2.0f : 1.0f};
  for (Object* object : objects) Furnish(studio, *object);
  bool isExposed = true;
  // With nothing to draw, a clear picture is done at once, so that its order ends like the others.
  if (studio.renderers.empty()) {
    print.picture = Picture(SideOf(photo.width), SideOf(photo.height));
    print.isDone = true;
  } else {
    const bool wasCoarse = Screen::IsCoarse();
    Screen::SetCoarse(false);  // one that a match takes is shown in the menus, too
    Camera& camera = *tripod->Get<Camera>();
    camera.target = RenderTexture::Take(SideOf(photo.width), SideOf(photo.height));
    Aim(camera, photo, studio);
    isExposed = painter.Photograph(camera, studio, print);
    Screen::SetCoarse(wasCoarse);
    RenderTexture::Return(camera.target);
  }
  DestroyNow(tripod);
  return isExposed;
}

// A driven world's clock waits for its photos.
bool HasPlayer() { return Window::IsOpen() && !WorldSettings::Current->driven; }

}  // namespace

// Takes photos while the game goes on: workers build the meshes, the driver draws them between two frames, and a worker
// lays the outline under the picture.
class Darkroom {
 public:
  Darkroom() {
    Frame::OnLayout->Add([this] { Work(); });
    Scenes::OnBuilt->Add([this] { m_Ahead.clear(); });
    App::OnQuitting->Add([this] { Close(); });
  }

  void Order(const Photo& photo) {
    // Asking again only renews askedIn, which keeps the entry wanted; a new one goes to the end.
    auto order = std::ranges::find(m_Orders, &photo, [](const auto& known) { return known->photo.Get(); });
    if (order == m_Orders.end()) order = m_Orders.insert(order, std::make_shared<Entry>(const_cast<Photo*>(&photo)));
    (*order)->askedIn = Painter::Current->drawnFrames;
  }

  void OrderAhead(const Ref<Texture>& texture, Photo::Ahead when) {
    auto known = std::ranges::find(m_Ahead, texture, &Foreseen::texture);
    // A texture already foreseen moves only if it is now wanted sooner, and then goes behind those
    // of the same urgency.
    if (!texture || (known != m_Ahead.end() && known->when <= when)) return;
    if (known != m_Ahead.end()) m_Ahead.erase(known);
    m_Ahead.insert(std::ranges::upper_bound(m_Ahead, when, {}, &Foreseen::when), {texture, when});
  }

 private:
  struct Entry {
    explicit Entry(Photo* photo) : photo(photo) {}

    bool IsWanted() const {
      constexpr int kPatience = 10;  // frames, after which a finger has scrolled past it
      // From here on the driver or a worker may write into `print`, so the entry stays even if its
      // photo is gone.
      if (isExposed) return !isOver;
      return photo && !photo->m_IsPainted && Painter::Current->drawnFrames - askedIn < kPatience;
    }

    Ref<Photo> photo;
    int askedIn = 0;
    std::optional<Subject> subject;  // until it is exposed
    Painter::Print print;
    bool isExposed = false, isDeveloped = false, isOver = false;
  };

  struct Foreseen {
    Ref<Texture> texture;
    Photo::Ahead when;
  };

  void Work() {
    LookAhead();
    std::erase_if(m_Orders, [](const auto& order) { return !order->IsWanted(); });
    if (m_Orders.empty()) m_Painter = nullptr;
    // In a frame at most two subjects are begun and two exposures tried. An entry that has its
    // subject but still waits for meshes uses up neither limit, so it doesn't hold up later ones.
    int begun = 0, taken = 0;
    for (const auto& order : m_Orders) {
      if (order->isExposed)
        Develop(order);
      else if (taken < kMostInFrame && (order->subject || begun++ < kMostInFrame))
        taken += Take(*order);
    }
  }

  // One at a time, with a rest after each, so that no frame is late for it. What is on the screen comes first.
  void LookAhead() {
    constexpr double kRest = 0.1;
    // Something foreseen is begun only while no orders are open. After that its own order is in
    // the list, and m_IsAhead lets it go on.
    if (Clock::Real() < m_RestsUntil || (!m_IsAhead && !m_Orders.empty())) return;
    // CanPaintNow is also what orders the photo, and asking repeatedly keeps that order from
    // running out of patience. One that is ready at the first ask is popped without a rest.
    while (!m_Ahead.empty() && (!m_Ahead.front().texture || m_Ahead.front().texture->CanPaintNow())) {
      m_Ahead.pop_front();
      if (!std::exchange(m_IsAhead, false)) continue;
      m_RestsUntil = Clock::Real() + kRest;
      return;
    }
    m_IsAhead = !m_Ahead.empty();
  }

  bool Take(Entry& order) {
    if (!order.subject) order.subject.emplace(*order.photo);
    // A player who waits for the driver is better off with a first picture that lacks some photos.
    if (!HasMeshes(*order.subject) || Painter::Current->patience != Painter::Patience::None) return false;
    if (!m_Painter) m_Painter = std::make_unique<Painter>();
    m_Painter->patience = Painter::Patience::UntilWhole;
    // False means that a program is still missing: the subject stays for another try in a later
    // frame, yet this try counts towards the limit.
    order.isExposed = Expose(*order.photo, order.subject->objects, *m_Painter, order.print);
    if (order.isExposed) order.subject.reset();
    return true;
  }

  void Develop(const std::shared_ptr<Entry>& order) {
    if (!order->print.isDone || std::exchange(order->isDeveloped, true)) return;
    // Copied here, since the photo may be gone while the worker runs.
    const float outline = order->photo ? order->photo->outline : 0;
    // The worker has only a bare reference to the picture; the shared pointer in the second call
    // keeps the entry alive for it, even after Close has emptied the list.
    Workers::Run(
        nullptr, [&picture = order->print.picture, outline] { engine::Develop(picture, outline); },
        [order](bool) {
          order->isOver = true;
          if (order->photo && !order->photo->m_IsPainted) order->photo->Keep(order->print.picture);
        });
  }

  void Close() {
    if (!m_Orders.empty()) GpuThread::Do([] {});  // it still writes into them
    m_Orders.clear();
  }

  std::vector<std::shared_ptr<Entry>> m_Orders;
  std::deque<Foreseen> m_Ahead;
  bool m_IsAhead = false;  // the first of them is being made
  double m_RestsUntil = 0;
  std::unique_ptr<Painter> m_Painter;  // while there are any
};

namespace {

// The class stands outside the unnamed namespace because Photo's friend declaration means
// engine::Darkroom.
PerWorld<Darkroom> s_Darkroom;

}  // namespace

bool Photo::CanPaintNow() const {
  if (m_IsPainted) return true;
  if (!HasPlayer()) return s_Counter->TakenNow() < kMostInFrame;  // a page full of them doesn't stall
  s_Darkroom->Order(*this);
  return false;
}

void Photo::TakeAhead(const Ref<Texture>& texture, Ahead when) {
  if (HasPlayer()) s_Darkroom->OrderAhead(texture, when);
}

void Photo::Keep(const Picture& picture) {
  s_Album->Add(this);
  Fill(picture, true);
}

Picture Photo::Paint() const {
  s_Album->Add(const_cast<Photo*>(this));
  if (!Window::IsOpen()) return Take({});
  const int taken = s_Counter->TakenNow();
  // The key holds the photo's fields as JSON. The temporary Subject lives until the call of Take
  // ends, so its objects exist while they are drawn.
  Picture picture = MadeOnce<Picture>(ToJson(*this).Str(), [&] { return Take(Subject(*this).objects); });
  // Take raises the count only if MadeOnce calls it; setting it to one more than before makes both
  // cases cost the same.
  s_Counter->TakenNow() = taken + 1;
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
  if (!Window::IsOpen()) return {SideOf(width), SideOf(height)};
  ++s_Counter->TakenNow();
  Painter painter;
  Painter::Print print;
  Expose(*this, objects, painter, print);
  // Waits until the driver has filled the picture that Develop reads next.
  GpuThread::Do([] {});
  Develop(print.picture, outline);
  return std::move(print.picture);
}

}  // namespace engine
