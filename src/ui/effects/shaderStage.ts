/** Values by the names of the shader's uniforms: one or two numbers each. */
export type Uniforms = Readonly<Record<string, readonly number[]>>

/**
 * Programs and textures belong to the context that made them, so they are kept together with it
 * and replaced together.
 */
interface Stage {
  readonly gl: WebGLRenderingContext
  readonly programs: Map<string, WebGLProgram>
  readonly textures: Map<TexImageSource, WebGLTexture>
}

// A WebView gives few WebGL contexts, so all shader views share one and copy what it drew.
let stage: Stage | undefined
/**
 * Counts the shaders opened and not yet closed; at zero the shared context goes.
 */
let openShaders = 0

const corners = new Float32Array([-1, -1, 3, -1, -1, 3])
const vertexSource = 'attribute vec2 corner; void main() { gl_Position = vec4(corner, 0.0, 1.0); }'

/**
 * Gives the current stage, or builds an empty one when there is none or its context was lost. The
 * corner buffer stays bound from here on, and `draw` relies on that.
 */
function setStage(): Stage {
  if (stage && !stage.gl.isContextLost()) return stage
  const gl = document.createElement('canvas').getContext('webgl', { antialias: false, depth: false, powerPreference: 'low-power' })
  if (!gl) throw new Error('WebGL is not available')
  gl.bindBuffer(gl.ARRAY_BUFFER, gl.createBuffer())
  gl.bufferData(gl.ARRAY_BUFFER, corners, gl.STATIC_DRAW)
  stage = { gl, programs: new Map(), textures: new Map() }
  return stage
}

function compile(gl: WebGLRenderingContext, type: number, source: string): WebGLShader {
  const shader = gl.createShader(type)
  if (!shader) throw new Error('No shader could be made')
  gl.shaderSource(shader, source)
  gl.compileShader(shader)
  if (!gl.getShaderParameter(shader, gl.COMPILE_STATUS)) throw new Error(gl.getShaderInfoLog(shader) ?? 'The shader is invalid')
  return shader
}

/**
 * Each source is compiled once per stage. A program is remembered only after it linked, so a
 * failed one is tried again at the next call.
 */
function programOf({ gl, programs }: Stage, source: string): WebGLProgram {
  const known = programs.get(source)
  if (known) return known
  const program = gl.createProgram()
  gl.attachShader(program, compile(gl, gl.VERTEX_SHADER, vertexSource))
  gl.attachShader(program, compile(gl, gl.FRAGMENT_SHADER, source))
  gl.bindAttribLocation(program, 0, 'corner')
  gl.linkProgram(program)
  if (!gl.getProgramParameter(program, gl.LINK_STATUS)) throw new Error(gl.getProgramInfoLog(program) ?? 'The shader does not link')
  programs.set(source, program)
  return program
}

/**
 * Uploads an image once per stage and afterwards only binds it. The key is the image object
 * itself, so new content in the same object isn't uploaded again.
 */
function bindTexture({ gl, textures }: Stage, image: TexImageSource): void {
  const known = textures.get(image)
  gl.bindTexture(gl.TEXTURE_2D, known ?? gl.createTexture())
  if (known) return
  gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA, gl.RGBA, gl.UNSIGNED_BYTE, image)
  for (const side of [gl.TEXTURE_WRAP_S, gl.TEXTURE_WRAP_T]) gl.texParameteri(gl.TEXTURE_2D, side, gl.CLAMP_TO_EDGE)
  for (const filter of [gl.TEXTURE_MIN_FILTER, gl.TEXTURE_MAG_FILTER]) gl.texParameteri(gl.TEXTURE_2D, filter, gl.LINEAR)
  // The new texture was bound without being kept in a variable, so it is read back from the
  // binding.
  const texture: WebGLTexture | null = gl.getParameter(gl.TEXTURE_BINDING_2D)
  if (texture) textures.set(image, texture)
}

export interface OpenShader {
  /** Fills the canvas. What was drawn stays when the context is lost. */
  draw(target: CanvasRenderingContext2D, uniforms: Uniforms): void
  /** The last one to close gives the WebGL context back. */
  close(): void
}

/** Throws when the device can't run the shader. */
export function openShader(source: string, image?: TexImageSource): OpenShader {
  // Compiles at once, so that a device that can't run the shader throws here and not at the first
  // drawing. The count rises only after that succeeded.
  programOf(setStage(), source)
  openShaders += 1
  let isOpen = true
  return {
    draw(target, uniforms) {
      // After a lost context this is a fresh stage, for which the program and the texture are then
      // made anew from `source` and `image`.
      const current = setStage()
      const { gl } = current
      const { width, height } = target.canvas
      // The shared canvas only grows, so views of different sizes don't reallocate it in turn.
      if (gl.canvas.width < width) gl.canvas.width = width
      if (gl.canvas.height < height) gl.canvas.height = height
      const program = programOf(current, source)
      // Another view may have drawn with its own program in between, so program, corners and
      // texture are set again each time.
      gl.useProgram(program)
      gl.enableVertexAttribArray(0)
      gl.vertexAttribPointer(0, 2, gl.FLOAT, false, 0, 0)
      if (image) bindTexture(current, image)
      for (const [name, values] of Object.entries(uniforms)) {
        const place = gl.getUniformLocation(program, name)
        if (values.length === 2) gl.uniform2fv(place, values)
        else gl.uniform1fv(place, values)
      }
      gl.viewport(0, 0, width, height)
      gl.drawArrays(gl.TRIANGLES, 0, 3)
      target.clearRect(0, 0, width, height)
      // The viewport counts from the bottom, `drawImage` from the top. On a shared canvas 150
      // high, a view 100 high was drawn into the lowest 100 rows, so copying starts at row 50.
      target.drawImage(gl.canvas, 0, gl.canvas.height - height, width, height, 0, 0, width, height)
    },
    close() {
      // A second call must not lower the count again, or the context would go while another shader
      // is still open.
      if (!isOpen) return
      isOpen = false
      openShaders -= 1
      if (openShaders > 0) return
      stage?.gl.getExtension('WEBGL_lose_context')?.loseContext()
      stage = undefined
    },
  }
}
