/*
 * Keeps the enabled cameras of each world and converts between world, view and screen. Slope, half
 * the height seen at a distance of 1, is shared by the projection and both point conversions, so a
 * drawn point and a computed one agree. Sizes come from the target picture if there is one, else
 * from the screen.
 */
#include "engine/graphics/Camera.h"

#include "engine/base/Registry.h"
#include "engine/graphics/Screen.h"
#include "engine/world/Object.h"
#include "engine/world/Scenes.h"

namespace engine {

REGISTER(Camera);

namespace {

PerWorld<Registry<Camera>> s_Enabled;

}  // namespace

void Camera::OnEnabled() { s_Enabled->Add(this); }
void Camera::OnDisabled() { s_Enabled->Remove(this); }

Ref<Camera> Camera::Main() {
  for (Camera& camera : *s_Enabled)
    if (camera.isMain) return &camera;
  return {};
}

Ref<Camera> Camera::MainOrAny() {
  Ref<Camera> main = Main();
  return main ? main : Scenes::Find<Camera>();
}

void Camera::InOrder(std::vector<Camera*>& cameras) {
  cameras.clear();
  for (Camera& camera : *s_Enabled) cameras.push_back(&camera);
  // The sort is not stable, so ids settle equal orders and keep the sequence the same from frame
  // to frame.
  std::sort(cameras.begin(), cameras.end(),
            [](Camera* a, Camera* b) { return a->order != b->order ? a->order < b->order : a->Id() < b->Id(); });
}

int Camera::PixelWidth() const { return target ? target->width : Screen::Width(); }
int Camera::PixelHeight() const { return target ? target->height : Screen::Height(); }

float Camera::Tallness() const { return target ? 1 : Screen::Tallness(); }
float Camera::Slope() const { return std::tan(fieldOfView * kDegToRad / 2) * Tallness(); }

Matrix4 Camera::ViewMatrix() const {
  // The object's scale is left out, so it cannot distort the picture.
  return Matrix4::Pose(GetTransform()->Position(), GetTransform()->Rotation()).Inverse();
}

Matrix4 Camera::Projection() const {
  float tall = 1 / Slope(), deep = farPlane - nearPlane;
  // Depth runs from -1 to 1: z = nearPlane gives -nearPlane over a w of nearPlane, z = farPlane
  // gives 1. The planes must differ.
  return {{tall / Aspect(), 0, 0, 0},
          {0, tall, 0, 0},
          {0, 0, (farPlane + nearPlane) / deep, 1},
          {0, 0, -2 * farPlane * nearPlane / deep, 0}};
}

Vector3 Camera::WorldToScreen(Vector3 point) const {
  Vector3 seen = ViewMatrix().Point(point);
  // The lower limit avoids a division by zero for points level with the camera.
  float tall = Slope() * std::max(std::abs(seen.z), 1e-6f);
  float half = float(PixelHeight()) / 2;
  // Behind the camera the picture is upside down.
  Vector2 way = Vector2(seen.x, seen.y) / std::copysign(tall, seen.z) * half;
  return {float(PixelWidth()) / 2 + way.x, half + way.y, seen.z};
}

Vector3 Camera::ScreenToWorld(Vector3 point) const {
  float half = float(PixelHeight()) / 2;
  // The reverse of WorldToScreen: z is the depth along the forward axis, not the distance from the
  // camera.
  float tall = Slope() * point.z / half;
  Vector3 seen((point.x - float(PixelWidth()) / 2) * tall, (point.y - half) * tall, point.z);
  return GetTransform()->Position() + GetTransform()->Rotation() * seen;
}

Ray Camera::ScreenRay(Vector2 point) const {
  // The ray begins on the near plane, which must lie above 0, or there would be no direction to
  // take.
  Vector3 near = ScreenToWorld({point.x, point.y, nearPlane});
  return {near, Normalized(near - GetTransform()->Position())};
}

}  // namespace engine
