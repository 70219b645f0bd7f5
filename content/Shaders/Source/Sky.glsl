// One triangle over the whole picture, behind everything.
#ifdef VERTEX
out vec2 v_At;
void main() {
  v_At = vec2(gl_VertexID == 1 ? 3.0 : -1.0, gl_VertexID == 2 ? 3.0 : -1.0);
  gl_Position = vec4(v_At, 1, 1);
}

#else
in vec2 v_At;
out vec4 result;

float Random(float seed) { return fract(sin(seed * 12.9898) * 43758.5453); }

// Round heaps with a flatter underside; how deep a place lies inside one.
float Heaps(vec2 at, float seed) {
  float deep = -1.0;
  float cell = floor(at.x);
  for (int i = -1; i <= 1; ++i) {
    float id = cell + float(i) + seed;
    if (Random(id) > haze.z) continue;
    float middle = cell + float(i) + 0.5 + (Random(id + 3.1) - 0.5) * 0.4;
    for (int k = 0; k < 5; ++k) {
      float part = float(k) - 2.0;
      float size = (0.1 + 0.05 * Random(id + float(k) * 7.3)) * (1.0 - abs(part) * 0.2);
      vec2 way = at - vec2(middle + part * 0.1, size * 0.5);
      if (way.y < 0.0) way.y *= 2.0;
      deep = max(deep, 1.0 - length(way) / size);
    }
  }
  return deep;
}

void main() {
  vec3 way = normalize(viewForward.xyz + viewRight.xyz * v_At.x + viewUp.xyz * v_At.y);
  float high = way.y;
  vec3 color = high > 0.0 ? mix(skyHorizon.rgb, skyTop.rgb, smoothstep(0.0, 0.55, high))
                          : mix(skyHorizon.rgb, skyBottom.rgb, smoothstep(-0.12, -0.6, high));
  float sun = max(dot(way, -lightWay.xyz), 0.0);
  color += light.rgb * (pow(sun, 6.0) * 0.1 + smoothstep(0.994, 0.996, sun) * 0.6);
  if (haze.z > 0.0 && high > -0.02 && high < 0.7) {
    float round = atan(way.x, way.z);
    for (int layer = 0; layer < 2; ++layer) {
      float scale = layer == 0 ? 5.0 : 3.0;
      float deep = Heaps(vec2(round * scale + eye.w * 0.004 * scale, (high - (layer == 0 ? 0.05 : 0.17)) * scale), float(layer) * 17.0);
      float soft = fwidth(deep) + 0.01;
      vec3 cloud = mix(skyHorizon.rgb, vec3(1), layer == 0 ? 0.55 : 0.85);
      color = mix(color, cloud, smoothstep(0.0, soft, deep) * 0.9);
    }
  }
  result = vec4(min(color, 1.0), 1);
}
#endif
