export interface Box {
  readonly x0: number;
  readonly y0: number;
  readonly x1: number;
  readonly y1: number;
}

/** Words that stand together, or a figure by itself. */
export interface Piece extends Box {
  readonly text: string;
}

const FIGURE = /^\d[\d.,]*%?$/;
/** How far from its label a figure may stand, in heights of the larger of both. */
const FARTHEST = 2.5;
/** A figure at the other end of its label's row belongs to it less surely than one right above or below it. */
const BESIDE = 1;

export const isFigure = ({ text }: Piece): boolean => FIGURE.test(text);

/** "1,284" is a thousand and more, "57.3%" has a part behind the point. */
export function amountIn(text: string): number {
  const digits = text.replace('%', '');
  return Number(/^\d{1,3}([.,]\d{3})+$/.test(digits) ? digits.replace(/[.,]/g, '') : digits.replace(',', '.'));
}

const middleOf = ({ x0, x1, y0, y1 }: Box) => ({ x: (x0 + x1) / 2, y: (y0 + y1) / 2 });
const heightOf = ({ y0, y1 }: Box) => y1 - y0;

/** How far a figure stands from a text that may be its label; undefined where it can't be. */
function distance(label: Piece, figure: Piece, all: readonly Piece[]): number | undefined {
  const height = Math.max(heightOf(label), heightOf(figure));
  const [from, to] = [middleOf(label), middleOf(figure)];
  if (Math.abs(from.y - to.y) < height / 2) {
    const isNext = !all.some((other) => {
      const { x, y } = middleOf(other);
      return other !== figure && x > from.x && x < to.x && other !== label && Math.abs(y - from.y) < height / 2;
    });
    return to.x > from.x && isNext ? BESIDE : undefined;
  }
  const isInColumn = (to.x > label.x0 && to.x < label.x1) || (from.x > figure.x0 && from.x < figure.x1);
  const gap = Math.max(label.y0 - figure.y1, figure.y0 - label.y1) / height;
  return isInColumn && gap < FARTHEST ? Math.max(gap, 0) : undefined;
}

/** Finds out which figure belongs to which text. The closest find each other first, so that none takes its neighbour's. */
export function pairUp(pieces: readonly Piece[]): Map<Piece, Piece> {
  const figures = pieces.filter(isFigure);
  const pairs = pieces
    .filter((piece) => !isFigure(piece))
    .flatMap((label) => figures.map((figure) => ({ label, figure, far: distance(label, figure, pieces) })))
    .filter((pair): pair is typeof pair & { far: number } => pair.far !== undefined)
    .sort((a, b) => a.far - b.far);
  const found = new Map<Piece, Piece>();
  const taken = new Set<Piece>();
  for (const { label, figure } of pairs) {
    if (found.has(label) || taken.has(figure)) continue;
    found.set(label, figure);
    taken.add(figure);
  }
  return found;
}
