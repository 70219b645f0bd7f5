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

uniform sampler2D _MainTex;

void main() {
  vec3 way = normalize(viewForward.xyz + viewRight.xyz * v_At.x + viewUp.xyz * v_At.y);
  float high = way.y;
  vec3 color = high > 0.0 ? mix(skyHorizon.rgb, skyTop.rgb, smoothstep(0.0, 0.55, high))
                          : mix(skyHorizon.rgb, skyBottom.rgb, smoothstep(-0.12, -0.6, high));
  float sun = max(dot(way, -lightWay.xyz), 0.0);
  color += light.rgb * (pow(sun, 6.0) * 0.1 + smoothstep(0.994, 0.996, sun) * 0.6);
  // Level 0, since the seam behind the viewer would choose the smallest one.
  vec2 at = vec2(atan(way.x, way.z) * 5.0 / 6.2832 + eye.w * 0.001, (high + 0.01) / 0.3);
  vec4 cloud = textureLod(_MainTex, at, 0.0);
  if (at.y > 0.0 && at.y < 1.0) color = mix(color, cloud.rgb, cloud.a * haze.z);
  result = vec4(min(color, 1.0), 1);
}
#endif
