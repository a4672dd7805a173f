/** The orb in WebGL: a ball and the glow around it, whose forms are worked out for the points of a mesh, not for every pixel. */

import airColour from './air.frag?raw'
import airShape from './air.vert?raw'
import ballColour from './ball.frag?raw'
import ballShape from './ball.vert?raw'

const NUMBERS = ['uCenterY', 'uBaseR', 'uPhase', 'uEnv', 'uPulse', 'uRed', 'uGain'] as const

/** Makes everything that a picture of the orb needs. */
export function orbStage(gl: WebGLRenderingContext) {
  const [points, triangles] = [gl.createBuffer(), gl.createBuffer()]
  const programs: ReturnType<typeof program>[] = []
  const clear = () => {
    for (const one of programs) one.clear()
    gl.deleteBuffer(points)
    gl.deleteBuffer(triangles)
  }
  try {
    if (!points || !triangles) throw new Error('buffer creation failed')
    const air = program(gl, airShape, airColour)
    programs.push(air)
    const ball = program(gl, ballShape, ballColour)
    programs.push(ball)

    const mesh = halfBall()
    gl.bindBuffer(gl.ARRAY_BUFFER, points)
    gl.bufferData(gl.ARRAY_BUFFER, mesh.points, gl.STATIC_DRAW)
    gl.bindBuffer(gl.ELEMENT_ARRAY_BUFFER, triangles)
    gl.bufferData(gl.ELEMENT_ARRAY_BUFFER, mesh.triangles, gl.STATIC_DRAW)
    gl.enableVertexAttribArray(POINT)
    gl.vertexAttribPointer(POINT, 3, gl.FLOAT, false, 0, 0)
    // The rim covers its pixels only in part; what is turned away covers nothing, whenever it is drawn.
    gl.enable(gl.BLEND)
    gl.blendFunc(gl.ONE, gl.ONE_MINUS_SRC_ALPHA)
    return {
      /** The numbers stand in the order of `NUMBERS`. */
      draw(numbers: readonly number[]) {
        for (const part of [air, ball]) {
          part.use(numbers)
          gl.drawElements(gl.TRIANGLES, mesh.triangles.length, gl.UNSIGNED_SHORT, 0)
        }
      },
      clear,
    }
  } catch (error) {
    clear()
    throw error
  }
}

const RINGS = 24
const SPOKES = 56
/** A little more than a half, since ripples can show what lies behind the rim. */
const HALF_AND_MORE = 0.53 * Math.PI

/** The half that faces the eye, spoke by spoke from its nearest point. */
function halfBall() {
  const points: number[] = []
  const triangles: number[] = []
  const pointAt = (spoke: number, ring: number) => (spoke % SPOKES) * (RINGS + 1) + ring
  for (let spoke = 0; spoke < SPOKES; spoke++) {
    const around = (spoke / SPOKES) * 2 * Math.PI
    for (let ring = 0; ring <= RINGS; ring++) {
      const away = (ring / RINGS) * HALF_AND_MORE
      points.push(Math.sin(away) * Math.cos(around), Math.sin(away) * Math.sin(around), Math.cos(away))
      if (ring === RINGS) continue
      const [here, beside] = [pointAt(spoke, ring), pointAt(spoke + 1, ring)]
      triangles.push(here, here + 1, beside, beside, here + 1, beside + 1)
    }
  }
  return { points: new Float32Array(points), triangles: new Uint16Array(triangles) }
}

/** Where all programs expect `aPos`. */
const POINT = 0

function program(gl: WebGLRenderingContext, vertexStage: string, fragmentStage: string) {
  const linked = gl.createProgram()
  if (!linked) throw new Error('program creation failed')
  try {
    for (const [type, source] of [
      [gl.VERTEX_SHADER, vertexStage],
      [gl.FRAGMENT_SHADER, fragmentStage],
    ] as const) {
      const shader = compileShader(gl, type, source)
      gl.attachShader(linked, shader)
      // It lives on for as long as the program does.
      gl.deleteShader(shader)
    }
    gl.bindAttribLocation(linked, POINT, 'aPos')
    gl.linkProgram(linked)
    if (!gl.getProgramParameter(linked, gl.LINK_STATUS)) {
      throw new Error(gl.getProgramInfoLog(linked) || 'program link error')
    }
  } catch (error) {
    gl.deleteProgram(linked)
    throw error
  }
  const size = gl.getUniformLocation(linked, 'uRes')
  const places = NUMBERS.map((name) => gl.getUniformLocation(linked, name))
  return {
    use(numbers: readonly number[]) {
      gl.useProgram(linked)
      gl.uniform2f(size, gl.drawingBufferWidth, gl.drawingBufferHeight)
      for (const [index, place] of places.entries()) gl.uniform1f(place, numbers[index] ?? 0)
    },
    clear: () => gl.deleteProgram(linked),
  }
}

function compileShader(gl: WebGLRenderingContext, type: number, source: string): WebGLShader {
  const shader = gl.createShader(type)
  if (!shader) throw new Error('shader creation failed')
  gl.shaderSource(shader, source)
  gl.compileShader(shader)
  if (gl.getShaderParameter(shader, gl.COMPILE_STATUS)) return shader
  const reason = gl.getShaderInfoLog(shader) || 'shader compile error'
  gl.deleteShader(shader)
  throw new Error(reason)
}
