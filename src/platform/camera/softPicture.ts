/**
 * Runs camera pictures through a WebGL shader and offers the canvas as a new video track. A
 * detached video element plays the camera; each new frame calls `draw`, which uploads it as a
 * texture, paints it over the whole canvas and asks for the next frame. At intervals `draw` times
 * itself, and if it stays too slow it tells the caller and stops asking. The camera's own track
 * remains the caller's to stop, while `end` releases the rest.
 */
const vertexShader = `
attribute vec2 corner;
varying vec2 place;
void main() {
  place = corner * 0.5 + 0.5;
  gl_Position = vec4(corner.x, -corner.y, 0.0, 1.0);
}`;

/** Averages what is of nearly the same colour around each point, which smooths skin and keeps edges; then brightens a little. */
const fragmentShader = `
precision mediump float;
varying vec2 place;
uniform sampler2D picture;
uniform vec2 pixel;
uniform float strength;
void main() {
  vec3 own = texture2D(picture, place).rgb;
  vec3 sum = own;
  float weight = 1.0;
  for (int step = 0; step < 12; step++) {
    float angle = float(step) * 2.4;
    vec2 away = vec2(cos(angle), sin(angle)) * (1.5 + float(step) * 0.5);
    vec3 near = texture2D(picture, place + away * pixel).rgb;
    float likeness = max(0.0, 1.0 - distance(near, own) * 7.0);
    sum += near * likeness;
    weight += likeness;
  }
  vec3 soft = mix(own, sum / weight, strength);
  gl_FragColor = vec4(mix(soft, pow(soft, vec3(0.8)), strength * 0.6), 1.0);
}`;

/** A device that takes longer for one picture, in milliseconds, has better things to do. */
const LONGEST_MS = 30;
const LOOK_EVERY = 20;

function shaderOf(gl: WebGLRenderingContext, type: number, source: string): WebGLShader {
  const shader = gl.createShader(type)!;
  gl.shaderSource(shader, source);
  gl.compileShader(shader);
  if (!gl.getShaderParameter(shader, gl.COMPILE_STATUS)) throw new Error(gl.getShaderInfoLog(shader) ?? 'a shader that nobody understands');
  return shader;
}

/**
 * Draws the pictures of a camera softer, from 0 (as they are) to 1. Undefined where the device can't draw them;
 * `onSlow` tells that it can't do so fast enough.
 */
export function softenPicture(camera: MediaStreamTrack, strengthOf: () => number, onSlow: () => void) {
  const canvas = document.createElement('canvas');
  const gl = canvas.getContext('webgl', { antialias: false, depth: false });
  if (!gl || !canvas.captureStream || !('requestVideoFrameCallback' in HTMLVideoElement.prototype)) return undefined;
  const program = gl.createProgram();
  gl.attachShader(program, shaderOf(gl, gl.VERTEX_SHADER, vertexShader));
  gl.attachShader(program, shaderOf(gl, gl.FRAGMENT_SHADER, fragmentShader));
  gl.linkProgram(program);
  gl.useProgram(program);
  gl.bindBuffer(gl.ARRAY_BUFFER, gl.createBuffer());
  // Four corners that a triangle strip joins into the whole canvas. The vertex shader maps -1 to 0
  // and 1 to 1 for the texture and turns y round, since the picture's first row, at texture height
  // 0, belongs at the top.
  gl.bufferData(gl.ARRAY_BUFFER, new Float32Array([-1, -1, 1, -1, -1, 1, 1, 1]), gl.STATIC_DRAW);
  gl.enableVertexAttribArray(0);
  gl.bindAttribLocation(program, 0, 'corner');
  gl.vertexAttribPointer(gl.getAttribLocation(program, 'corner'), 2, gl.FLOAT, false, 0, 0);
  gl.bindTexture(gl.TEXTURE_2D, gl.createTexture());
  // WebGL 1 reads a texture whose sides aren't powers of two, such as 640 by 480, as black unless
  // it is clamped and, as set below, filtered without mipmaps.
  for (const side of [gl.TEXTURE_WRAP_S, gl.TEXTURE_WRAP_T]) gl.texParameteri(gl.TEXTURE_2D, side, gl.CLAMP_TO_EDGE);
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MIN_FILTER, gl.LINEAR);
  const [pixel, strength] = [gl.getUniformLocation(program, 'pixel'), gl.getUniformLocation(program, 'strength')];

  const video = document.createElement('video');
  video.muted = true;
  video.playsInline = true;
  video.srcObject = new MediaStream([camera]);
  let next = 0;
  let count = 0;
  let slowLooks = 0;
  function draw() {
    const start = performance.now();
    const { videoWidth: width, videoHeight: height } = video;
    if (canvas.width !== width || canvas.height !== height) Object.assign(canvas, { width, height });
    gl!.viewport(0, 0, width, height);
    gl!.texImage2D(gl!.TEXTURE_2D, 0, gl!.RGB, gl!.RGB, gl!.UNSIGNED_BYTE, video);
    // The size of one pixel in texture units, which keeps the blur equally wide at any resolution:
    // the farthest sample lies 1.5 + 11 * 0.5 = 7 pixels away.
    gl!.uniform2f(pixel, 1 / width, 1 / height);
    gl!.uniform1f(strength, strengthOf());
    gl!.drawArrays(gl!.TRIANGLE_STRIP, 0, 4);
    if (++count % LOOK_EVERY === 0) {
      gl!.readPixels(0, 0, 1, 1, gl!.RGBA, gl!.UNSIGNED_BYTE, new Uint8Array(4)); // waits until it is drawn
      // Two slow looks in a row are needed: 35 ms at picture 20 and 12 ms at 40 set the count back
      // to 0, while 35 ms at both 20 and 40 ends the drawing.
      slowLooks = performance.now() - start > LONGEST_MS ? slowLooks + 1 : 0;
      if (slowLooks > 1) return onSlow();
    }
    next = video.requestVideoFrameCallback(draw);
  }
  next = video.requestVideoFrameCallback(draw);
  void video.play().catch(() => {});
  const [track] = canvas.captureStream().getVideoTracks();
  return {
    track: track!,
    end() {
      video.cancelVideoFrameCallback(next);
      video.srcObject = null;
      track?.stop();
      // Gives the graphics context back at once, since browsers allow only a limited number and
      // garbage collection may come late.
      gl.getExtension('WEBGL_lose_context')?.loseContext();
    },
  };
}
