#include "engine/graphics/Painter.h"

#include <GLES3/gl3.h>

#include "engine/base/Log.h"
#include "engine/canvas/Curtain.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/MeshBuffers.h"
#include "engine/graphics/Renderer.h"
#include "engine/graphics/Sky.h"
#include "engine/graphics/Window.h"
#include "engine/world/Clock.h"
#include "engine/world/Frame.h"
#include "engine/world/Object.h"
#include "engine/world/Resources.h"

namespace engine {
namespace {

[[maybe_unused]] const EngineLayer s_Graphics([] { Frame::OnDraw->Add([] { Painter::Current->DrawFrame(); }); });

constexpr int kLights = 4;
constexpr uint32_t kSeenThrough = 128;  // the stencil's bit for silhouettes; masks have the others

// As the shaders' block "View" has it.
struct ViewBlock {
  Matrix4 toClip;
  Vector4 eye;                 // w: time
  Vector4 right, up, forward;  // to the picture's edges at a distance of 1
  Vector4 screen;              // width, height, size of a pixel at a distance of 1
  Vector4 lightWay, light, shade;
  Vector4 skyTop, skyHorizon, skyBottom;
  Vector4 haze;             // from, to, clouds, number of lights
  Vector4 places[kLights];  // w: range
  Vector4 colors[kLights];
};

Vector4 ToVector(Color color) { return {color.r, color.g, color.b, color.a}; }

// Pixels that are drawn, for each one of the view.
float DrawnScale(const View& view, bool isPhoto) {
  return view.camera && !view.camera->target && !isPhoto ? Screen::WorldScale() : 1;
}

uint32_t MakeBuffer(GpuHandle& handle, uint32_t kind) {
  if (!handle) {
    uint32_t name = 0;
    glGenBuffers(1, &name);
    handle = {GpuKind::Buffer, name};
  }
  glBindBuffer(kind, handle);
  return handle;
}

template <class T>
void Fill(GpuHandle& handle, uint32_t kind, const std::vector<T>& data) {
  if (data.empty()) return;
  MakeBuffer(handle, kind);
  glBufferData(kind, long(data.size() * sizeof(T)), data.data(), GL_STREAM_DRAW);
}

void SetSun(ViewBlock& block, const Light& sun) {
  block.lightWay = Vector4(sun.GetTransform()->Forward(), 0);
  block.light = ToVector(sun.color * sun.intensity);
}

// The nearest and strongest ones.
void SetLights(ViewBlock& block, Vector3 around) {
  block.lightWay = Vector4(Normalized(Vector3(-0.4f, -1, 0.6f)), 0);
  block.light = Vector4(1, 1, 1, 1);
  std::array<std::pair<float, const Light*>, kLights> best{};
  for (const Light& light : *Light::Active) {
    if (light.isBaked) continue;
    if (light.kind == LightKind::Directional) {
      SetSun(block, light);  // the newest stays
      continue;
    }
    float weight = light.intensity * light.range / (1 + Distance(light.GetTransform()->Position(), around));
    std::pair<float, const Light*> entry(weight, &light);
    for (auto& place : best)
      if (entry.first > place.first) std::swap(entry, place);
  }
  for (int i = 0; i < kLights; ++i) {
    const Light* light = best[size_t(i)].second;
    if (!light) break;  // the strongest come first
    block.haze.w = float(i + 1);
    block.places[i] = Vector4(light->GetTransform()->Position(), light->range);
    block.colors[i] = ToVector(light->color * light->intensity);
  }
}

}  // namespace

// ---- Buffers

Painter::Surface::Surface(int width, int height, int samples) : width(width), height(height), samples(samples) {
  auto storage = [&](GpuHandle& handle, uint32_t format, int samples) {
    uint32_t name = 0;
    glGenRenderbuffers(1, &name);
    handle = {GpuKind::Renderbuffer, name};
    glBindRenderbuffer(GL_RENDERBUFFER, name);
    glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, format, width, height);
  };
  auto frame = [](GpuHandle& handle) {
    uint32_t name = 0;
    glGenFramebuffers(1, &name);
    handle = {GpuKind::Framebuffer, name};
    glBindFramebuffer(GL_FRAMEBUFFER, name);
  };
  storage(color, GL_RGBA8, samples);
  storage(depth, GL_DEPTH24_STENCIL8, samples);
  frame(drawn);
  glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, color);
  glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER, depth);
  if (samples == 0) return;
  storage(result, GL_RGBA8, 0);
  frame(copied);
  glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, result);
}

Painter::Surface& Painter::SurfaceOf(const Camera* camera) {
  constexpr int kSamples[] = {0, 2, 4};
  int samples = kSamples[Screen::QualityLevel()];
  if (camera && camera->target) return SurfaceFor(camera->target->Size(), samples, true);
  return SurfaceFor(Screen::WorldSize(), samples);
}

Painter::Surface& Painter::WholeScreen() {
  return Screen::WorldSize() == Screen::Size() ? SurfaceOf(nullptr) : SurfaceFor(Screen::Size(), 0);
}

Painter::Surface& Painter::SurfaceFor(Vector2 size, int samples, bool isAside) {
  int width = int(size.x), height = int(size.y);
  auto found = std::find_if(m_Surfaces.begin(), m_Surfaces.end(), [&](const auto& surface) {
    return surface->width == width && surface->height == height && surface->samples == samples &&
           surface->isAside == isAside;
  });
  if (found == m_Surfaces.end()) found = m_Surfaces.insert(found, std::make_unique<Surface>(width, height, samples));
  (*found)->lastFrame = drawnFrames;
  (*found)->isAside = isAside;
  return **found;
}

// Afterwards what was drawn can be read.
void Painter::Resolve(Surface& surface) {
  glBindFramebuffer(GL_READ_FRAMEBUFFER, surface.drawn);
  glDisable(GL_SCISSOR_TEST);
  if (!surface.copied) return;
  glBindFramebuffer(GL_DRAW_FRAMEBUFFER, surface.copied);
  glBlitFramebuffer(0, 0, surface.width, surface.height, 0, 0, surface.width, surface.height, GL_COLOR_BUFFER_BIT,
                    GL_NEAREST);
  glBindFramebuffer(GL_READ_FRAMEBUFFER, surface.copied);
}

Picture Painter::Read(const Surface& surface) {
  Picture picture(surface.width, surface.height);
  glBindFramebuffer(GL_FRAMEBUFFER, surface.copied ? surface.copied : surface.drawn);
  glReadPixels(0, 0, surface.width, surface.height, GL_RGBA, GL_UNSIGNED_BYTE, picture.pixels.data());
  return picture;
}

Picture Painter::Capture() {
  if (!drawnFrames || !Window::UseContext()) return {};
  Picture picture = Read(WholeScreen());
  for (Color32& pixel : picture.pixels) pixel.a = 255;
  return picture;
}

Picture Painter::Photograph(const Camera& camera, const Studio& studio) {
  m_Studio = &studio;
  m_List.Begin(View::Of(camera));
  for (Renderer* renderer : studio.renderers) renderer->Draw(m_List);
  m_List.Finish();
  Surface surface(camera.PixelWidth(), camera.PixelHeight(), 4);
  Clear(surface, camera.background);
  Submit();
  Resolve(surface);
  m_Studio = nullptr;
  return Read(surface);
}

void Painter::CopyPicture(const Camera& camera, uint32_t framebuffer, int width, int height) {
  Surface& surface = SurfaceOf(&camera);
  Resolve(surface);
  glBindFramebuffer(GL_DRAW_FRAMEBUFFER, framebuffer);
  glBlitFramebuffer(0, 0, surface.width, surface.height, 0, 0, width, height, GL_COLOR_BUFFER_BIT, GL_LINEAR);
}

// ---- A frame

void Painter::Enter(Renderer& renderer) {
  renderer.m_Place = int(m_Renderers.size());
  m_Renderers.push_back(&renderer);
}

void Painter::Leave(Renderer& renderer) {
  if (renderer.m_Place < 0) return;
  m_Renderers.back()->m_Place = renderer.m_Place;
  m_Renderers[size_t(renderer.m_Place)] = m_Renderers.back();
  m_Renderers.pop_back();
  renderer.m_Place = -1;
}

void Painter::DrawFrame() {
  if (!Window::UseContext()) return;
  (*GpuTrash::Current)->Empty();
  counts = {};
  ++drawnFrames;
  std::erase_if(m_Surfaces, [&](const auto& surface) { return surface->lastFrame < drawnFrames - 100; });
  Clear(SurfaceOf(nullptr), Color::Black());
  Camera::InOrder(m_Cameras);
  const bool isHidden = Curtain::IsAnyDrawn();
  for (Camera* camera : m_Cameras)
    if (!isHidden || camera->target) DrawCamera(*camera);
  DrawOverlay();
}

void Painter::DrawOverlay() {
  Surface &world = SurfaceOf(nullptr), &screen = WholeScreen();
  m_List.Begin(View::OfScreen(screen.width, screen.height));
  Screen::OnOverlay->RaiseGuarded(&m_List);
  m_List.Finish();
  if (isBlind) return;
  if (&world != &screen) {
    Resolve(world);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, screen.drawn);
    glBlitFramebuffer(0, 0, world.width, world.height, 0, 0, screen.width, screen.height, GL_COLOR_BUFFER_BIT,
                      GL_LINEAR);
  }
  Clear(screen, {});
  Submit();
  Resolve(screen);
  if (Window::IsHidden()) return;
  Vector2 window = Window::PixelSize();
  glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
  glBlitFramebuffer(0, 0, screen.width, screen.height, 0, 0, int(window.x), int(window.y), GL_COLOR_BUFFER_BIT,
                    GL_LINEAR);
  Window::Present();
}

void Painter::DrawCamera(Camera& camera) {
  if (!camera.IsActiveAndEnabled()) return;  // since this frame began
  Camera::BeforeCulling->RaiseGuarded(&camera);
  Gather(camera);
  if (!isBlind) {
    Surface& surface = SurfaceOf(&camera);
    Clear(surface, camera.background);
    Submit();
    if (camera.target) {
      Resolve(surface);
      uint32_t texture = camera.target->GpuName();
      glBindTexture(GL_TEXTURE_2D, texture);
      glCopyTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, 0, 0, surface.width, surface.height);
    }
  }
  Camera::AfterDraw->RaiseGuarded(&camera);
}

// From now on it is drawn into. Depth and stencil always start anew.
void Painter::Clear(Surface& surface, const std::optional<Color>& color) {
  glBindFramebuffer(GL_FRAMEBUFFER, surface.drawn);
  glViewport(0, 0, surface.width, surface.height);
  glDisable(GL_SCISSOR_TEST);
  glDepthMask(true);
  glStencilMask(255);
  glColorMask(true, true, true, true);
  if (color) glClearColor(color->r, color->g, color->b, color->a);
  glClear(GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT | (color ? GL_COLOR_BUFFER_BIT : 0u));
}

void Painter::Gather(const Camera& camera) {
  View view = View::Of(camera);
  view.isCoarse = Screen::IsCoarse();
  m_List.Begin(view);
  for (size_t i = 0; i < m_Renderers.size(); ++i) {
    Renderer* renderer = m_Renderers[i];
    if (renderer->isHosted || !camera.layers.Has(renderer->GetObject()->Layer())) continue;
    Guard(renderer->Info().name, [&] {
      Bounds bounds = renderer->WorldBounds();
      if (!view.Sees(bounds)) return;
      m_List.SetPlace(renderer->order, Dot(bounds.center - view.eye, view.forward));
      renderer->Draw(m_List);
    });
  }
  Camera::OnGather->RaiseGuarded(&m_List);
  m_List.Finish();
}

void Painter::SetView(const View& view) {
  ViewBlock block;
  block.toClip = view.toClip;
  block.eye = Vector4(view.eye, float(std::fmod(Clock::Now(), 3600.0)));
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
  block.haze = sky ? Vector4(sky->hazeFrom, sky->hazeTo, sky->clouds, 0) : Vector4(1e6f, 2e6f, 0, 0);
  if (m_Studio)
    SetSun(block, *m_Studio->sun);
  else
    SetLights(block, view.eye + view.forward * 8);
  MakeBuffer(m_ViewBuffer, GL_UNIFORM_BUFFER);
  glBufferData(GL_UNIFORM_BUFFER, sizeof(block), &block, GL_STREAM_DRAW);
  glBindBufferBase(GL_UNIFORM_BUFFER, Program::kViewBlock, m_ViewBuffer);
}

// ---- To the driver

void Painter::Upload() {
  Fill(m_PoseBuffer, GL_ARRAY_BUFFER, m_List.m_BatchPoses);
  Fill(m_BoneBuffer, GL_UNIFORM_BUFFER, m_List.m_Bones);
  if (m_List.m_Indices.empty()) return;
  if (!m_QuadArray) {
    uint32_t name = 0;
    glGenVertexArrays(1, &name);
    m_QuadArray = {GpuKind::VertexArray, name};
    glBindVertexArray(name);
    MakeBuffer(m_VertexBuffer, GL_ARRAY_BUFFER);
    MakeBuffer(m_IndexBuffer, GL_ELEMENT_ARRAY_BUFFER);
    auto read = [](uint32_t place, int count, size_t offset) {
      glEnableVertexAttribArray(place);
      glVertexAttribPointer(place, count, GL_FLOAT, false, sizeof(DrawVertex), reinterpret_cast<const void*>(offset));
    };
    read(MeshBuffers::Position, 3, offsetof(DrawVertex, position));
    read(MeshBuffers::Uv, 2, offsetof(DrawVertex, uv));
    read(MeshBuffers::Extra, 2, offsetof(DrawVertex, extra));
    read(MeshBuffers::Color, 4, offsetof(DrawVertex, color));
  }
  glBindVertexArray(m_QuadArray);
  Fill(m_VertexBuffer, GL_ARRAY_BUFFER, m_List.m_Vertices);
  Fill(m_IndexBuffer, GL_ELEMENT_ARRAY_BUFFER, m_List.m_Indices);
}

void Painter::Submit() {
  const View& view = m_List.GetView();
  const auto& batches = m_List.m_Batches;
  m_Program = nullptr;
  m_Material = nullptr;
  glFrontFace(GL_CW);
  SetView(view);
  Upload();
  if (!view.camera) {
    for (const auto& batch : batches) DrawBatch(batch, Pass::Base);
  } else {
    auto from = batches.begin();
    for (int queue = 0; queue <= int(DrawQueue::Overlay); ++queue) {
      // Heroes are seen through the scenery, which is drawn already, but not through each other.
      for (const auto& batch : batches)
        if (queue == int(DrawQueue::Hero) && batch.material->shader->silhouette) DrawBatch(batch, Pass::Silhouette);
      auto to =
          std::find_if(from, batches.end(), [&](auto& batch) { return int(batch.material->shader->queue) > queue; });
      DrawInPasses(std::span(from, to));
      from = to;
      if (queue == int(DrawQueue::Hero)) DrawSky();
    }
  }
  glBindVertexArray(0);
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
  for (const auto& batch : batches) {
    const Shader& shader = *batch.material->shader;
    if (isThrifty && shader.queue == DrawQueue::Scenery) continue;
    if (shader.outline && batch.material->GetFloat("_OutlineWidth") > 0) DrawBatch(batch, Pass::Outline);
  }
}

const Sky* Painter::ShownSky() const {
  if (m_Studio) return m_Studio->sky;
  return Sky::Active->IsEmpty() ? nullptr : (*Sky::Active)[Sky::Active->Count() - 1];
}

// Behind everything solid, so that it costs only the pixels that it keeps.
void Painter::DrawSky() {
  const Sky* sky = ShownSky();
  if (!sky || !sky->isVisible || !m_List.GetView().camera->background) return;
  Ref<Material> material = Resources::Load<Material>("Materials/Sky");
  const Program* program = material ? Program::For(*material, {}) : nullptr;
  if (!program) return;
  SetState(*material->shader, Pass::Base);
  program->Use(*material, nullptr);
  m_Program = nullptr;
  glBindVertexArray(0);
  glDrawArrays(GL_TRIANGLES, 0, 3);
  ++counts.drawCalls;
}

void Painter::SetState(const Shader& shader, Pass pass) {
  auto set = [](uint32_t what, bool on) { on ? glEnable(what) : glDisable(what); };
  bool blends = shader.blend != Blend::Opaque || pass == Pass::Silhouette;
  set(GL_BLEND, blends && pass != Pass::Outline && pass != Pass::Depth);
  if (shader.blend == Blend::Additive)
    glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE, GL_ZERO, GL_ONE);
  else
    glBlendFuncSeparate(shader.blend == Blend::Premultiplied ? GL_ONE : GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE,
                        GL_ONE_MINUS_SRC_ALPHA);
  set(GL_DEPTH_TEST, shader.depthTest && m_List.GetView().camera);
  glDepthFunc(pass == Pass::Silhouette ? GL_GREATER : GL_LEQUAL);
  glDepthMask(shader.depthWrite && pass != Pass::Silhouette && (pass != Pass::Base || shader.blend == Blend::Opaque));
  glColorMask(pass != Pass::Depth, pass != Pass::Depth, pass != Pass::Depth, pass != Pass::Depth);
  set(GL_CULL_FACE, !shader.bothSides || pass == Pass::Outline);
  glCullFace(pass == Pass::Outline ? GL_FRONT : GL_BACK);
  set(GL_POLYGON_OFFSET_FILL, shader.depthOffset != 0);
  glPolygonOffset(-shader.depthOffset, -shader.depthOffset);
  set(GL_STENCIL_TEST, pass == Pass::Silhouette);
  if (pass == Pass::Silhouette) {
    glStencilMask(kSeenThrough);
    glStencilFunc(GL_NOTEQUAL, kSeenThrough, kSeenThrough);  // each place once
    glStencilOp(GL_KEEP, GL_KEEP, GL_REPLACE);
  }
  glDisable(GL_SCISSOR_TEST);
}

void Painter::SetQuadState(const Material& material, const QuadStyle& style) {
  // From "never" to "always", as the engine counts them.
  int test = material.GetInt("_StencilComp");
  if (test == 8 && style.stencil > 0) test = 3;  // who says nothing shows inside of masks
  if (style.isHidden) glColorMask(false, false, false, false);
  if ((test >= 1 && test < 8) || style.stencilWrite != StencilWrite::Keep) {
    glEnable(GL_STENCIL_TEST);
    glStencilMask(~kSeenThrough);
    glStencilFunc(GL_NEVER + uint32_t(test >= 1 ? test - 1 : 7), style.stencil, ~kSeenThrough);
    uint32_t write = style.stencilWrite == StencilWrite::Up     ? GL_INCR
                     : style.stencilWrite == StencilWrite::Down ? GL_DECR
                                                                : GL_KEEP;
    glStencilOp(GL_KEEP, GL_KEEP, write);
  }
  if (!style.clip) return;
  glEnable(GL_SCISSOR_TEST);
  float scale = DrawnScale(m_List.GetView(), m_Studio);
  Vector2 low = style.clip->Min() * scale, high = style.clip->Max() * scale;
  int x = int(std::lround(low.x)), y = int(std::lround(low.y));
  glScissor(x, y, std::max(0, int(std::lround(high.x)) - x), std::max(0, int(std::lround(high.y)) - y));
}

void Painter::DrawBatch(const DrawList::Batch& batch, Pass pass) {
  bool hasBones = batch.mesh && batch.mesh->bones >= 0;
  const Program* program = Program::For(*batch.material, {pass, hasBones, batch.quads != nullptr});
  if (!program) return;
  MeshBuffers* buffers = batch.mesh ? &batch.mesh->mesh->Buffers() : nullptr;
  Texture* texture = batch.quads ? batch.quads->style.texture : nullptr;
  if (program != m_Program || batch.material != m_Material || texture != m_Texture) {
    program->Use(*batch.material, texture);
    m_Program = program, m_Material = batch.material, m_Texture = texture;
  }
  SetState(*batch.material->shader, pass);
  ++counts.drawCalls;
  if (batch.quads) {
    SetQuadState(*batch.material, batch.quads->style);
    glBindVertexArray(m_QuadArray);
    glDrawElements(GL_TRIANGLES, batch.count, GL_UNSIGNED_INT, reinterpret_cast<const void*>(size_t(batch.first) * 4));
    counts.triangles += batch.count / 3;
    return;
  }
  MeshBuffers::Slot slot = buffers->SlotAt(batch.mesh->slot);
  if (pass == Pass::Outline) slot.first += slot.details, slot.count -= slot.details;
  const void* first = reinterpret_cast<const void*>(size_t(slot.first) * 4);
  glBindVertexArray(buffers->VertexArray());
  glFrontFace(batch.mesh->isMirrored ? GL_CCW : GL_CW);
  if (hasBones) {
    constexpr size_t kPose = sizeof(DrawList::Pose);
    glBindBufferRange(GL_UNIFORM_BUFFER, Program::kBonesBlock, m_BoneBuffer, long(size_t(batch.mesh->bones) * kPose),
                      long(Program::kMostBones * kPose));
    glDrawElements(GL_TRIANGLES, slot.count, GL_UNSIGNED_INT, first);
  } else {
    glBindBuffer(GL_ARRAY_BUFFER, m_PoseBuffer);
    for (uint32_t row = 0; row < 3; ++row) {
      size_t offset = size_t(batch.first) * sizeof(DrawList::Pose) + row * sizeof(Vector4);
      glEnableVertexAttribArray(MeshBuffers::Pose + row);
      glVertexAttribPointer(MeshBuffers::Pose + row, 4, GL_FLOAT, false, sizeof(DrawList::Pose),
                            reinterpret_cast<const void*>(offset));
    }
    glDrawElementsInstanced(GL_TRIANGLES, slot.count, GL_UNSIGNED_INT, first, batch.count);
  }
  glFrontFace(GL_CW);
  counts.triangles += slot.count / 3 * batch.count;
}

}  // namespace engine
