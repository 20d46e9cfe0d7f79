/*
 * Plays an animation of sprites on a 2D canvas. The fetched bytes are inflated and decoded into a
 * movie, and each image key gets at most one picture before the canvas is made. A frame clock then
 * hands over frame numbers, and each one repaints the whole canvas, sprite by sprite and shape by
 * shape. Sprites that serve as masks are not painted themselves; they cut others on a second
 * canvas. Drawing helpers restore the context they change, so the order of sprites decides only
 * what lies on top.
 */
import { fromBinary } from '@bufbuild/protobuf';
import {
  type FrameEntity,
  MovieEntitySchema,
  type ShapeEntity,
  type ShapeEntity_ShapeStyle_RGBAColor,
  ShapeEntity_ShapeType,
  type SpriteEntity,
  type Transform,
} from '#proto/svga/movie_pb';
import { createFrameClock, fetchBytes, type OpenPlayer } from './player';
import { drawSlot, type Slots } from './slots';

type Context = CanvasRenderingContext2D | OffscreenCanvasRenderingContext2D;

export async function readMovie(bytes: Uint8Array<ArrayBuffer>) {
  // 'deflate' means data in a zlib wrapper here; bare deflate data would make the stream fail and
  // reject the promise.
  const unpacked = new Blob([bytes]).stream().pipeThrough(new DecompressionStream('deflate'));
  const movie = fromBinary(MovieEntitySchema, new Uint8Array(await new Response(unpacked).arrayBuffer()));
  if (!movie.params || movie.params.frames < 1 || movie.params.fps < 1) throw new Error('the animation has no frames');
  for (const sprite of movie.sprites) {
    // Frames are settled from first to last, so a run works: if 5 and 6 both keep, 5 takes the
    // shapes of 4 and 6 takes them from 5. They share one array, so a change to it shows in all of
    // them.
    sprite.frames.forEach((frame, i) => {
      // Says only that nothing changed.
      if (frame.shapes[0]?.type === ShapeEntity_ShapeType.KEEP) frame.shapes = sprite.frames[i - 1]?.shapes ?? [];
    });
  }
  // Set again so that its type no longer allows undefined, which the check above has ruled out.
  return { ...movie, params: movie.params };
}

async function loadPictures(sprites: SpriteEntity[], images: Record<string, Uint8Array>, slots: Slots) {
  const pictures = new Map<string, CanvasImageSource>();
  await Promise.all(
    [...new Set(sprites.map((sprite) => sprite.imageKey))].map(async (key) => {
      const slot = slots[key];
      // The size comes from the first frame with a layout in the first sprite that uses the key,
      // or is 0 by 0 without one.
      const { width = 0, height = 0 } =
        sprites.find((sprite) => sprite.imageKey === key)?.frames.find((frame) => frame.layout)?.layout ?? {};
      const bytes = images[key];
      // A slot goes before the movie's own image, which still serves when the slot yields nothing.
      // With neither, the key gets no entry and only the sprite's shapes are drawn.
      const drawn = slot && (await drawSlot(slot, width, height));
      if (drawn) pictures.set(key, drawn);
      else if (bytes) pictures.set(key, await createImageBitmap(new Blob([bytes.slice()])));
    }),
  );
  return pictures;
}

/**
 * Multiplies onto the present matrix, so a shape moves within its sprite. Callers save before and
 * restore after.
 */
const transform = (context: Context, matrix: Transform | undefined) => {
  if (matrix) context.transform(matrix.a, matrix.b, matrix.c, matrix.d, matrix.tx, matrix.ty);
};
/**
 * Channels run from 0 to 1: r 1, g 0.5, b 0, a 1 becomes rgb(255 127.5 0 / 1).
 */
const colour = ({ r, g, b, a }: ShapeEntity_ShapeStyle_RGBAColor) => `rgb(${r * 255} ${g * 255} ${b * 255} / ${a})`;
/**
 * Looked up by the number in the shape's style, so the order matters here and in the joins.
 */
const caps = ['butt', 'round', 'square'] as const;
const joins = ['miter', 'round', 'bevel'] as const;

/**
 * A kind without a case here gives an empty path, which paints nothing.
 */
function outline({ args }: ShapeEntity): Path2D {
  if (args.case === 'shape') return new Path2D(args.value.d);
  const path = new Path2D();
  if (args.case === 'rect') path.roundRect(args.value.x, args.value.y, args.value.width, args.value.height, args.value.cornerRadius);
  if (args.case === 'ellipse') path.ellipse(args.value.x, args.value.y, args.value.radiusX, args.value.radiusY, 0, 0, Math.PI * 2);
  return path;
}

function drawShape(context: Context, shape: ShapeEntity) {
  const { styles } = shape;
  const path = outline(shape);
  context.save();
  transform(context, shape.transform);
  if (styles?.fill) {
    context.fillStyle = colour(styles.fill);
    context.fill(path);
  }
  // A canvas ignores a line width of 0 and would keep the former one, so such strokes are skipped.
  if (styles?.stroke && styles.strokeWidth) {
    context.strokeStyle = colour(styles.stroke);
    context.lineWidth = styles.strokeWidth;
    context.lineCap = caps[styles.lineCap] ?? 'butt';
    context.lineJoin = joins[styles.lineJoin] ?? 'miter';
    context.stroke(path);
  }
  context.restore();
}

function drawSprite(context: Context, frame: FrameEntity | undefined, picture: CanvasImageSource | undefined) {
  if (!frame?.alpha) return;
  context.save();
  context.globalAlpha = frame.alpha;
  transform(context, frame.transform);
  // Clipping after the transform puts the path in the sprite's own coordinates; only the restore
  // below lifts it.
  if (frame.clipPath) context.clip(new Path2D(frame.clipPath));
  if (picture && frame.layout) context.drawImage(picture, frame.layout.x, frame.layout.y, frame.layout.width, frame.layout.height);
  for (const shape of frame.shapes) drawShape(context, shape);
  context.restore();
}

export const openPlayer: OpenPlayer = async (host, address, options) => {
  const { params, sprites, images } = await readMovie(await fetchBytes(address, options.scope));
  const pictures = await loadPictures(sprites, images, options.slots);
  const canvas = document.createElement('canvas');
  canvas.width = params.viewBoxWidth;
  canvas.height = params.viewBoxHeight;
  canvas.style.cssText = `width:100%;height:100%;object-fit:${options.fit}`;
  const context = canvas.getContext('2d')!;
  const maskKeys = new Set(sprites.map((sprite) => sprite.matteKey).filter(Boolean));
  const masks = new Map(sprites.filter((sprite) => maskKeys.has(sprite.imageKey)).map((sprite) => [sprite.imageKey, sprite]));
  const masked = masks.size ? new OffscreenCanvas(canvas.width, canvas.height).getContext('2d') : null;

  function drawMasked(sprite: SpriteEntity, mask: SpriteEntity, frame: number) {
    if (!masked) return;
    masked.clearRect(0, 0, canvas.width, canvas.height);
    drawSprite(masked, sprite.frames[frame], pictures.get(sprite.imageKey));
    masked.globalCompositeOperation = 'destination-in';
    drawSprite(masked, mask.frames[frame], pictures.get(mask.imageKey));
    // Left as it was, the next sprite would be drawn onto an empty canvas in this mode and vanish.
    masked.globalCompositeOperation = 'source-over';
    context.drawImage(masked.canvas, 0, 0);
  }

  host.append(canvas);
  options.scope.own(() => canvas.remove());
  return createFrameClock(params.frames, params.fps, options, (frame) => {
    context.clearRect(0, 0, canvas.width, canvas.height);
    for (const sprite of sprites) {
      const mask = masks.get(sprite.matteKey);
      // The mask's shape shows only through the sprites that name it.
      if (masks.has(sprite.imageKey)) continue;
      if (mask) drawMasked(sprite, mask, frame);
      else drawSprite(context, sprite.frames[frame], pictures.get(sprite.imageKey));
    }
  });
};
