precision highp float;

// from the eye to the middle of the ball, in shorter sides of the screen
const float EYE = 1.45;
// pixels over which the rim thins out
const float SMOOTH_EDGE = 1.5;

// where a point of the ball lies, seen from its middle
attribute vec3 aPos;

uniform vec2 uRes;
uniform float uCenterY, uBaseR, uPhase, uEnv, uPulse;

varying vec3 vNormal, vView;
varying float vSwirl, vEdge;

vec4 permute(vec4 x) {
  return mod((34. * x + 1.) * x, 289.);
}

// 3D simplex noise
float noise(vec3 v) {
  vec3 i = floor(v + dot(v, vec3(1. / 3.)));
  vec3 x0 = v - i + dot(i, vec3(1. / 6.));
  vec3 g = step(x0.yzx, x0.xyz);
  vec3 l = 1. - g;
  vec3 i1 = min(g, l.zxy);
  vec3 i2 = max(g, l.zxy);
  vec3 x1 = x0 - i1 + 1. / 6.;
  vec3 x2 = x0 - i2 + 1. / 3.;
  vec3 x3 = x0 - .5;

  i = mod(i, 289.);
  vec4 p = permute(i.z + vec4(0., i1.z, i2.z, 1.));
  p = permute(p + i.y + vec4(0., i1.y, i2.y, 1.));
  p = permute(p + i.x + vec4(0., i1.x, i2.x, 1.));

  // gradients from a grid of 7 by 7 points
  vec4 j = p - 49. * floor(p / 49.);
  vec4 gx = floor(j / 7.);
  vec4 gy = floor(j - 7. * gx);
  vec4 x = gx * 2. / 7. + .5 / 7. - 1.;
  vec4 y = gy * 2. / 7. + .5 / 7. - 1.;
  vec4 h = 1. - abs(x) - abs(y);
  vec4 b0 = vec4(x.xy, y.xy);
  vec4 b1 = vec4(x.zw, y.zw);
  vec4 s0 = floor(b0) * 2. + 1.;
  vec4 s1 = floor(b1) * 2. + 1.;
  vec4 sh = -step(h, vec4(0.));
  vec4 a0 = b0.xzyw + s0.xzyw * sh.xxyy;
  vec4 a1 = b1.xzyw + s1.xzyw * sh.zzww;
  vec3 p0 = vec3(a0.xy, h.x);
  vec3 p1 = vec3(a0.zw, h.y);
  vec3 p2 = vec3(a1.xy, h.z);
  vec3 p3 = vec3(a1.zw, h.w);

  vec4 norm = 1.79284291400159 - .85373472095314 * vec4(dot(p0, p0), dot(p1, p1), dot(p2, p2), dot(p3, p3));
  vec4 m = max(.6 - vec4(dot(x0, x0), dot(x1, x1), dot(x2, x2), dot(x3, x3)), 0.);
  m *= m;
  return 42. * dot(m * m, norm * vec4(dot(p0, x0), dot(p1, x1), dot(p2, x2), dot(p3, x3)));
}

float swirls(vec3 y) {
  return .64 * (.5 + .5 * noise(y))
    + .26 * (.5 + .5 * noise(1.9 * y + vec3(11.3, 23.7, 7.1)))
    + .1 * (.5 + .5 * noise(3.5 * y + vec3(29.1, 13.4, 19.8)));
}

mat2 turnBy(float angle) {
  return mat2(cos(angle), sin(angle), -sin(angle), cos(angle));
}

void main() {
  float t = .6 * uPhase;
  float radius = uBaseR * mix(.99, .95 + .11 * uEnv, uPulse);
  float ripple = mix(.004, .006 + .022 * uEnv, uPulse);
  mat2 turnXz = turnBy(.32 * t);
  mat2 turnXy = turnBy(.2 * t);

  // The waves are asked for at four corners around the point: their mean is the height, their differences the slope.
  const float NEAR = .0025;
  vec3 slope = vec3(0.);
  float height = 0.;
  for (int i = 0; i < 4; i++) {
    vec3 corner = i == 0 ? vec3(1., -1., -1.) : i == 1 ? vec3(-1., -1., 1.) : i == 2 ? vec3(-1., 1., -1.) : vec3(1.);
    vec3 x = aPos * radius + corner * NEAR;
    x.xz = turnXz * x.xz;
    x.xy = turnXy * x.xy;
    float wave = noise(2.25 * x + vec3(0., .55 * t, 0.));
    height += wave / 4.;
    slope += corner * wave / (4. * NEAR);
  }

  vec3 place = aPos * (radius + ripple * height);
  vNormal = aPos - ripple * slope;
  vView = vec3(0., 0., EYE) - place;
  vSwirl = swirls(3.8 * place + vec3(.35 * uPhase, -.25 * uPhase, 0.));
  float side = min(uRes.x, uRes.y);
  vec2 seen = place.xy / (1. - place.z / EYE);
  gl_Position = vec4(vec2(0., 2. * uCenterY - 1.) + 2. * side / uRes * seen, 0., 1.);
  vEdge = radius * side / (2. * SMOOTH_EDGE);
}
