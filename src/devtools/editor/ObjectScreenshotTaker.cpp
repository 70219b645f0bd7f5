/*
 * Photographs each target of a settings object and writes it as a PNG. SaveSprites loads that
 * object and runs Save for one target after another; Save gets its picture from Take and trims it
 * with Cropped.
 */
#include "devtools/editor/ObjectScreenshotTaker.h"

#include "devtools/DevTools.h"
#include "engine/base/Fault.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Photo.h"
#include "engine/graphics/Picture.h"
#include "engine/storage/Files.h"
#include "engine/world/Resources.h"

namespace game::Kesh::EditorTools {

REGISTER(ObjectScreenshotTaker);

namespace {

// Empty when all of it is clear.
Picture Cropped(const Picture& picture) {
  // Right and top are exclusive: a single visible pixel at (3, 5) gives 3 to 4 and 5 to 6, so 1x1.
  // The bounds start crossed, so a clear picture ends with negative sizes, which become 0 below.
  int left = picture.width, right = 0, bottom = picture.height, top = 0;
  for (int y = 0; y < picture.height; ++y)
    for (int x = 0; x < picture.width; ++x) {
      if (picture.At(x, y).a == 0) continue;
      left = std::min(left, x), right = std::max(right, x + 1);
      bottom = std::min(bottom, y), top = std::max(top, y + 1);
    }
  Picture part(std::max(right - left, 0), std::max(top - bottom, 0));
  for (int y = 0; y < part.height; ++y)
    for (int x = 0; x < part.width; ++x) part.At(x, y) = picture.At(left + x, bottom + y);
  return part;
}

}  // namespace

bool ObjectScreenshotTaker::SaveSprites(const Text& file) {
  Ref<Object> tool = DevTools::LoadTool("Sprites", file);
  if (!tool) return false;
  const ObjectScreenshotTaker& taker = *tool->Get<ObjectScreenshotTaker>();
  bool isDone = !taker.targets.IsEmpty();
  if (!isDone) Log::Error(file + " names no targets.");
  // The &= doesn't cut short, so the targets after a failed one still get their turn.
  for (const Ref<Object>& target : taker.targets) isDone &= Guard(file, [&] { taker.Save(*target); });
  // Last, because `taker` refers into the tool.
  DestroyNow(tool);
  return isDone;
}

Picture ObjectScreenshotTaker::Take(Object& target) const {
  Photo photo;
  photo.width = width;
  photo.height = height;
  // Of the camera only its angles, field of view and perhaps background are used, not its
  // position.
  photo.rotation = screenshotCamera->GetTransform()->EulerAngles();
  photo.fieldOfView = screenshotCamera->fieldOfView;
  photo.outline = 0;
  if (!transparentBg) photo.background = screenshotCamera->background.value_or(Color::White());
  return photo.Take({&target});
}

void ObjectScreenshotTaker::Save(Object& target) const {
  // Cropped even when the whole is saved, since an empty crop tells that nothing was drawn.
  Picture whole = Take(target), cropped = Cropped(whole);
  if (cropped.IsEmpty()) throw InvalidOperation("Nothing is seen of " + target.Name().Str());
  Files::Path folder = std::filesystem::current_path() / saveFolder.Str();
  Files::Path file = folder / (fileNameFormat.Replace("{goName}", target.Name()).Str() + ".png");
  std::filesystem::create_directories(folder);
  Files::Write(file, (cropTransparentPixels ? cropped : whole).ToPng());
  Log::Info("Saved " + file.string());
}

}  // namespace game::Kesh::EditorTools
