/*
 * Draws the world and the overlay by recording closures that the GPU thread runs later, so they
 * carry copies or plain names of what they need. For a camera, Gather fills the one shared draw
 * list, Clear chooses and empties a surface, and Submit uploads the list and draws its batches in
 * passes. DrawOverlay then refills the list, lays the overlay over the world and presents the
 * result. Bindings carry over between these steps: drawing goes where Clear last pointed, and
 * Stretch reads what Resolve left bound. A batch whose program isn't ready clears m_IsWhole, which
 * keeps the frame from being presented.
 */
#include "engine/graphics/Painter.h"

#include <GLES3/gl3.h>

#include "engine/base/Log.h"
#include "engine/canvas/Curtain.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/GpuThread.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/MeshBuffers.h"
#include "engine/graphics/Renderer.h"
#include "engine/graphics/Sky.h"
#include "engine/graphics/Window.h"
#include "engine/world/Clock.h"
#include "engine/world/Device.h"
#include "engine/world/Frame.h"
#include "engine/world/Object.h"
#include "engine/world/Resources.h"
#include "engine/world/World.h"

namespace engine {
namespace {

[[maybe_unused]] const EngineLayer s_Graphics([] {
  Frame::OnDraw->Add([] { Painter::Current->DrawFrame(); });
  // By itself, since a frame that fails must end, too: its calls would stay, and each further one would add to them.
  Frame::OnDraw->Add([] {
    if (Window::IsOpen() && !Painter::Current->isLeftOut) GpuThread::EndFrame();
  });
});

constexpr std::chrono::milliseconds kSpareTime{5};  // of a frame, which a driver may need that is nearly done
// Sizes the arrays of ViewBlock too, so the shaders' block has to change along with it.
constexpr int kLights = 4;
constexpr uint32_t kSeenThrough = 128;  // the stencil's bit for silhouettes; masks have the others

// As the shaders' block "View" has it.
struct ViewBlock {
  // SetView uploads the struct byte for byte. Its members are all made of whole Vector4s or a
  // matrix; a lone float or Vector3 would be aligned differently in a uniform block and shift what
  // follows.
  Matrix4 toClip;
  Vector4 eye;                 // w: time
  Vector4 right, up, forward;  // to the picture's edges at a distance of 1
  Vector4 screen;              // width, height, size of a pixel at a distance of 1
  Vector4 lightWay, light, shade;
  Vector4 skyTop, skyHorizon, skyBottom;
  Vector4 haze;             // from, one divided by its depth, clouds, number of lights
  Vector4 places[kLights];  // w: range
  Vector4 colors[kLights];
};

Vector4 ToVector(Color color) { return {color.r, color.g, color.b, color.a}; }

// Pixels that are drawn, for each one of the view.
float DrawnScale(const View& view, bool isPhoto) {
  // The overlay's view has no camera, and targets and photos have a size of their own, so these
  // stay at 1.
  return view.camera && !view.camera->target && !isPhoto ? Screen::WorldScale() : 1;
}

// In software, smoothing between two levels of a texture takes as long as all else of a pixel. Until two texels lie on
// one, smoothing within the largest level still reads each of them.
float FineUpTo(const View& view) { return Window::DrawsInSoftware() ? 2 * DrawnScale(view, false) : 0; }

// A place in a buffer, as the driver wants it.
const void* Offset(int index, size_t size, size_t within = 0) {
  // While a buffer is bound, GL takes the pointer as a distance in bytes from its start: index 6
  // of 4-byte indices gives 24.
  return reinterpret_cast<const void*>(size_t(index) * size + within);
}

// Makes the buffer on first use. The plain name that comes back can be captured by a closure,
// while the handle stays with its owner.
uint32_t BufferOf(GpuHandle& handle) {
  if (!handle) handle = GpuThread::New(GpuKind::Buffer);
  return handle;
}

template <class T>
void Fill(GpuHandle& handle, uint32_t kind, const std::vector<T>& data) {
  // The buffer keeps its former content then, which no batch of this list refers to.
  if (data.empty()) return;
  // The closure runs later, when the list may already hold the next view, so it takes a copy of
  // the data along.
  GpuThread::Add([buffer = BufferOf(handle), kind, size = long(data.size() * sizeof(T)),
                  copy = GpuThread::Copy(data.data(), data.size())] {
    glBindBuffer(kind, buffer);
    glBufferData(kind, size, copy, GL_STREAM_DRAW);
  });
}

void SetSun(ViewBlock& block, const Light& sun) {
  block.lightWay = Vector4(sun.GetTransform()->Forward(), 0);
  block.light = ToVector(sun.color * sun.intensity);
}

// The nearest and strongest ones.
void SetLights(ViewBlock& block, Vector3 around) {
  // Stands in when no directional light is active: white, from above at a slant. SetSun overwrites
  // both values.
  block.lightWay = Vector4(Normalized(Vector3(-0.4f, -1, 0.6f)), 0);
  block.light = Vector4(1, 1, 1, 1);
  std::array<std::pair<float, const Light*>, kLights> best{};
  for (const Light& light : *Light::Active) {
    if (light.isBaked) continue;
    if (light.kind == LightKind::Directional) {
      SetSun(block, light);  // the newest stays
      continue;
    }
    // An intensity of 2 and a range of 10 at a distance of 4 weigh 20 / 5 = 4. The added 1 keeps
    // the divisor above zero for a light right at the spot.
    float weight = light.intensity * light.range / (1 + Distance(light.GetTransform()->Position(), around));
    std::pair<float, const Light*> entry(weight, &light);
    // Whatever is pushed out is carried on to the next place, which keeps the row sorted: 4
    // entering 5, 3, 0, 0 leaves 5, 4, 3, 0. A weight of 0 never gets in, so empty places stay
    // null.
    for (auto& place : best)
      if (entry.first > place.first) std::swap(entry, place);
  }
  for (int i = 0; i < kLights; ++i) {
    const Light* light = best[size_t(i)].second;
    if (!light) break;  // the strongest come first
    // The count shares a vector with the haze, so SetView has to fill in the haze before it calls
    // this.
    block.haze.w = float(i + 1);
    block.places[i] = Vector4(light->GetTransform()->Position(), light->range);
    block.colors[i] = ToVector(light->color * light->intensity);
  }
}

}  // namespace

// ---- Buffers

Painter::Surface::Surface(int width, int height, int samples)
    : width(width),
      height(height),
      samples(samples),
      color(GpuThread::New(GpuKind::Renderbuffer)),
      depth(GpuThread::New(GpuKind::Renderbuffer)),
      drawn(GpuThread::New(GpuKind::Framebuffer)) {
  // Leaves `frame` bound, which the depth attachment below relies on. With 0 samples GL allots
  // plain storage that isn't multisampled.
  auto frame = [=](uint32_t frame, uint32_t color, int samples) {
    glBindRenderbuffer(GL_RENDERBUFFER, color);
    glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, GL_RGBA8, width, height);
    glBindFramebuffer(GL_FRAMEBUFFER, frame);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, color);
  };
  GpuThread::Add([=, drawn = uint32_t(drawn), color = uint32_t(color), depth = uint32_t(depth)] {
    frame(drawn, color, samples);
    glBindRenderbuffer(GL_RENDERBUFFER, depth);
    glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, GL_DEPTH24_STENCIL8, width, height);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER, depth);
  });
  // Pixels can't be read straight out of a multisampled buffer, so those surfaces get a second,
  // plain one. Without samples `copied` stays empty, which is how Resolve and Read tell the two
  // apart.
  if (samples == 0) return;
  result = GpuThread::New(GpuKind::Renderbuffer);
  copied = GpuThread::New(GpuKind::Framebuffer);
  GpuThread::Add([=, copied = uint32_t(copied), result = uint32_t(result)] { frame(copied, result, 0); });
}

Painter::Surface& Painter::SurfaceOf(const Camera* camera) {
  constexpr int kSamples[] = {0, 2, 4};
  // The quality level is used as an index, so it has to stay within 0 to 2.
  int samples = kSamples[Screen::QualityLevel()];
  // Set aside, so that a target as large as the world doesn't share its surface and draw over it.
  if (camera && camera->target) return SurfaceFor(camera->target->Size(), samples, true);
  return SurfaceFor(Screen::WorldSize(), samples);
}

Painter::Surface& Painter::WholeScreen() {
  // At full size the overlay goes right on top of the world's surface. Otherwise it gets one
  // without smoothing, onto which the world is stretched first.
  return Screen::WorldSize() == Screen::Size() ? SurfaceOf(nullptr) : SurfaceFor(Screen::Size(), 0);
}

Painter::Surface& Painter::SurfaceFor(Vector2 size, int samples, bool isAside) {
  int width = int(size.x), height = int(size.y);
  // Limited before the search: where the device manages 2 samples, a request for 4 has to find the
  // surface that was made with 2, or a new one would be added at each call.
  samples = std::min(samples, Device::Facts->graphics.samples);
  auto found = std::find_if(m_Surfaces.begin(), m_Surfaces.end(), [&](const auto& surface) {
    return surface->width == width && surface->height == height && surface->samples == samples &&
           surface->isAside == isAside;
  });
  // The list holds pointers, so references handed out earlier outlive its growth. DrawOverlay
  // keeps the world's surface while WholeScreen may insert another.
  if (found == m_Surfaces.end()) found = m_Surfaces.insert(found, std::make_unique<Surface>(width, height, samples));
  (*found)->lastFrame = drawnFrames;
  (*found)->isAside = isAside;
  return **found;
}

// Afterwards what was drawn can be read.
void Painter::Resolve(const Surface& surface) {
  GpuThread::Add([width = surface.width, height = surface.height, drawn = uint32_t(surface.drawn),
                  copied = uint32_t(surface.copied)] {
    glBindFramebuffer(GL_READ_FRAMEBUFFER, drawn);
    // A scissor left over from a clipped quad would cut the blits that follow, Stretch's included.
    glDisable(GL_SCISSOR_TEST);
    // Without samples the drawn buffer is itself readable and stays bound for reading.
    if (!copied) return;
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, copied);
    // A blit out of a multisampled buffer has to keep its size, so scaling is left to Stretch.
    glBlitFramebuffer(0, 0, width, height, 0, 0, width, height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, copied);
  });
}

// What was resolved last.
void Painter::Stretch(const Surface& surface, uint32_t framebuffer, int width, int height) {
  GpuThread::Add([=, fromWidth = surface.width, fromHeight = surface.height] {
    // Only the target is bound here; the source is whatever Resolve bound for reading, so that
    // call has to come right before. Framebuffer 0 is the window.
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, framebuffer);
    const bool isPlain = fromWidth == width && fromHeight == height;
    glBlitFramebuffer(0, 0, fromWidth, fromHeight, 0, 0, width, height, GL_COLOR_BUFFER_BIT,
                      isPlain ? GL_NEAREST : GL_LINEAR);
  });
}

Picture Painter::Read(const Surface& surface) {
  Picture picture(surface.width, surface.height);
  // Writes into a local picture by reference, so this has to wait for the GPU thread, unlike Add.
  // A surface with samples must have been resolved before.
  GpuThread::Do([&] {
    glBindFramebuffer(GL_FRAMEBUFFER, surface.copied ? surface.copied : surface.drawn);
    glReadPixels(0, 0, surface.width, surface.height, GL_RGBA, GL_UNSIGNED_BYTE, picture.pixels.data());
  });
  return picture;
}

Picture Painter::Capture() {
  // Before the first frame there is nothing to read, and the picture comes back empty.
  if (!drawnFrames || !Window::IsOpen()) return {};
  if (m_IsInWindow) {  // which can't be read any more
    // Draws the overlay once more, this time into a surface of its own. Blindness would skip the
    // drawing, and patience would leave out batches whose programs aren't compiled yet, so both
    // are off until it is done.
    const bool wasBlind = std::exchange(isBlind, false);
    const Patience wasPatient = std::exchange(patience, Patience::None);  // it is for the next frame
    DrawOverlay(false);
    isBlind = wasBlind, patience = wasPatient;
  }
  Picture picture = Read(WholeScreen());
  // Blending leaves arbitrary alpha behind, while a capture is meant to be solid.
  for (Color32& pixel : picture.pixels) pixel.a = 255;
  return picture;
}

// Draws the studio's own renderers, without culling or layers, under its own sun and sky. False
// means that a batch had to be left out; `print` is untouched then.
bool Painter::Photograph(const Camera& camera, const Studio& studio, Print& print) {
  m_Studio = &studio;
  m_IsWhole = true;
  m_List.Begin(View::Of(camera));
  for (Renderer* renderer : studio.renderers) renderer->Draw(m_List);
  m_List.Finish();
  Surface& surface = SurfaceFor(camera.target->Size(), 4);
  Clear(surface, camera.background);
  Submit();
  // SetView, ShownSky and SetQuadState go by it, so it has to be gone before the next frame, also
  // when the photo fails.
  m_Studio = nullptr;
  if (!m_IsWhole) return false;
  Resolve(surface);
  print.picture = Picture(surface.width, surface.height);
  // Runs after this method has returned and writes through the reference, so `print` must stay
  // where it is until isDone is set. Resolve has left the right framebuffer bound for reading.
  GpuThread::Add([&print] {
    Picture& picture = print.picture;
    glReadPixels(0, 0, picture.width, picture.height, GL_RGBA, GL_UNSIGNED_BYTE, picture.pixels.data());
    print.isDone = true;
  });
  return true;
}

void Painter::CopyPicture(const Camera& camera, uint32_t framebuffer, int width, int height) {
  Surface& surface = SurfaceOf(&camera);
  Resolve(surface);
  Stretch(surface, framebuffer, width, height);
}

// ---- A frame

void Painter::Enter(Renderer& renderer) {
  // The renderer remembers its index, so that Leave needs no search.
  renderer.m_Place = int(m_Renderers.size());
  m_Renderers.push_back(&renderer);
}

void Painter::Leave(Renderer& renderer) {
  // A negative place means that it isn't in the list, so leaving twice does no harm.
  if (renderer.m_Place < 0) return;
  // The last one fills the gap: when A leaves A, B, C, C moves to place 0. The order of the list
  // isn't kept. If the renderer is itself the last, these lines change nothing, and its place is
  // reset only after that.
  m_Renderers.back()->m_Place = renderer.m_Place;
  m_Renderers[size_t(renderer.m_Place)] = m_Renderers.back();
  m_Renderers.pop_back();
  renderer.m_Place = -1;
}

void Painter::DrawFrame() {
  if (!Window::IsOpen()) return;
  const bool isAwaited = *Screen::IsWorldAwaited && (*Screen::IsWorldAwaited)();
  // Skips the frame while the GPU thread is still at work: at once when there is patience, after
  // the spare time when the world is awaited. The second handler of OnDraw reads the flag, too,
  // and then doesn't end the frame.
  isLeftOut = (patience != Patience::None && GpuThread::IsBusy()) || (isAwaited && GpuThread::IsBusy(kSpareTime));
  if (isLeftOut) return;
  (*GpuTrash::Current)->Empty();
  if (World::Current().IsPaused()) return;  // nobody sees it, and the system may let who draws wait
  // DrawOverlay sets UntilDrawn after a whole frame, so patience lasts through that frame and ends
  // with the start of the next.
  if (patience == Patience::UntilDrawn) patience = Patience::None;
  m_IsWhole = true;
  counts = {};
  ++drawnFrames;
  // Surfaces that went unused for more than 100 frames are dropped: in frame 250 one last used in
  // 149 goes, one from 150 stays.
  std::erase_if(m_Surfaces, [&](const auto& surface) { return surface->lastFrame < drawnFrames - 100; });
  // Cameras may be absent, hidden by a curtain or without a background; the world would then still
  // show the former frame.
  Clear(SurfaceOf(nullptr), Color::Black());
  Camera::InOrder(m_Cameras);
  // Behind a curtain the world isn't seen, but pictures drawn into targets may be.
  const bool isHidden = Curtain::IsAnyDrawn();
  for (Camera* camera : m_Cameras)
    if (!isHidden || camera->target) DrawCamera(*camera);
  DrawOverlay(!Window::IsHidden());
}

void Painter::DrawOverlay(bool isShown) {
  Surface& world = SurfaceOf(nullptr);
  const Vector2 size = Screen::Size();
  // A smaller world is stretched right into the window, which saves a copy.
  m_IsInWindow = isShown && Screen::WorldSize() != size && Window::PixelSize() == size;
  // May be a local, since the closures take its size and names by value and never the surface
  // itself.
  Surface window(int(size.x), int(size.y));
  Surface& screen = m_IsInWindow ? window : WholeScreen();
  View view = View::OfScreen(screen.width, screen.height);
  view.fineUpTo = FineUpTo(view);
  m_List.Begin(view);
  Screen::OnOverlay->RaiseGuarded(&m_List);
  m_List.Finish();
  // The handlers of OnOverlay have run and the list is complete; just the GPU's part is left out.
  if (isBlind) return;
  // With a surface of its own, the overlay needs the world beneath it first.
  if (&world != &screen) {
    Resolve(world);
    Stretch(world, screen.drawn, screen.width, screen.height);
  }
  // Without a colour the world's picture stays and only depth and stencil are emptied. It also
  // binds the screen again, after Resolve and Stretch have changed the bindings.
  Clear(screen, {});
  Submit();
  if (!m_IsInWindow) Resolve(screen);
  if (!m_IsWhole && !m_IsShown) GpuThread::Do([] {});  // a blank window is worth waiting: the next one is whole
  // The flag has been gathering since DrawFrame began, so a batch missing from a camera's picture
  // holds back the window as well.
  if (!m_IsWhole) return;                              // until then the window keeps the former one
  if (patience != Patience::None) patience = Patience::UntilDrawn;
  m_IsShown = true;
  if (!isShown) return;
  if (!m_IsInWindow) Stretch(screen, 0, int(Window::PixelSize().x), int(Window::PixelSize().y));
  Window::Present();
}

void Painter::DrawCamera(Camera& camera) {
  if (!camera.IsActiveAndEnabled()) return;  // since this frame began
  Camera::BeforeCulling->RaiseGuarded(&camera);
  Gather(camera);
  // A blind camera still gathers and raises its events, so what listens to them goes on working.
  if (!isBlind) {
    Surface& surface = SurfaceOf(&camera);
    Clear(surface, camera.background);
    // Tells DrawScenery that nothing but this background lies beneath. A camera without one draws
    // over an earlier picture, which a kept copy of the scenery would wipe out.
    m_Cleared = camera.background ? &surface : nullptr;
    Submit();
    m_Cleared = nullptr;
    if (camera.target) {
      Resolve(surface);
      GpuThread::Add([texture = camera.target->GpuName(), width = surface.width, height = surface.height] {
        glBindTexture(GL_TEXTURE_2D, texture);
        // Copies from the framebuffer that is bound for reading, which Resolve has just seen to.
        glCopyTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, 0, 0, width, height);
      });
    }
  }
  Camera::AfterDraw->RaiseGuarded(&camera);
}

// From now on it is drawn into. Depth and stencil always start anew.
void Painter::Clear(const Surface& surface, const std::optional<Color>& color) {
  GpuThread::Add([color, drawn = uint32_t(surface.drawn), width = surface.width, height = surface.height] {
    glBindFramebuffer(GL_FRAMEBUFFER, drawn);
    glViewport(0, 0, width, height);
    glDisable(GL_SCISSOR_TEST);
    // Clearing obeys the write masks and the scissor. A depth pass or a silhouette leaves some of
    // them closed, so all are opened first.
    glDepthMask(true);
    glStencilMask(255);
    glColorMask(true, true, true, true);
    if (color) glClearColor(color->r, color->g, color->b, color->a);
    glClear(GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT | (color ? GL_COLOR_BUFFER_BIT : 0u));
  });
}

void Painter::Gather(const Camera& camera) {
  View view = View::Of(camera);
  view.isCoarse = Screen::IsCoarse();
  view.fineUpTo = FineUpTo(view);
  m_List.Begin(view);
  // An index stays usable if the list grows while a renderer is being asked or drawn; an iterator
  // might not.
  for (size_t i = 0; i < m_Renderers.size(); ++i) {
    Renderer* renderer = m_Renderers[i];
    if (!renderer->isDrawn || renderer->isHosted || !camera.layers.Has(renderer->GetObject()->Layer())) continue;
    Guard(renderer->Info().name, [&] {
      Bounds bounds = renderer->WorldBounds();
      if (!view.Sees(bounds)) return;
      // The distance is measured along the view's direction, not straight to the eye, so it is
      // negative for a centre behind the eye.
      m_List.SetPlace(renderer->order, Dot(bounds.center - view.eye, view.forward), Length(bounds.extents));
      renderer->Draw(m_List);
    });
  }
  Camera::OnGather->RaiseGuarded(&m_List);
  m_List.Finish();
}

void Painter::SetView(const View& view) {
  ViewBlock block;
  block.toClip = view.toClip;
  constexpr double kTurnOfClouds = 1000;  // s, as the sky's shader has it: then they are where they were
  // Wrapped while still a double, since a float loses fractions of a second as the clock grows:
  // 1234.5 becomes 234.5.
  block.eye = Vector4(view.eye, float(std::fmod(Clock::Now(), kTurnOfClouds)));
  // Half the picture's extent at a distance of 1: a height of 1000 with pixels of 0.002 gives 1.
  float high = view.pixel * float(view.height) / 2, wide = view.pixel * float(view.width) / 2;
  block.right = Vector4(view.right * wide, 0), block.up = Vector4(view.up * high, 0);
  block.forward = Vector4(view.forward, 0);
  const Sky* sky = ShownSky();
  block.screen =
      Vector4(float(view.width), float(view.height), view.pixel * (m_Studio ? m_Studio->outlineScale : 1), 0);
  static const Color kShade(0.55f, 0.55f, 0.75f), kPale(0.8f, 0.9f, 1);
  block.shade = ToVector(sky ? sky->shade : kShade);
  block.skyTop = ToVector(sky ? sky->top : kPale);
  block.skyHorizon = ToVector(sky ? sky->horizon : kPale);
  block.skyBottom = ToVector(sky ? sky->bottom : kPale);
  // Haze from 50 to 250 stores 1 / 200 = 0.005. The lower limit keeps equal or swapped distances
  // from dividing by zero or turning negative.
  if (sky) block.haze = Vector4(sky->hazeFrom, 1 / std::max(sky->hazeTo - sky->hazeFrom, 1e-3f), sky->clouds, 0);
  if (m_Studio)
    SetSun(block, *m_Studio->sun);
  else
    SetLights(block, view.eye + view.forward * 8);
  m_HasLights = block.haze.w > 0;
  // The strongest channel alone counts; DrawBatch passes it on when it picks the program of a
  // mesh.
  m_SunBrightness = std::max({block.light.x, block.light.y, block.light.z});
  const Color background = view.camera && view.camera->background ? *view.camera->background : Color();
  // m_View is the key by which DrawScenery tells whether the view stood still. With the time in
  // it, no two frames would match.
  ViewBlock still = block;
  still.eye.w = 0;  // scenery doesn't look at the clock
  m_View.resize((sizeof(still) + sizeof(background)) / sizeof(uint32_t));
  std::memcpy(m_View.data(), static_cast<const void*>(&still), sizeof(still));
  // The background isn't in the block but shows between the scenery, so a change of it has to
  // change the key as well.
  std::memcpy(m_View.data() + sizeof(still) / sizeof(uint32_t), &background, sizeof(background));
  GpuThread::Add([block, buffer = BufferOf(m_ViewBuffer)] {
    glBindBuffer(GL_UNIFORM_BUFFER, buffer);
    glBufferData(GL_UNIFORM_BUFFER, sizeof(block), &block, GL_STREAM_DRAW);
    glBindBufferBase(GL_UNIFORM_BUFFER, Program::kViewBlock, buffer);
  });
}

// ---- To the driver

void Painter::Upload() {
  Fill(m_PoseBuffer, GL_ARRAY_BUFFER, m_List.m_BatchPoses);
  Fill(m_BoneBuffer, GL_UNIFORM_BUFFER, m_List.m_Bones);
  // Without quads there is nothing to draw from the quad array, so it isn't even made.
  if (m_List.m_Indices.empty()) return;
  if (!m_QuadArray) {
    m_QuadArray = GpuThread::New(GpuKind::VertexArray);
    // Done once: a vertex array remembers the buffers and the layout by name, and Fill replaces
    // the data of the same buffers.
    GpuThread::Add([array = uint32_t(m_QuadArray), vertices = BufferOf(m_VertexBuffer),
                    indices = BufferOf(m_IndexBuffer)] {
      glBindVertexArray(array);
      glBindBuffer(GL_ARRAY_BUFFER, vertices);
      glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indices);
      auto read = [](uint32_t place, int count, size_t offset) {
        glEnableVertexAttribArray(place);
        glVertexAttribPointer(place, count, GL_FLOAT, false, sizeof(DrawVertex), reinterpret_cast<const void*>(offset));
      };
      read(MeshBuffers::Position, 3, offsetof(DrawVertex, position));
      read(MeshBuffers::Uv, 2, offsetof(DrawVertex, uv));
      read(MeshBuffers::Extra, 2, offsetof(DrawVertex, extra));
      read(MeshBuffers::Color, 4, offsetof(DrawVertex, color));
    });
  }
  // The binding of an index buffer belongs to the bound vertex array. Filling the indices with a
  // mesh's array still bound would swap that mesh's index buffer.
  GpuThread::Add([array = uint32_t(m_QuadArray)] { glBindVertexArray(array); });
  Fill(m_VertexBuffer, GL_ARRAY_BUFFER, m_List.m_Vertices);
  Fill(m_IndexBuffer, GL_ELEMENT_ARRAY_BUFFER, m_List.m_Indices);
}

void Painter::Submit() {
  const View& view = m_List.GetView();
  const auto& batches = m_List.m_Batches;
  // Forgotten, so that the first batch of each list calls Use again, even if it looks like the
  // last one before.
  m_Program = nullptr;
  m_Material = nullptr;
  // The usual winding. DrawBatch turns it round for mirrored meshes and sets it back after each of
  // them.
  GpuThread::Add([] { glFrontFace(GL_CW); });
  SetView(view);
  Upload();
  // The overlay has no depth to sort things out, so its batches are drawn once each in the order
  // of the list.
  if (!view.camera) {
    for (const auto& batch : batches) DrawBatch(batch, Pass::Base);
  } else {
    // Each queue takes the run from here up to the first batch of a later queue, which needs the
    // list to be sorted by queue.
    auto from = batches.begin();
    for (int queue = 0; queue <= int(DrawQueue::Overlay); ++queue) {
      // Heroes are seen through the scenery, which is drawn already, but not through each other.
      for (const auto& batch : batches)
        if (queue == int(DrawQueue::Hero) && batch.material->shader->silhouette) DrawBatch(batch, Pass::Silhouette);
      auto to =
          std::find_if(from, batches.end(), [&](auto& batch) { return int(batch.material->shader->queue) > queue; });
      queue == int(DrawQueue::Scenery) ? DrawScenery(std::span(from, to)) : DrawInPasses(std::span(from, to));
      from = to;
      // Comes after the solid queues, whose depth hides it, and before the later ones, which blend
      // with what is behind them.
      if (queue == int(DrawQueue::Hero)) DrawSky();
    }
  }
  // Unbound, so that buffers bound later don't end up in the last mesh's array.
  GpuThread::Add([] { glBindVertexArray(0); });
}

void Painter::DrawScenery(std::span<const DrawList::Batch> batches) {
  constexpr int kUntilKept = 4;
  // Splits the run where paint begins, which must lie behind the rest. Paint gets passes of its
  // own, so it is drawn after the outlines of the other scenery.
  auto paint = std::ranges::partition_point(
      batches, [](const auto& batch) { return !DrawList::IsPaint(*batch.material->shader); });
  auto draw = [&] {
    DrawInPasses({batches.begin(), paint});
    DrawInPasses({paint, batches.end()});
  };
  // Smoothed surfaces can't be copied into.
  if (!m_Cleared || m_Cleared->samples > 0 || batches.empty()) return draw();
  Surface& surface = *m_Cleared;
  m_Scenery = m_View;
  const bool isKnown = m_List.DescribeScenery(m_Scenery);
  // A changed frame counts 0 and is drawn, as are the equal ones 1 to 4. The fourth is also kept,
  // and from the fifth on the copy replaces the drawing. Scenery that can't be described starts at
  // 0 each time.
  surface.stillFrames = isKnown && m_Scenery == surface.scenery ? surface.stillFrames + 1 : 0;
  // Swapped rather than copied, which hands the old key's memory back for the next frame.
  std::swap(surface.scenery, m_Scenery);
  if (surface.stillFrames > kUntilKept) return Copy(*surface.still, surface);
  draw();
  // Larger counts have returned above, so the copy is taken at exactly kUntilKept.
  if (surface.stillFrames < kUntilKept) return;
  if (!surface.still) surface.still = std::make_unique<Surface>(surface.width, surface.height, 0);
  Copy(surface, *surface.still);
  // Copy leaves its target bound for drawing, which is the kept surface here. The queues that
  // follow belong into the camera's own.
  GpuThread::Add([drawn = uint32_t(surface.drawn)] { glBindFramebuffer(GL_FRAMEBUFFER, drawn); });
}

// Drawing goes on in the second.
void Painter::Copy(const Surface& from, const Surface& to) {
  GpuThread::Add([width = from.width, height = from.height, from = uint32_t(from.drawn), to = uint32_t(to.drawn)] {
    glBindFramebuffer(GL_READ_FRAMEBUFFER, from);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, to);
    glDisable(GL_SCISSOR_TEST);
    // Depth goes along, so that heroes and what comes later are still hidden by scenery that
    // wasn't drawn. A blit of depth and stencil has to use GL_NEAREST and equal formats, which all
    // surfaces share.
    glBlitFramebuffer(0, 0, width, height, 0, 0, width, height,
                      GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT, GL_NEAREST);
  });
}

void Painter::DrawInPasses(std::span<const DrawList::Batch> batches) {
  for (const auto& batch : batches) {
    const Shader& shader = *batch.material->shader;
    // Of what is see-through only the front shows, not its own inside.
    if (batch.mesh && shader.blend != Blend::Opaque && shader.depthWrite) DrawBatch(batch, Pass::Depth);
    DrawBatch(batch, Pass::Base);
  }
  // At the lowest level an outline is thinner than a pixel: only heroes are worth drawing twice for it.
  const bool isThrifty = m_List.GetView().isCoarse && Screen::QualityLevel() == 0;
  // A second round, so that outlines meet the finished depth of all batches of this run and stay
  // hidden behind nearer ones.
  for (const auto& batch : batches) {
    const Shader& shader = *batch.material->shader;
    if (isThrifty && shader.queue == DrawQueue::Scenery) continue;
    if (shader.outline && batch.material->GetFloat("_OutlineWidth") > 0) DrawBatch(batch, Pass::Outline);
  }
}

const Sky* Painter::ShownSky() const {
  if (m_Studio) return m_Studio->sky;
  // The sky that was added last wins.
  return Sky::Active->IsEmpty() ? nullptr : (*Sky::Active)[Sky::Active->Count() - 1];
}

// Behind everything solid, so that it costs only the pixels that it keeps.
void Painter::DrawSky() {
  const Sky* sky = ShownSky();
  // Without a background the camera keeps the picture beneath, which a sky would cover.
  if (!sky || !sky->isVisible || !m_List.GetView().camera->background) return;
  Ref<Material> material = Resources::Load<Material>("Materials/Sky");
  const Program* program = material ? ProgramFor(*material, {}) : nullptr;
  if (!program) return;
  SetState(*material->shader, Pass::Base);
  program->Use(*material, nullptr);
  // The sky has called Use outside of DrawBatch, so the remembered program no longer tells what is
  // bound.
  m_Program = nullptr;
  GpuThread::Add([] {
    glBindVertexArray(0);
    glDrawArrays(GL_TRIANGLES, 0, 3);
  });
  ++counts.drawCalls;
}

void Painter::SetState(const Shader& shader, Pass pass) {
  // The list is asked now, not in the closure, as it may hold another view by then. Without a
  // camera, as in the overlay, depth isn't tested.
  GpuThread::Add([pass, blend = shader.blend, isTested = shader.depthTest && m_List.GetView().camera,
                  writesDepth = shader.depthWrite, bothSides = shader.bothSides, offset = shader.depthOffset] {
    auto set = [](uint32_t what, bool on) { on ? glEnable(what) : glDisable(what); };
    bool blends = blend != Blend::Opaque || pass == Pass::Silhouette;
    set(GL_BLEND, blends && pass != Pass::Outline && pass != Pass::Depth);
    // Additive light leaves the alpha of the picture as it was.
    if (blend == Blend::Additive)
      glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE, GL_ZERO, GL_ONE);
    else
      glBlendFuncSeparate(blend == Blend::Premultiplied ? GL_ONE : GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE,
                          GL_ONE_MINUS_SRC_ALPHA);
    set(GL_DEPTH_TEST, isTested);
    // A silhouette shows just where something nearer has been drawn. LEQUAL lets the base pass
    // through at the very depth that its own depth pass has written.
    glDepthFunc(pass == Pass::Silhouette ? GL_GREATER : GL_LEQUAL);
    // What is see-through writes its depth in the depth pass, not in the base pass; opaque shaders
    // write it in the base pass.
    glDepthMask(writesDepth && pass != Pass::Silhouette && (pass != Pass::Base || blend == Blend::Opaque));
    glColorMask(pass != Pass::Depth, pass != Pass::Depth, pass != Pass::Depth, pass != Pass::Depth);
    set(GL_CULL_FACE, !bothSides || pass == Pass::Outline);
    // An outline shows its far sides alone; its near ones would cover the shape itself.
    glCullFace(pass == Pass::Outline ? GL_FRONT : GL_BACK);
    set(GL_POLYGON_OFFSET_FILL, offset != 0);
    // Negated: a positive offset pulls the surface towards the eye, so that it wins over one it
    // lies on.
    glPolygonOffset(-offset, -offset);
    set(GL_STENCIL_TEST, pass == Pass::Silhouette);
    if (pass == Pass::Silhouette) {
      glStencilMask(kSeenThrough);
      // Overlapping triangles would blend twice and look darker or denser there. The first sets
      // the bit, which turns the others away until the next Clear.
      glStencilFunc(GL_NOTEQUAL, kSeenThrough, kSeenThrough);  // each place once
      glStencilOp(GL_KEEP, GL_KEEP, GL_REPLACE);
    }
    // Undoes the clip of a former quad; SetQuadState therefore has to come after SetState.
    glDisable(GL_SCISSOR_TEST);
  });
}

void Painter::SetQuadState(const Material& material, const QuadStyle& style) {
  // From "never" to "always", as the engine counts them.
  int test = material.GetInt("_StencilComp");
  // 8 is "always" and 3 is "equal", so a quad within masks appears only where the stencil holds
  // exactly its own value.
  if (test == 8 && style.stencil > 0) test = 3;  // who says nothing shows inside of masks
  // A hidden mask still writes the stencil, so what is inside of it stays cut.
  if (style.isHidden) GpuThread::Add([] { glColorMask(false, false, false, false); });
  if ((test >= 1 && test < 8) || style.stencilWrite != StencilWrite::Keep) {
    GpuThread::Add([test, stencil = style.stencil, write = style.stencilWrite] {
      glEnable(GL_STENCIL_TEST);
      glStencilMask(~kSeenThrough);
      // GL's tests follow each other in the same order: 1 gives GL_NEVER, 3 gives GL_EQUAL. 0
      // counts as 8, GL_ALWAYS. The silhouettes' bit is left out of comparing and writing.
      glStencilFunc(GL_NEVER + uint32_t(test >= 1 ? test - 1 : 7), stencil, ~kSeenThrough);
      glStencilOp(GL_KEEP, GL_KEEP,
                  write == StencilWrite::Up     ? GL_INCR
                  : write == StencilWrite::Down ? GL_DECR
                                                : GL_KEEP);
    });
  }
  if (!style.clip) return;
  float scale = DrawnScale(m_List.GetView(), m_Studio);
  Vector2 low = style.clip->Min() * scale, high = style.clip->Max() * scale;
  int x = int(std::lround(low.x)), y = int(std::lround(low.y));
  // The edges are rounded, not the width, so neighbouring clips meet without a gap: 10.4 to 20.6
  // becomes 10 to 21, a width of 11. GL refuses negative sizes, hence the 0.
  int width = std::max(0, int(std::lround(high.x)) - x), height = std::max(0, int(std::lround(high.y)) - y);
  GpuThread::Add([=] {
    glEnable(GL_SCISSOR_TEST);
    glScissor(x, y, width, height);
  });
}

// None when the driver can't compile it, or hasn't yet and nobody waits for that.
const Program* Painter::ProgramFor(const Material& material, Program::Kind kind) {
  Program* program = Program::For(material, kind);
  if (!program) return nullptr;
  if (patience != Patience::None && !program->IsCompiled()) {
    // The batch is left out, and DrawOverlay sees by this that the frame mustn't be presented.
    m_IsWhole = false;
    return nullptr;
  }
  return program->IsUsable() ? program : nullptr;
}

void Painter::DrawBatch(const DrawList::Batch& batch, Pass pass) {
  bool hasBones = batch.mesh && batch.mesh->bones >= 0;
  MeshBuffers* buffers = batch.mesh ? &batch.mesh->mesh->Buffers() : nullptr;
  Texture* texture = batch.quads ? batch.quads->style.texture : nullptr;
  // Lights matter to the base pass of meshes alone, so the other passes and quads ask for no
  // variant with them.
  const Program* program = ProgramFor(
      *batch.material, {pass, hasBones, batch.quads != nullptr, m_HasLights && batch.mesh && pass == Pass::Base,
                        batch.quads ? batch.brightness : m_SunBrightness});
  if (!program) {
    if (texture) texture->GpuName();  // is painted meanwhile
    return;
  }
  // Use is skipped for neighbours that share all three, which is why whoever calls it elsewhere
  // has to reset m_Program.
  if (program != m_Program || batch.material != m_Material || texture != m_Texture) {
    program->Use(*batch.material, texture);
    m_Program = program, m_Material = batch.material, m_Texture = texture;
  }
  SetState(*batch.material->shader, pass);
  ++counts.drawCalls;
  if (batch.quads) {
    SetQuadState(*batch.material, batch.quads->style);
    GpuThread::Add([array = uint32_t(m_QuadArray), first = Offset(batch.first, sizeof(uint32_t)), count = batch.count,
                    isFine = batch.isFine] {
      glBindVertexArray(array);
      int usual = 0;
      // Acts on the texture that Use has bound. The filter belongs to the texture, which other
      // batches may share, so it is put back right after drawing.
      if (isFine) glGetTexParameteriv(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, &usual);
      const bool leavesLevels = usual == GL_LINEAR_MIPMAP_LINEAR;
      if (leavesLevels) glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
      glDrawElements(GL_TRIANGLES, count, GL_UNSIGNED_INT, first);
      if (leavesLevels) glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, usual);
    });
    counts.triangles += batch.count / 3;
    return;
  }
  MeshBuffers::Slot slot = buffers->SlotAt(batch.mesh->slot);
  // Details lie at the front of a slot's indices and get no outline: first 300, count 900 and 120
  // details leave 780 from 420 on.
  if (pass == Pass::Outline) slot.first += slot.details, slot.count -= slot.details;
  GpuThread::Add([array = buffers->VertexArray(), isMirrored = batch.mesh->isMirrored] {
    glBindVertexArray(array);
    // Mirroring turns the winding of triangles round; without this the wrong sides would be
    // culled.
    glFrontFace(isMirrored ? GL_CCW : GL_CW);
  });
  const void* first = Offset(slot.first, sizeof(uint32_t));
  if (hasBones) {
    GpuThread::Add([first, count = slot.count, bones = uint32_t(m_BoneBuffer), place = batch.mesh->bones] {
      constexpr long kPose = sizeof(DrawList::Pose);
      // Shows the shader a window onto the shared buffer that begins at this mesh's first pose. GL
      // wants that start to be a multiple of the driver's alignment.
      glBindBufferRange(GL_UNIFORM_BUFFER, Program::kBonesBlock, bones, place * kPose, Program::kMostBones * kPose);
      glDrawElements(GL_TRIANGLES, count, GL_UNSIGNED_INT, first);
      glFrontFace(GL_CW);
    });
  } else {
    GpuThread::Add(
        [first, count = slot.count, poses = uint32_t(m_PoseBuffer), place = batch.first, number = batch.count] {
          glBindBuffer(GL_ARRAY_BUFFER, poses);
          for (uint32_t row = 0; row < 3; ++row) {
            // ES 3.0 can't start at a later instance, so the attributes themselves are moved to
            // the batch's first pose. Each pose is read as three rows of four floats: row 1 lies
            // 16 bytes into it.
            glEnableVertexAttribArray(MeshBuffers::Pose + row);
            glVertexAttribPointer(MeshBuffers::Pose + row, 4, GL_FLOAT, false, sizeof(DrawList::Pose),
                                  Offset(place, sizeof(DrawList::Pose), row * sizeof(Vector4)));
          }
          glDrawElementsInstanced(GL_TRIANGLES, count, GL_UNSIGNED_INT, first, number);
          glFrontFace(GL_CW);
        });
  }
  // A slot of 36 indices drawn 5 times counts 60 triangles.
  counts.triangles += slot.count / 3 * batch.count;
}

}  // namespace engine
