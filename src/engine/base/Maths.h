#pragma once

#include "engine/base/Bounds.h"
#include "engine/base/Color.h"
#include "engine/base/Curve.h"
#include "engine/base/Matrix4.h"
#include "engine/base/Noise.h"
#include "engine/base/Numbers.h"
#include "engine/base/Plane.h"
#include "engine/base/Quaternion.h"
#include "engine/base/Rect.h"
#include "engine/base/Vector2.h"
#include "engine/base/Vector3.h"
#include "engine/base/Vector4.h"
