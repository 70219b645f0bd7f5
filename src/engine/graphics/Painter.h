#pragma once

#include <atomic>

#include "engine/graphics/DrawList.h"
#include "engine/graphics/Gpu.h"
#include "engine/graphics/Picture.h"
#include "engine/graphics/Program.h"
#include "engine/graphics/Screen.h"

namespace engine {

class Light;
class Renderer;
class Sky;

// Makes the pictures of one world: gathers what its cameras see, and adds the calls that draw it.
class Painter {
 public:
  static inline PerWorld<Painter> Current;

  void DrawFrame();
  Picture Capture();
  // In Camera::AfterDraw: what that camera has drawn, stretched to a buffer of this size.
  void CopyPicture(const Camera& camera, uint32_t framebuffer, int width, int height);

  // Things that are in no scene, with a light and air of their own.
  struct Studio {
    std::vector<Renderer*> renderers;
    const Light* sun = nullptr;
    const Sky* sky = nullptr;
    float outlineScale = 1;
  };
  struct Print {
    Picture picture;  // its colours are multiplied by their alpha
    std::atomic<bool> isDone = false;
  };
  // For a painter that draws no frames. The driver fills the print later, so that must last until then. False when a
  // patient painter lacks a program that is being compiled.
  bool Photograph(const Camera& camera, const Studio& studio, Print& print);

  // The parts of a frame for each camera: what it sees, made ready, then the calls to the driver.
  void Gather(const Camera& camera);
  void Submit();

  // All enabled renderers, in no order.
  void Enter(Renderer& renderer);
  void Leave(Renderer& renderer);

  Screen::Counts counts;
  int drawnFrames = 0;
  enum class Patience { None, UntilWhole, UntilDrawn };  // see Screen::DrawWhenReady
  Patience patience = Patience::None;
  bool isLeftOut = false;  // the present picture, since the driver is still at the former one
  bool isBlind = false;    // nothing goes to the driver, all else happens: for tests that look at a later frame only

 private:
  // Buffers that cameras draw into, smoothed and copied out when they are done.
  struct Surface {
    Surface(int width, int height, int samples);
    Surface(int width, int height) : width(width), height(height), samples(0) {}  // the window
    int width, height, samples;
    int lastFrame = 0;     // that used it
    bool isAside = false;  // for cameras that draw into textures
    GpuHandle color, depth, drawn, result, copied;

    // Scenery that stands still, as behind a menu, is drawn once and copied from then on.
    std::vector<uint32_t> scenery;  // what decided how it looked in the last frame
    int stillFrames = 0;            // that it looks so
    std::unique_ptr<Surface> still;
  };
  Surface& SurfaceFor(Vector2 size, int samples, bool isAside = false);
  Surface& SurfaceOf(const Camera* camera);  // none: what all draw into that have no texture
  Surface& WholeScreen();                    // the same, unless the world is drawn smaller
  void DrawOverlay(bool isShown);
  void Clear(const Surface& surface, const std::optional<Color>& color);
  void DrawCamera(Camera& camera);
  void SetView(const View& view);
  void Upload();
  void DrawScenery(std::span<const DrawList::Batch> batches);
  static void Copy(const Surface& from, const Surface& to);
  void DrawInPasses(std::span<const DrawList::Batch> batches);
  void DrawBatch(const DrawList::Batch& batch, Pass pass);
  const Program* ProgramFor(const Material& material, Program::Kind kind);
  void SetState(const Shader& shader, Pass pass);
  void SetQuadState(const Material& material, const QuadStyle& style);
  const Sky* ShownSky() const;
  void DrawSky();
  Picture Read(const Surface& surface);
  void Resolve(const Surface& surface);
  void Stretch(const Surface& surface, uint32_t framebuffer, int width, int height);

  std::vector<Renderer*> m_Renderers;
  std::vector<Camera*> m_Cameras;
  std::vector<std::unique_ptr<Surface>> m_Surfaces;
  DrawList m_List;
  const Studio* m_Studio = nullptr;
  bool m_IsInWindow = false;                // the last picture, and nowhere else
  Surface* m_Cleared = nullptr;             // that shows nothing yet, in the present camera's background
  std::vector<uint32_t> m_View, m_Scenery;  // what decides how scenery looks

  GpuHandle m_ViewBuffer, m_BoneBuffer, m_PoseBuffer, m_VertexBuffer, m_IndexBuffer, m_QuadArray;
  bool m_HasLights = false;  // beside the sun
  float m_SunBrightness = 1;
  bool m_IsWhole = true;               // so far the picture lacks no program
  bool m_IsShown = false;              // some picture
  const Program* m_Program = nullptr;  // what is set at the driver
  const Material* m_Material = nullptr;
  Texture* m_Texture = nullptr;
};

}  // namespace engine
