/*
 * Finds the ground below an object and draws a blob there that grows and fades with height. The
 * handler calls ProjectionUpdate to cast the ray and then, more often, Draw, which eases the drawn
 * values towards the latest result.
 */
#include "match/presentation/visuals/FastShadowProjector.h"

#include "foundation/math/MathX.h"
#include "match/presentation/visuals/FastShadowHandler.h"

namespace game {

REGISTER(FastShadowProjector);

void FastShadowProjector::OnCreate() {
  if (!FastShadowHandler::HasInstanceCheck()) return;
  const FastShadowHandler& handler = *FastShadowHandler::Inst();
  upSettings = handler.GetSettings(upSideShadow);
  frontSettings = handler.GetSettings(frontSideShadow);
  rightSettings = handler.GetSettings(rightSideShadow);
  // With one picture type and equal sides, turning the object can't change its shadow, so Draw
  // never needs to work out the shape again.
  skipSideChecking = upSideShadow == frontSideShadow && frontSideShadow == rightSideShadow && scale == Vector3(scale.x);
  shape = ShapeFor({});
}

void FastShadowProjector::OnEnabled() {
  if (FastShadowHandler::HasInstanceCheck()) FastShadowHandler::Inst()->Add(this);
}

void FastShadowProjector::OnDisabled() {
  if (FastShadowHandler::HasInstance()) FastShadowHandler::Inst()->Remove(this);
}

void FastShadowProjector::ProjectionUpdate() {
  Vector3 position = GetTransform()->Position();
  // The limit is a squared length, so moves under 0.00001 units keep the last hit without a new
  // ray.
  if (lastProjectionPos && LengthSquared(position - *lastProjectionPos) < 1e-10f) return;
  lastProjectionPos = position;
  hasHit = Physics::Ray(position, -Vector3::Up(), fadeOutDistance * 1.1f, layerMask, &hit);
  if (!hasHit) return;
  decalRotation = AngleAxis(GetTransform()->EulerAngles().y, hit.normal) * Look(hit.normal);
  // Measured from the object's centre, hence the half height. With 0.5 and a fade distance of 5, a
  // hit at 2.75 gives 2.25 / 4.5 = 0.5.
  dist01 = MathX::InverseLerp(shape.halfHeight, fadeOutDistance, hit.distance);
}

FastShadowProjector::Shape FastShadowProjector::ShapeFor(Quaternion rotation) const {
  // This is the cosine of 45 degrees. Taking the absolute value makes an upside-down object count
  // as upright.
  constexpr float kNearlyUpright = 0.7071068f;
  if (std::abs((rotation * Vector3::Up()).y) > kNearlyUpright) return {upSettings, {scale.x, scale.z}, scale.y / 2};
  if (std::abs((rotation * Vector3::Right()).y) > kNearlyUpright)
    return {rightSettings, {scale.y, scale.z}, scale.x / 2};
  return {frontSettings, {scale.x, scale.y}, scale.x / 2};
}

void FastShadowProjector::Draw(DecalBatch& renderer) {
  constexpr float kGrowth = 1.2f;
  if (!hasHit || !isDrawn) return;
  Quaternion rotation = GetTransform()->Rotation();
  // lastDrawRot starts empty, which differs from any rotation, so the first check always computes
  // the shape.
  if (!skipSideChecking && rotation != lastDrawRot) {
    shape = ShapeFor(rotation);
    lastDrawRot = rotation;
  }
  const DecalShadowSettings& pictures = shape.pictures;
  // The added 0.99 gives the last picture its share of the range without running past it. For
  // pictures 2 to 5, 0.5 gives 3.995, so 3, and 1 gives 5.99, so 5.
  int index = int(Lerp(float(pictures.atlasMinIndex), float(pictures.atlasMaxIndex) + 0.99f, dist01));
  // At 60 frames per second this is a sixth of the way. The clamp keeps a long frame from
  // overshooting.
  float share = Clamp01(Clock::Delta() * 10);
  mShadowSize = Lerp(mShadowSize, shape.size * ((1 + dist01 * kGrowth) * scaleMultiplier), share);
  mColor = Lerp(mColor, Color(color.r, color.g, color.b, color.a * (1 - dist01)), share);
  drawPoint = Lerp(drawPoint, hit.point + offset, Clock::RealShare(lerpSpeed));
  drawRotation = Slerp(drawRotation, decalRotation, Clock::RealShare(lerpSpeed));
  renderer.Add(drawPoint, mShadowSize, index, mColor, drawRotation);
}

}  // namespace game
