#pragma once

#include "engine/base/Vector3.h"
#include "engine/graphics/Texture.h"

namespace engine {

// A picture of the meshes of a template or scene, taken when a sprite or raw image first shows it: nobody waits, it
// comes some frames later. Nothing of the subject wakes. Without graphics it stays clear. Those that were not shown for
// long are dropped, and taken again.
//   { "class": "Photo", "width": 256, "height": 256, "subject": { "template": "Prefabs/Props/Crate" } }
class Photo : public Texture {
  DESCRIBED(Photo, Texture)

 public:
  FIELD(subject, Value);                           // an object, written as in a scene
  FIELD(scene, Text);                              // around it, or alone: "Scenes/Yard", under its own sun and sky
  FIELD(rotation, Vector3) = Vector3(14, 205, 0);  // of the camera; the usual one sees what faces along z
  FIELD(fieldOfView, float) = 20;
  FIELD(lookAt, std::optional<Vector3>);  // absent: all of it is in the picture
  FIELD(distance, float) = 10;            // from there
  FIELD(outline, float) = 0.018f;         // around all of it, as a part of the height

  bool CanPaintNow() const override;                        // if not, it is taken soon
  Picture Take(const std::vector<Object*>& objects) const;  // of these, in the place of its subject
  uint32_t GpuName() override;
  void Shrink() override;

  // A photo, or a recipe that shows some: whoever will look at it finds it there.
  enum class Ahead { Soon, Later };
  static void TakeAhead(const Ref<Texture>& texture, Ahead when);

  static constexpr int kKeptPixels = 2'000'000;  // of those shown last; about 20 MB
  static int PixelsHeld();

 private:
  friend class Darkroom;
  Picture Paint() const override;
  void Keep(const Picture& picture);
};

}  // namespace engine
