import type { CSSProperties } from 'preact';
import { drawingOf } from './drawings';
import type { PictureName } from './names';

interface PictureProps {
  name: PictureName;
  /** Says what the picture tells where no text beside it does; without it, screen readers pass over the picture. */
  label?: string;
  class?: string;
  style?: CSSProperties;
}

/** The size that a name tells ("ic_24_room_lock"), for pictures that are given none by their class. */
const sizeIn = (name: string) => Number(/_(\d\d)_/.exec(name)?.[1] ?? 24);

export function Picture({ name, label, class: className = '', style }: PictureProps) {
  const drawing = drawingOf(name);
  if (!drawing) return null;
  if ('address' in drawing) {
    const { address, width, height } = drawing;
    return <img src={address} alt={label ?? ''} width={width} height={height} draggable={false} class={className} style={style} />;
  }
  const { box, body, mirrored } = drawing;
  return (
    <svg
      viewBox={box}
      width={sizeIn(name)}
      height={sizeIn(name)}
      fill="currentColor"
      role={label ? 'img' : undefined}
      aria-label={label}
      aria-hidden={!label}
      class={mirrored ? `rtl:-scale-x-100 ${className}` : className}
      style={style}
      dangerouslySetInnerHTML={{ __html: body }}
    />
  );
}
