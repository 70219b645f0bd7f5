#include "engine/graphics/Camera.h"

#include "engine/canvas/Canvas.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/Screen.h"
#include "engine/world/Resources.h"
#include "support/PictureWorld.h"

namespace engine {
namespace {

using CameraTest = TestWorld;

TEST_F(CameraTest, TakesPointsToTheScreenAndBack) {
  Screen::SetResolution(800, 400);
  Camera* camera = Add<Camera>();
  camera->fieldOfView = 90;
  camera->GetTransform()->SetPose({1, 2, 3}, Euler(0, 90, 0));
  struct {
    Vector3 point, screen;
  } cases[] = {{{6, 2, 3}, {400, 200, 5}},
               {{6, 7, 3}, {400, 400, 5}},
               {{6, 2, -2}, {600, 200, 5}},
               {{-6, 2, 3}, {400, 200, -7}}};
  for (const auto& [point, screen] : cases) EXPECT_LT(Distance(camera->WorldToScreen(point), screen), 1e-3f);
  for (Vector3 point : {Vector3(4, 1, 2), Vector3(30, -8, 11), Vector3(-5, 3, 4)})
    EXPECT_LT(Distance(camera->ScreenToWorld(camera->WorldToScreen(point)), point), 1e-3f);
  Ray ray = camera->ScreenRay({600, 200});
  EXPECT_EQ(ray.direction, Normalized(Vector3(1, 0, -1)));
  EXPECT_EQ(ray.origin, Vector3(1.3f, 2, 2.7f));
}

TEST_F(CameraTest, ShowsAsMuchOfTheWidthOnANarrowScreen) {
  Camera* camera = Add<Camera>();
  Canvas* canvas = Add<Canvas>("Canvas");
  canvas->SetKind(CanvasKind::Camera);
  auto placeOf = [&](int width, int height) {
    Screen::SetResolution(width, height);
    Camera::BeforeCulling->Raise(camera);
    const Vector3 point(1, 1, 5), shown = camera->WorldToScreen(point);
    EXPECT_LT(Distance(camera->ScreenToWorld(shown), point), 1e-3f);
    EXPECT_LT(Distance(camera->WorldToScreen(As<UiRect>(*canvas->GetTransform())->WorldCorners()[2]),
                       Vector3(float(width), float(height), 1)),
              0.1f);
    return Vector2(shown) - Screen::Size() / 2;
  };
  const Vector2 usual = placeOf(400, 300);
  EXPECT_LT(Distance(placeOf(400, 600), usual), 1e-3f);
  EXPECT_GT(Distance(placeOf(600, 600), usual), 1);
  camera->target = RenderTexture::Take(200, 300);
  EXPECT_LT(Distance(Vector2(camera->WorldToScreen({1, 1, 5})) - Vector2(100, 150), usual), 1e-3f) << "as a picture is";
}

TEST_F(CameraTest, MainIsTheFirstEnabledOneThatIsMarked) {
  EXPECT_FALSE(Camera::MainOrAny());
  Camera* any = Add<Camera>();
  EXPECT_FALSE(Camera::Main());
  EXPECT_EQ(Camera::MainOrAny(), any);
  Camera* first = Add<Camera>();
  Camera* second = Add<Camera>();
  first->isMain = second->isMain = true;
  EXPECT_EQ(Camera::Main(), first);
  first->SetEnabled(false);
  EXPECT_EQ(Camera::Main(), second);
}

TEST_F(CameraTest, HeadlessCamerasSayNothing) {
  Add<Camera>();
  Camera::BeforeCulling->Add([](Camera*) { ADD_FAILURE(); });
  Camera::AfterDraw->Add([](Camera*) { ADD_FAILURE(); });
  Frame();
  EXPECT_TRUE(Screen::Capture().IsEmpty());
}

// Slow motion shows a pose to one camera and puts the true one back.
TEST_F(PictureWorld, PoseWrittenBeforeCullingShowsInThatCameraOnly) {
  auto look = [&](int order) {
    Camera* camera = Add<Camera>();
    camera->GetTransform()->SetPosition({0, 0, -5});
    camera->order = order;
    camera->background = Color::Blue();
    return camera;
  };
  Camera *second = look(2), *first = look(1);
  first->target = RenderTexture::Take(64, 64);
  MeshRenderer* ball = Add<MeshRenderer>();
  ball->mesh = Resources::Load<Mesh>("Meshes/Sphere");
  std::string order;
  Camera::BeforeCulling->Add([&](Camera* camera) {
    order += camera == first ? "1 " : "2 ";
    if (camera == second) ball->GetTransform()->SetPosition({3, 0, 0});
  });
  Camera::AfterDraw->Add([&](Camera* camera) {
    order += "drawn ";
    if (camera == second) ball->GetTransform()->SetPosition({0, 0, 0});
  });

  // Another screen shows what the first camera saw.
  Frame();
  Picture picture = Save("two-cameras");
  EXPECT_EQ(order, "1 drawn 2 drawn ");
  EXPECT_EQ(picture.At(320, 180), Color32(0, 0, 255));
  EXPECT_GT(picture.At(320 + 187, 180).r, 150);

  second->SetEnabled(false);
  Camera* wall = look(3);
  wall->layers.bits = 2;
  MeshRenderer* screen = Add<MeshRenderer>("Screen");
  screen->GetObject()->SetLayer(1);
  screen->mesh = Resources::Load<Mesh>("Meshes/Plane");
  screen->GetTransform()->SetEulerAngles({-90, 0, 0});
  screen->GetTransform()->SetLocalScale(Vector3(4));
  screen->OwnMaterial().shader = Resources::Load<Shader>("Shaders/Unlit");
  screen->OwnMaterial().SetMainTexture(first->target);
  Frame();
  picture = Save("camera-in-camera");
  EXPECT_GT(picture.At(320, 180).r, 150);
  EXPECT_EQ(picture.At(320 - 100, 180), Color32(0, 0, 255));
}

}  // namespace
}  // namespace engine
