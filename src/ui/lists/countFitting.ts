interface Lines {
  /** How wide a line is */
  width: number;
  /** What lies between neighbours */
  gap: number;
  lines: number;
  /** The width of what ends the last line when not all have a place */
  mark?: number;
}

function linesOf(widths: readonly number[], { width, gap }: Lines): number {
  let lines = 0;
  let free = -1;
  for (const each of widths) {
    if (free < gap + each || !lines) {
      lines++;
      free = width - each;
    } else free -= gap + each;
  }
  return lines;
}

/** How many things of these widths have a place in so many lines. */
export function countFitting(widths: readonly number[], room: Lines): number {
  if (linesOf(widths, room) <= room.lines) return widths.length;
  const mark = room.mark ? [room.mark] : [];
  let count = widths.length - 1;
  while (count > 0 && linesOf([...widths.slice(0, count), ...mark], room) > room.lines) count--;
  return count;
}
