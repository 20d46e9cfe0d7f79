/** In each row of seats, the first half plays against the second. A host belongs to neither. */
export type PkSide = 'left' | 'right';

const columns: Readonly<Record<number, number>> = { 9: 4, 19: 6 };

/** Whether so many seats can play a PK, two teams against each other. */
export const canHoldPk = (seatCount: number): boolean => seatCount in columns;

/** The team of a seat, told by its place from 0, which is the host's. */
export function pkSideOf(place: number, seatCount: number): PkSide | undefined {
  const row = columns[seatCount];
  if (!row || place < 1) return undefined;
  return (place - 1) % row < row / 2 ? 'left' : 'right';
}
