#pragma once

#include "engine/canvas/Canvas.h"
#include "engine/canvas/CanvasPart.h"

namespace engine {

class DrawList;
class Renderer;

// Goes through what canvases show: from the back to the front to draw it, the other way to find what is touched.
class CanvasWalk {
 public:
  static inline PerWorld<CanvasWalk> Current;
  static inline PerWorld<Event<bool*>> OnEnterKey;  // it repeats the last click, unless somebody takes it by this

  void Enter(Canvas& canvas) { m_Enabled.Add(&canvas); }
  void Leave(Canvas& canvas) { m_Enabled.Remove(&canvas); }

  void DrawScreen(DrawList& list);
  void DrawWorld(DrawList& list);  // what the list's camera sees

  struct Touched {
    Ref<Graphic> graphic;
    bool isInteractable = false;
  };
  Touched Find(Vector2 screenPoint);

  // Particles below a canvas are drawn there instead of by cameras.
  void HostParticles();
  void PlaceBeforeCamera(const Camera& camera);
  void TouchScreenCanvases();

 private:
  struct Spot;

  void Sort();
  bool IsSeparate(const Canvas& canvas) const;
  CanvasState StateAbove(const Canvas& canvas, const View& view) const;
  void Draw(const Canvas& canvas, DrawList& list);
  void Draw(Transform& place, CanvasState state, DrawList& list);
  void Draw(Graphic& graphic, const CanvasState& state, DrawList& list);
  Touched Find(Transform& place, CanvasState state, const Spot& spot) const;
  Renderer* HostedAt(const Transform& place) const;

  Registry<Canvas> m_Enabled;
  std::vector<Canvas*> m_Sorted;  // from the back to the front
  std::vector<std::pair<const Transform*, Renderer*>> m_Hosted;
  const Canvas* m_Canvas = nullptr;  // that is being gone through
};

}  // namespace engine
