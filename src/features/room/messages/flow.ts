import type { ChatLine } from '../ground/message';

const LINES_A_FRAME = 2;

/**
 * What the chat draws in this frame on its way from the lines it shows to those that are wanted: a few new ones at a
 * time. All at once they would take a slow phone several frames, in which nothing else moves.
 */
export function nextLines(shown: readonly ChatLine[], wanted: readonly ChatLine[]): readonly ChatLine[] {
  const isShown = new Set(shown.map(({ key }) => key));
  const first = wanted.findIndex(({ key }) => !isShown.has(key));
  const added = wanted.slice(first);
  // Only what rushes in at the end is divided; earlier lines come above it without being seen.
  if (first < 0 || !shown.length || added.length <= LINES_A_FRAME || added.some(({ key }) => isShown.has(key))) return wanted;
  const kept = new Set(wanted.slice(0, first).map(({ key }) => key));
  const passing = shown.filter(({ key }) => !kept.has(key));
  return [...passing, ...wanted.slice(0, first + LINES_A_FRAME)].slice(-wanted.length);
}
