import { parseColour } from '#ui/tell/parseColour';
import { fetchBytes, type OpenPlayer, restingPart } from './player';
import { drawSlot, type Slots, type TextStyle } from './slots';

/** Left, top, width and height in the video's or the picture's own pixels. */
type Area = readonly [number, number, number, number];

interface Layout {
  info: { w: number; h: number; videoW: number; videoH: number; fps: number; rgbFrame: Area; aFrame: Area };
  src?: { srcId: string; srcTag: string; w: number; h: number }[];
  /** How the texts of slots are written. The weight is a word or "w100" to "w900". */
  style?: { type: string; tag: string; fontWeight?: string; fontSize?: number; color?: string; textAlign?: string }[];
  /** In which frames a slot shows, where, and which part of the video says how strong. */
  frame?: { i: number; obj: { srcId: string; z: number; frame: Area; mFrame: Area }[] }[];
}

/** The layout stands in a box of its own beside the film: four bytes of length, "vapc", then JSON. */
export function readLayout(bytes: Uint8Array): Layout | undefined {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  for (let at = 0; at + 8 <= bytes.length; ) {
    const length = view.getUint32(at);
    if (String.fromCharCode(...bytes.subarray(at + 4, at + 8)) === 'vapc') {
      return JSON.parse(new TextDecoder().decode(bytes.subarray(at + 8, at + length)));
    }
    // 1 means that the length follows in eight bytes, 0 that the box reaches to the end.
    const next = length === 1 && at + 16 <= bytes.length ? Number(view.getBigUint64(at + 8)) : length;
    if (next < 8) return undefined;
    at += next;
  }
  return undefined;
}

/** Without a layout, strength is on the left and colour on the right. */
const plainLayout = (width: number, height: number): Layout => {
  const half = width / 2;
  return {
    info: { w: half, h: height, videoW: width, videoH: height, fps: 25, aFrame: [0, 0, half, height], rgbFrame: [half, 0, half, height] },
  };
};

const vertexShader = `
attribute vec2 corner;
uniform vec4 place, colourArea, strengthArea;
varying vec2 colourAt, strengthAt;
void main() {
  colourAt = colourArea.xy + corner * colourArea.zw;
  strengthAt = strengthArea.xy + corner * strengthArea.zw;
  vec2 at = place.xy + corner * place.zw;
  gl_Position = vec4(at.x * 2.0 - 1.0, 1.0 - at.y * 2.0, 0.0, 1.0);
}`;
const fragmentShader = `
precision mediump float;
uniform sampler2D colours, strengths;
varying vec2 colourAt, strengthAt;
void main() {
  vec4 colour = texture2D(colours, colourAt);
  gl_FragColor = vec4(colour.rgb, colour.a) * texture2D(strengths, strengthAt).r;
}`;

/** Draws parts of one texture, each as strong as a part of another says. */
function createBlender(gl: WebGLRenderingContext) {
  const program = gl.createProgram();
  for (const [type, source] of [[gl.VERTEX_SHADER, vertexShader] as const, [gl.FRAGMENT_SHADER, fragmentShader] as const]) {
    const shader = gl.createShader(type)!;
    gl.shaderSource(shader, source);
    gl.compileShader(shader);
    gl.attachShader(program, shader);
  }
  gl.linkProgram(program);
  if (!gl.getProgramParameter(program, gl.LINK_STATUS)) throw new Error(gl.getProgramInfoLog(program) ?? 'the shader does not work here');
  gl.useProgram(program);
  gl.bindBuffer(gl.ARRAY_BUFFER, gl.createBuffer());
  gl.bufferData(gl.ARRAY_BUFFER, new Float32Array([0, 0, 1, 0, 0, 1, 1, 1]), gl.STATIC_DRAW);
  gl.enableVertexAttribArray(0);
  gl.vertexAttribPointer(0, 2, gl.FLOAT, false, 0, 0);
  gl.enable(gl.BLEND);
  gl.blendFunc(gl.ONE, gl.ONE_MINUS_SRC_ALPHA);
  gl.pixelStorei(gl.UNPACK_PREMULTIPLY_ALPHA_WEBGL, true);
  const uniform = (name: string) => gl.getUniformLocation(program, name);
  const areas = [uniform('place'), uniform('colourArea'), uniform('strengthArea')];
  gl.uniform1i(uniform('strengths'), 0);
  const colours = uniform('colours');

  return {
    /** Keeps a picture, or a video's present frame, in one of the card's places. */
    load(unit: number, source: TexImageSource, texture: WebGLTexture) {
      gl.activeTexture(gl.TEXTURE0 + unit);
      gl.bindTexture(gl.TEXTURE_2D, texture);
      gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA, gl.RGBA, gl.UNSIGNED_BYTE, source);
      for (const side of [gl.TEXTURE_WRAP_S, gl.TEXTURE_WRAP_T]) gl.texParameteri(gl.TEXTURE_2D, side, gl.CLAMP_TO_EDGE);
      gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MIN_FILTER, gl.LINEAR);
    },
    draw(unit: number, ...parts: [place: Area, colourArea: Area, strengthArea: Area]) {
      gl.uniform1i(colours, unit);
      parts.forEach((part, i) => void gl.uniform4f(areas[i]!, ...part));
      gl.drawArrays(gl.TRIANGLE_STRIP, 0, 4);
    },
  };
}

const share = ([x, y, width, height]: Area, ofWidth: number, ofHeight: number): Area => [
  x / ofWidth,
  y / ofHeight,
  width / ofWidth,
  height / ofHeight,
];
const whole: Area = [0, 0, 1, 1];

async function openVideo(bytes: Uint8Array<ArrayBuffer>, loop: boolean) {
  const video = document.createElement('video');
  Object.assign(video, { muted: true, playsInline: true, loop, preload: 'auto' });
  const address = URL.createObjectURL(new Blob([bytes], { type: 'video/mp4' }));
  video.src = address;
  await new Promise((resolve, reject) => {
    video.addEventListener('loadeddata', resolve, { once: true });
    video.addEventListener('error', () => reject(new Error(video.error?.message || 'the video can not be played')), { once: true });
  });
  if (restingPart()) {
    const arrived = new Promise((resolve) => video.addEventListener('seeked', resolve, { once: true }));
    video.currentTime = video.duration * restingPart();
    await arrived;
  }
  return { video, address };
}

/** Films write a colour as "#ff0000", "0xff0000" or "ff0000", or with opacity in front. */
const colourOf = (text: string) => parseColour(text.trim().replace(/^(#|0x)?/i, '#'));

const aligns: Readonly<Record<string, CanvasTextAlign>> = { left: 'left', right: 'right', start: 'start', justify: 'start', end: 'end' };

/** The look of a slot's text, as the film wants it. */
export function textStyleOf({ style }: Pick<Layout, 'style'>, tag: string): TextStyle | undefined {
  const wanted = style?.find((one) => one.type === 'txt' && one.tag === tag);
  if (!wanted) return undefined;
  const { fontWeight = '', fontSize, color = '', textAlign = '' } = wanted;
  const thickness = fontWeight.trim().toLowerCase();
  const weight = thickness === 'bold' ? 700 : Number(/^w([1-9]00)$/.exec(thickness)?.[1] ?? 400);
  return { weight, size: fontSize, colour: colourOf(color), align: aligns[textAlign] ?? 'center' };
}

async function loadSlots(layout: Layout, slots: Slots) {
  const { src = [] } = layout;
  const pictures = new Map<string, TexImageSource>();
  await Promise.all(
    src.map(async ({ srcId, srcTag, w, h }) => {
      const given = slots[srcTag];
      const slot = given && 'text' in given ? { style: textStyleOf(layout, srcTag), ...given } : given;
      const drawn = slot && (await drawSlot(slot, w, h));
      if (drawn) pictures.set(srcId, drawn as TexImageSource);
    }),
  );
  return pictures;
}

/** Plays a video that carries how see-through it is beside its colours. */
export const openPlayer: OpenPlayer = async (host, address, { scope, loop, fit, slots, onEnd }) => {
  const bytes = await fetchBytes(address, scope);
  const { video, address: videoAddress } = await openVideo(bytes, loop);
  scope.own(() => {
    video.removeAttribute('src');
    video.load();
    URL.revokeObjectURL(videoAddress);
  });
  const layout = readLayout(bytes) ?? plainLayout(video.videoWidth, video.videoHeight);
  const { w, h, fps, rgbFrame, aFrame } = layout.info;
  const inVideo = (area: Area) => share(area, layout.info.videoW, layout.info.videoH);

  const canvas = document.createElement('canvas');
  canvas.width = w;
  canvas.height = h;
  canvas.style.cssText = `width:100%;height:100%;object-fit:${fit}`;
  const gl = canvas.getContext('webgl', { premultipliedAlpha: true });
  if (!gl) throw new Error('this device draws no video animations');
  const blender = createBlender(gl);
  const film = gl.createTexture();
  const pictures = [...(await loadSlots(layout, slots))];
  pictures.forEach(([, picture], i) => void blender.load(i + 1, picture, gl.createTexture()));
  const unitOf = (srcId: string) => pictures.findIndex(([id]) => id === srcId) + 1;
  const slotsIn = new Map(layout.frame?.map(({ i, obj }) => [i, [...obj].sort((a, b) => a.z - b.z)]));

  let shown = -1;
  function draw() {
    const frame = Math.round(video.currentTime * fps);
    if (frame === shown) return;
    shown = frame;
    blender.load(0, video, film);
    gl!.clear(gl!.COLOR_BUFFER_BIT);
    blender.draw(0, whole, inVideo(rgbFrame), inVideo(aFrame));
    for (const { srcId, frame: place, mFrame } of slotsIn.get(frame) ?? []) {
      if (unitOf(srcId)) blender.draw(unitOf(srcId), share(place, w, h), whole, inVideo(mFrame));
    }
  }

  let request = 0;
  const tick = () => {
    draw();
    request = requestAnimationFrame(tick);
  };
  const pause = () => {
    cancelAnimationFrame(request);
    video.pause();
  };
  draw();
  host.append(canvas);
  video.addEventListener('ended', onEnd);
  scope.own(() => {
    pause();
    canvas.remove();
    gl.getExtension('WEBGL_lose_context')?.loseContext();
  });
  return {
    play() {
      pause();
      // Refused only while the page is hidden; the next wish to play follows when it shows again.
      video.play().catch(() => {});
      request = requestAnimationFrame(tick);
    },
    pause,
  };
};
