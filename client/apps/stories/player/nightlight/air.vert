precision highp float;

// how far the glow can be seen, in shorter sides of the screen
const float REACH = 2.2;

// the mesh of the ball, spread out to a disc around it
attribute vec3 aPos;

uniform vec2 uRes;
uniform float uCenterY, uBaseR, uEnv, uPulse, uRed, uGain;

varying vec3 vColour;

void main() {
  vec3 mid = mix(vec3(.92, .38, .18), vec3(.72, .08, .06), uRed);
  vec3 warm = mix(vec3(1., .72, .32), vec3(.98, .26, .14), uRed);
  float voice = uPulse * uEnv;
  float radius = .9 * uBaseR * mix(.99, .95 + .11 * uEnv, uPulse);

  // Half of the sphere's points lie close to the ball, where the glow falls fastest.
  float spread = 1. - aPos.z;
  float air = REACH * spread * spread;
  vec3 colour = warm * exp(-6.5 * air) * (.34 + .26 * voice) + mid * exp(-2.5 * air) * (.11 + .08 * voice);
  vColour = colour / (1. + .35 * colour) * uGain;

  float side = min(uRes.x, uRes.y);
  vec2 seen = spread == 0. ? vec2(0.) : normalize(aPos.xy) * (radius + air);
  gl_Position = vec4(vec2(0., 2. * uCenterY - 1.) + 2. * side / uRes * seen, 0., 1.);
}
