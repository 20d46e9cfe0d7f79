import type { CSSProperties, Ref } from 'preact';
import { useMemo } from 'preact/hooks';
import { drawingOf } from './drawings';
import './motions.css';
import type { PictureName } from './names';

interface PictureProps {
  name: PictureName;
  /** Says what the picture tells where no text beside it does; without it, screen readers pass over the picture. */
  label?: string;
  /** Sets size and, for icons, the colour: `size-6 text-accent`. */
  class?: string;
  style?: CSSProperties;
  /** How a picture fills a box of another shape. */
  fit?: 'contain' | 'cover' | 'fill';
  drawn?: Ref<Element>;
  /** The largest picture of the app's first page doesn't wait until its place is known. */
  first?: boolean;
}

const aspects = { contain: undefined, cover: 'xMidYMid slice', fill: 'none' };

let drawings = 0;

/** Browsers take a gradient from the first drawing on the page that has it, and paint none while that one is covered. */
function withOwnGradients(body: string): string {
  if (!body.includes('url(#')) return body;
  drawings++;
  return body.replace(/(\sid="|url\(#)/g, `$1${drawings}-`);
}

export function Picture({ name, label, class: className = '', style, fit = 'contain', drawn, first }: PictureProps) {
  const drawing = drawingOf(name);
  const body = useMemo(() => (drawing && 'body' in drawing ? withOwnGradients(drawing.body) : ''), [drawing]);
  if (!drawing) return null;
  const { width, height, motion } = drawing;
  const placed = drawing.mirrored ? `rtl:-scale-x-100 ${className}` : className;
  const markup = (look: string, more: Pick<PictureProps, 'style' | 'drawn'>) =>
    'address' in drawing ? (
      // A drawing is read like a page of its own: "lazy" leaves that until the view around it is on the screen.
      <img
        ref={more.drawn as Ref<HTMLImageElement>}
        src={drawing.address}
        alt={label ?? ''}
        width={width}
        height={height}
        loading={first ? undefined : 'lazy'}
        draggable={false}
        class={look}
        style={{ objectFit: fit, ...more.style }}
      />
    ) : (
      <svg
        ref={more.drawn as Ref<SVGSVGElement>}
        viewBox={drawing.box}
        width={width}
        height={height}
        preserveAspectRatio={aspects[fit]}
        fill="currentColor"
        role={label ? 'img' : undefined}
        aria-label={label}
        aria-hidden={!label}
        class={look}
        style={more.style}
        dangerouslySetInnerHTML={{ __html: body }}
      />
    );
  if (!motion) return markup(placed, { style, drawn });
  // Browsers move a box by itself, but draw the whole page anew for each step of a moving drawing.
  const natural = { '--natural-width': `${width}px`, '--natural-height': `${height}px`, ...style };
  return (
    <span ref={drawn as Ref<HTMLSpanElement>} class={`motion-${motion} ${className}`} style={natural}>
      {markup('block size-full', {})}
    </span>
  );
}
