/** The video that an address of YouTube names, or the id itself. */
export function youTubeIdOf(text: string): string | undefined {
  const wanted = text.trim();
  if (/^[\w-]{11}$/.test(wanted) && /[\d_A-Z-]/.test(wanted)) return wanted;
  return /(?:youtu\.be\/|youtube\.com\/(?:watch\?(?:.*&)?v=|shorts\/|embed\/|live\/))([\w-]{11})(?![\w-])/.exec(wanted)?.[1];
}
