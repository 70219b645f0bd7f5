#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace engine {
class Camera;
struct Picture;
}  // namespace engine

namespace game::Kesh::EditorTools {

// Makes sprites of objects: each alone and whole, as its camera is turned. Nothing of them needs to be awake.
class ObjectScreenshotTaker : public Component {
  DESCRIBED(ObjectScreenshotTaker, Component)

 public:
  FIELD(screenshotCamera, Ref<Camera>);
  FIELD(transparentBg, bool) = true;           // else the camera's background
  FIELD(controlEditorSelection, bool) = true;  // not read
  FIELD(cropTransparentPixels, bool) = true;
  FIELD(height, int) = 256;  // pixels, before it is cropped
  FIELD(width, int) = 256;
  FIELD(fileNameFormat, Text) = "{goName}_sprite";
  FIELD(saveFolder, Text);  // from where the game was started
  FIELD(targets, List<Ref<Object>>);

  // With the settings in that file. False when there are no targets or one of them has failed; the log says why.
  static bool SaveSprites(const Text& file);

 private:
  Picture Take(Object& target) const;
  void Save(Object& target) const;
};

}  // namespace game::Kesh::EditorTools
