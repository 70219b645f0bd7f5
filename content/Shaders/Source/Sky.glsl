// One triangle over the whole picture, behind everything. What holds for all of it is looked up at its corners only.
#ifdef VERTEX
#define VARYING out
#else
#define VARYING in
#endif
VARYING vec4 v_Way;  // w: how far it leads to the sun
flat VARYING vec3 v_Top, v_Horizon, v_Bottom, v_Sun;
flat VARYING vec2 v_Clouds;  // how far they have moved, and how far they cover what is behind them

#ifdef VERTEX
void main() {
  vec2 at = vec2(gl_VertexID == 1 ? 3.0 : -1.0, gl_VertexID == 2 ? 3.0 : -1.0);
  gl_Position = vec4(at, 1, 1);
  v_Way.xyz = viewForward.xyz + viewRight.xyz * at.x + viewUp.xyz * at.y;
  v_Way.w = -dot(v_Way.xyz, lightWay.xyz);
  v_Top = skyTop.rgb, v_Horizon = skyHorizon.rgb, v_Bottom = skyBottom.rgb, v_Sun = light.rgb;
  v_Clouds = vec2(eye.w * 0.001, haze.z);
}

#else
out vec4 result;

uniform sampler2D _MainTex;

void main() {
  vec4 way = v_Way * inversesqrt(dot(v_Way.xyz, v_Way.xyz));
  float high = way.y;
  vec3 color = high > 0.0 ? mix(v_Horizon, v_Top, smoothstep(0.0, 0.55, high))
                          : mix(v_Horizon, v_Bottom, smoothstep(-0.12, -0.6, high));
  float sun = max(way.w, 0.0), wide = sun * sun * sun;
  color += v_Sun * (wide * wide * 0.1 + smoothstep(0.994, 0.996, sun) * 0.6);
  // Level 0, since the seam behind the viewer would choose the smallest one.
  vec2 at = vec2(atan(way.x, way.z) * 5.0 / 6.2832 + v_Clouds.x, (high + 0.01) / 0.3);
  vec4 cloud = textureLod(_MainTex, at, 0.0);
  if (at.y > 0.0 && at.y < 1.0) color = mix(color, cloud.rgb, cloud.a * v_Clouds.y);
  result = vec4(min(color, 1.0), 1);
}
#endif
