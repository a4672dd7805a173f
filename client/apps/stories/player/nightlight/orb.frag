precision highp float;

const float HIT = .0018;

uniform vec2 uRes;
uniform float uCenterY, uBaseR, uPhase, uEnv, uPulse, uRed, uGain;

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

// the same for the whole picture, and asked for dozens of times in a pixel
float radius, ripple, drift;
mat2 turnXz, turnXy;

// the distance from a point to the rippling skin of the ball
float skin(vec3 x) {
  vec3 q = x;
  q.xz = turnXz * q.xz;
  q.xy = turnXy * q.xy;
  return length(x) - (radius + ripple * noise(2.25 * q + vec3(0., drift, 0.)));
}

vec3 skinNormal(vec3 x) {
  vec2 k = vec2(1., -1.);
  float h = .0025;
  return normalize(
    k.xyy * skin(x + k.xyy * h)
      + k.yyx * skin(x + k.yyx * h)
      + k.yxy * skin(x + k.yxy * h)
      + k.xxx * skin(x + k.xxx * h)
  );
}

void main() {
  vec3 deep = mix(vec3(.09, .03, .06), vec3(.08, .01, .01), uRed);
  vec3 mid = mix(vec3(.92, .38, .18), vec3(.72, .08, .06), uRed);
  vec3 warm = mix(vec3(1., .72, .32), vec3(.98, .26, .14), uRed);
  vec3 pearl = mix(vec3(.88, .62, .98), vec3(1., .42, .24), uRed);
  vec3 highlight = mix(vec3(1., .96, .86), vec3(1., .76, .64), uRed);

  float voice = uPulse * uEnv;
  float t = .6 * uPhase;
  radius = uBaseR * mix(.99, .95 + .11 * uEnv, uPulse);
  ripple = mix(.004, .006 + .022 * uEnv, uPulse);
  drift = .55 * t;
  turnXz = turnBy(.32 * t);
  turnXy = turnBy(.2 * t);

  vec2 q = (gl_FragCoord.xy - vec2(.5, uCenterY) * uRes) / min(uRes.x, uRes.y);
  float away = length(q);
  float air = max(0., away - .9 * radius);
  vec3 colour = warm * exp(-6.5 * air) * (.34 + .26 * voice) + mid * exp(-2.5 * air) * (.11 + .08 * voice);

  if (away < 1.18 * radius) {
    vec3 eye = vec3(0., 0., 1.45);
    vec3 ray = normalize(vec3(q, -1.45));
    vec3 x;
    float way = 1.05;
    float nearest = 1.;
    for (int i = 0; i < 20; i++) {
      vec3 here = eye + ray * way;
      float gap = skin(here);
      if (gap < nearest) {
        nearest = gap;
        x = here;
      }
      if (gap < HIT) break;
      way += .92 * gap;
      if (way > 1.85) break;
    }

    // A ray that passes within a pixel covers a part of it, so that the rim is smooth.
    float cover = 1. - smoothstep(HIT, HIT + 1.5 / min(uRes.x, uRes.y), nearest);
    if (cover > 0.) {
      vec3 normal = skinNormal(x);
      vec3 view = -ray;
      float facing = clamp(dot(normal, view), 0., 1.);
      float rim = pow(1. - facing, 2.4);
      float core = pow(facing, 1.8) * (.68 + .45 * voice);
      float swirl = swirls(3.8 * x + vec3(.35 * uPhase, -.25 * uPhase, 0.));
      vec3 lamp = normalize(vec3(-.42, .65, .68));
      vec3 echo = normalize(vec3(.58, -.45, .52));
      float shine = .85 * pow(max(0., dot(reflect(-lamp, normal), view)), 48.)
        + .25 * pow(max(0., dot(reflect(-echo, normal), view)), 16.);
      vec3 ball = deep
        + mix(mid, warm, swirl) * core * 1.15
        + highlight * pow(facing, 4.2) * (.45 + .45 * voice)
        + mix(warm, pearl, .35 + .35 * sin(3. * normal.y + .6 * uPhase)) * rim * (1.25 + .45 * voice)
        + highlight * shine;
      colour = mix(colour, ball, cover);
    }
  }

  // Less than one step of colour, scattered: without it the dark glow falls into rings.
  float grain = fract(52.9829189 * fract(dot(gl_FragCoord.xy, vec2(.06711056, .00583715)))) - .5;
  gl_FragColor = vec4(colour / (1. + .35 * colour) * uGain + grain * .98 / 255., 1.);
}
