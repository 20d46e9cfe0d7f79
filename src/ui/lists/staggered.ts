/** What lies between two things, in parts of a column's width: near enough to tell which column ends higher. */
const GAP = 0.03;
const IN_BAND = 8;

interface End {
  /** In widths of a column */
  height: number;
  count: number;
}
export interface Band<T> {
  readonly columns: readonly {
    readonly items: readonly T[];
    /** How far the column reaches up beside the end of the band above: so many widths and so many gaps */
    readonly lift: End;
  }[];
}

const depth = ({ height, count }: End) => height + count * GAP;

/**
 * Lays out pictures of different shapes in two columns, each where a column ends higher. They come in bands, one below
 * the other, so that a long list draws only those in sight. Nothing moves when more come.
 */
export function staggered<T>(items: readonly T[], heightOf: (item: T) => number): Band<T>[] {
  const ends: [End, End] = [
    { height: 0, count: 0 },
    { height: 0, count: 0 },
  ];
  const lowest = () => (depth(ends[1]) > depth(ends[0]) ? ends[1] : ends[0]);
  const bands: Band<T>[] = [];
  for (let start = 0; start < items.length; start += IN_BAND) {
    const top = { ...lowest() };
    const columns = ends.map(({ height, count }) => ({
      items: [] as T[],
      lift: { height: top.height - height, count: top.count - count },
    }));
    for (const item of items.slice(start, start + IN_BAND)) {
      const place = depth(ends[1]) < depth(ends[0]) ? 1 : 0;
      columns[place]!.items.push(item);
      ends[place].height += heightOf(item);
      ends[place].count++;
    }
    bands.push({ columns });
  }
  return bands;
}
