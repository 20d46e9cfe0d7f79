import { readPoppins } from '#ui/pictures/plugin/poppins';

let poppins: ReturnType<typeof readPoppins> | undefined;

const escaped = (text: string) => text.replace(/[^\p{L}\p{N} ,.!?’-]/gu, (sign) => `&#${sign.codePointAt(0)};`);

interface Place {
  x: number;
  y: number;
  size: number;
  isCentred?: boolean;
  /** Runs from right to left, from `x` on. */
  isMirrored?: boolean;
}

/**
 * White words in a drawing. A picture can't use the app's font, and one that brings it along is slow to show: so they are
 * outlines. Letters that the font lacks are left to the device.
 */
export function write(text: string, { x, y, size, isCentred, isMirrored }: Place): string {
  poppins ??= readPoppins(700);
  const font = poppins;
  if (Array.from(text).every((letter) => font.hasChar(letter))) {
    const start = isCentred ? x - font.getAdvanceWidth(text, size) / 2 : x;
    return `<path fill="#fff" d="${font.getPath(text, start, y, size).toPathData(1)}"/>`;
  }
  const course = `${isCentred ? ' text-anchor="middle"' : ''}${isMirrored ? ' direction="rtl"' : ''}`;
  return `<text x="${x}" y="${y}"${course} fill="#fff" font-family="Poppins,Noto Sans,sans-serif" font-size="${size}" font-weight="700">${escaped(text)}</text>`;
}
