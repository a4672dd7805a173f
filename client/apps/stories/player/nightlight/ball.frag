precision highp float;

uniform float uPhase, uEnv, uPulse, uRed, uGain;

varying vec3 vNormal, vView;
varying float vSwirl, vEdge;

void main() {
  vec3 deep = mix(vec3(.09, .03, .06), vec3(.08, .01, .01), uRed);
  vec3 mid = mix(vec3(.92, .38, .18), vec3(.72, .08, .06), uRed);
  vec3 warm = mix(vec3(1., .72, .32), vec3(.98, .26, .14), uRed);
  vec3 pearl = mix(vec3(.88, .62, .98), vec3(1., .42, .24), uRed);
  vec3 highlight = mix(vec3(1., .96, .86), vec3(1., .76, .64), uRed);

  float voice = uPulse * uEnv;
  vec3 normal = normalize(vNormal);
  vec3 view = normalize(vView);
  float facing = clamp(dot(normal, view), 0., 1.);
  float rim = pow(1. - facing, 2.4);
  float core = pow(facing, 1.8) * (.68 + .45 * voice);
  vec3 lamp = normalize(vec3(-.42, .65, .68));
  vec3 echo = normalize(vec3(.58, -.45, .52));
  float shine = .85 * pow(max(0., dot(reflect(-lamp, normal), view)), 48.)
    + .25 * pow(max(0., dot(reflect(-echo, normal), view)), 16.);
  vec3 colour = deep
    + mix(mid, warm, vSwirl) * core * 1.15
    + highlight * pow(facing, 4.2) * (.45 + .45 * voice)
    + mix(warm, pearl, .35 + .35 * sin(3. * normal.y + .6 * uPhase)) * rim * (1.25 + .45 * voice)
    + highlight * shine;

  // The ball ends where it turns away; the last pixel before that is only half covered, so that the rim is smooth.
  float cover = min(1., facing * facing * vEdge);
  gl_FragColor = vec4(colour / (1. + .35 * colour) * uGain, 1.) * cover;
}
