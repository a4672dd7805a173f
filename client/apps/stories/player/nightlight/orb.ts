/** A glowing ball whose skin ripples slowly, drawn by WebGL. */
import { fitCanvas, MOVE_PACE, type NightLightFrame, type Renderer } from './frame'
import { approach, mix, visibleChanges } from './motion'
import fragmentStage from './orb.frag?raw'

const VERTEX_STAGE = 'attribute vec2 aPos; void main() { gl_Position = vec4(aPos, 0., 1.); }'
const CORNERS = new Float32Array([-1, -1, 1, -1, -1, 1, 1, 1])
const NUMBERS = ['uCenterY', 'uBaseR', 'uPhase', 'uEnv', 'uPulse', 'uRed', 'uGain'] as const

/** The smallest changes of these numbers that can be seen, in their order. */
const VISIBLE_STEPS = [0.0008, 0.0008, 0.016, 0.008, 0.008, 1, 0.004]

/** Fails where there is no WebGL, or one that can't take the drawing. */
export function OrbRenderer(canvas: HTMLCanvasElement): Renderer {
  const context = canvas.getContext('webgl', {
    alpha: false,
    antialias: true,
    powerPreference: 'high-performance',
  })
  if (!context) throw new Error('webgl unavailable')
  const gl = context
  let stage = setStage(gl)
  let isVisible = visibleChanges(VISIBLE_STEPS)
  let phase = 1.6
  let centre = 0.55
  let radius = 0.255

  function resize() {
    fitCanvas(canvas)
    gl.viewport(0, 0, canvas.width, canvas.height)
    isVisible = visibleChanges(VISIBLE_STEPS)
  }

  function render({ tone, gain, env, pulse, isPanelOpen, reducedMotion, dt }: NightLightFrame): boolean {
    if (gl.isContextLost()) return false
    const seconds = reducedMotion ? Number.POSITIVE_INFINITY : dt
    if (!reducedMotion) phase += dt * mix(0.26, 0.55 + 1.35 * env, pulse)
    centre = approach(centre, isPanelOpen ? 0.76 : 0.55, seconds, MOVE_PACE)
    radius = approach(radius, isPanelOpen ? 0.185 : 0.255, seconds, MOVE_PACE)
    const numbers = [centre, radius, phase, env, pulse, tone === 'red' ? 1 : 0, gain]
    if (!isVisible(numbers)) return false
    stage.draw(numbers)
    return true
  }

  // A phone takes the drawing away while the app is in the background.
  const lost = (event: Event) => event.preventDefault()
  const restored = () => {
    stage = setStage(gl)
    resize()
  }
  canvas.addEventListener('webglcontextlost', lost)
  canvas.addEventListener('webglcontextrestored', restored)

  resize()
  return {
    canvas,
    resize,
    render,
    dispose() {
      canvas.removeEventListener('webglcontextlost', lost)
      canvas.removeEventListener('webglcontextrestored', restored)
      stage.clear()
    },
  }
}

/** Makes everything that a frame needs. */
function setStage(gl: WebGLRenderingContext) {
  const program = linkProgram(gl)
  const corners = gl.createBuffer()
  if (!corners) {
    gl.deleteProgram(program)
    throw new Error('buffer creation failed')
  }
  gl.useProgram(program)
  gl.bindBuffer(gl.ARRAY_BUFFER, corners)
  gl.bufferData(gl.ARRAY_BUFFER, CORNERS, gl.STATIC_DRAW)
  const corner = gl.getAttribLocation(program, 'aPos')
  gl.enableVertexAttribArray(corner)
  gl.vertexAttribPointer(corner, 2, gl.FLOAT, false, 0, 0)

  const size = gl.getUniformLocation(program, 'uRes')
  const places = NUMBERS.map((name) => gl.getUniformLocation(program, name))
  return {
    /** The numbers stand in the order of `NUMBERS`. */
    draw(numbers: readonly number[]) {
      gl.uniform2f(size, gl.drawingBufferWidth, gl.drawingBufferHeight)
      for (const [index, place] of places.entries()) gl.uniform1f(place, numbers[index] ?? 0)
      gl.drawArrays(gl.TRIANGLE_STRIP, 0, 4)
    },
    clear() {
      gl.deleteBuffer(corners)
      gl.deleteProgram(program)
    },
  }
}

function linkProgram(gl: WebGLRenderingContext): WebGLProgram {
  const program = gl.createProgram()
  if (!program) throw new Error('program creation failed')
  try {
    for (const [type, source] of [
      [gl.VERTEX_SHADER, VERTEX_STAGE],
      [gl.FRAGMENT_SHADER, fragmentStage],
    ] as const) {
      const shader = compileShader(gl, type, source)
      gl.attachShader(program, shader)
      // It lives on for as long as the program does.
      gl.deleteShader(shader)
    }
    gl.linkProgram(program)
    if (!gl.getProgramParameter(program, gl.LINK_STATUS)) {
      throw new Error(gl.getProgramInfoLog(program) || 'program link error')
    }
    return program
  } catch (error) {
    gl.deleteProgram(program)
    throw error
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
