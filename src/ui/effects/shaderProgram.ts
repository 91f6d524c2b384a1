/** Values by the names of the shader's uniforms: one or two numbers each. */
export type Uniforms = Readonly<Record<string, readonly number[]>>

export interface ShaderProgram {
  /** Fills the canvas. */
  draw(uniforms: Uniforms): void
  /** Gives the WebGL context back: a WebView has only a few. */
  release(): void
}

/**
 * The corners are already clip coordinates and nothing is passed on, so a fragment shader knows
 * its place only from `gl_FragCoord` and its uniforms.
 */
const vertexSource = 'attribute vec2 corner; void main() { gl_Position = vec4(corner, 0.0, 1.0); }'

/**
 * WebGL reports no exception for a bad shader, so the status is asked for and turned into one.
 */
function compile(gl: WebGLRenderingContext, type: number, source: string): WebGLShader {
  const shader = gl.createShader(type)
  if (!shader) throw new Error('No shader could be made')
  gl.shaderSource(shader, source)
  gl.compileShader(shader)
  if (!gl.getShaderParameter(shader, gl.COMPILE_STATUS)) throw new Error(gl.getShaderInfoLog(shader) ?? 'The shader is invalid')
  return shader
}

function link(gl: WebGLRenderingContext, source: string): WebGLProgram {
  const program = gl.createProgram()
  gl.attachShader(program, compile(gl, gl.VERTEX_SHADER, vertexSource))
  gl.attachShader(program, compile(gl, gl.FRAGMENT_SHADER, source))
  // Takes effect only at linking, so it has to come before it. `layTriangle` relies on the corner
  // being attribute 0.
  gl.bindAttribLocation(program, 0, 'corner')
  gl.linkProgram(program)
  if (!gl.getProgramParameter(program, gl.LINK_STATUS)) throw new Error(gl.getProgramInfoLog(program) ?? 'The shader does not link')
  return program
}

/** One triangle that covers the whole canvas. */
function layTriangle(gl: WebGLRenderingContext): void {
  gl.bindBuffer(gl.ARRAY_BUFFER, gl.createBuffer())
  // The corners are (-1, -1), (3, -1) and (-1, 3). The long side runs through (1, 1), so the
  // visible square from -1 to 1 lies just inside.
  gl.bufferData(gl.ARRAY_BUFFER, new Float32Array([-1, -1, 3, -1, -1, 3]), gl.STATIC_DRAW)
  gl.enableVertexAttribArray(0)
  gl.vertexAttribPointer(0, 2, gl.FLOAT, false, 0, 0)
}

/**
 * The texture stays bound to unit 0, which is also what a sampler uniform reads until it is set,
 * so `draw` needn't mention it.
 */
function loadTexture(gl: WebGLRenderingContext, image: TexImageSource): void {
  gl.bindTexture(gl.TEXTURE_2D, gl.createTexture())
  gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA, gl.RGBA, gl.UNSIGNED_BYTE, image)
  // WebGL 1 samples an image whose sides aren't powers of two only with clamped edges and without
  // mipmaps. The default filter for shrinking expects mipmaps, hence `LINEAR` below.
  for (const side of [gl.TEXTURE_WRAP_S, gl.TEXTURE_WRAP_T]) gl.texParameteri(gl.TEXTURE_2D, side, gl.CLAMP_TO_EDGE)
  for (const filter of [gl.TEXTURE_MIN_FILTER, gl.TEXTURE_MAG_FILTER]) gl.texParameteri(gl.TEXTURE_2D, filter, gl.LINEAR)
}

/** Prepares a canvas for a fragment shader; throws when the device can't run it. */
export function openShader(canvas: HTMLCanvasElement, source: string, image?: TexImageSource): ShaderProgram {
  const gl = canvas.getContext('webgl', { antialias: false, depth: false, powerPreference: 'low-power' })
  if (!gl) throw new Error('WebGL is not available')
  const release = (): void => gl.getExtension('WEBGL_lose_context')?.loseContext()
  try {
    const program = link(gl, source)
    gl.useProgram(program)
    layTriangle(gl)
    if (image) loadTexture(gl, image)
    const places = new Map<string, WebGLUniformLocation | null>()
    return {
      draw(uniforms) {
        for (const [name, values] of Object.entries(uniforms)) {
          const place = places.get(name) ?? gl.getUniformLocation(program, name)
          places.set(name, place)
          // Two numbers go to a `vec2`, anything else to a float. For a name that the shader
          // doesn't use the place is null, and WebGL ignores the call.
          if (values.length === 2) gl.uniform2fv(place, values)
          else gl.uniform1fv(place, values)
        }
        // Set for each drawing, because the canvas may have got another size since the last one.
        gl.viewport(0, 0, canvas.width, canvas.height)
        gl.drawArrays(gl.TRIANGLES, 0, 3)
      },
      release,
    }
  } catch (error) {
    // The caller gets no object to release when preparing fails, so the context has to be given
    // back here.
    release()
    throw error
  }
}
