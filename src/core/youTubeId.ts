/** "Oppenheimer" has as many letters as an id, and phones write the first one large. */
const isWord = /^([A-Z]?[a-z]+|[A-Z]+)$/;

/** The video that an address of YouTube names, or the id itself. */
export function youTubeIdOf(text: string): string | undefined {
  const wanted = text.trim();
  if (/^[\w-]{11}$/.test(wanted) && !isWord.test(wanted)) return wanted;
  return /(?:youtu\.be\/|youtube\.com\/(?:watch\?(?:.*&)?v=|shorts\/|embed\/|live\/))([\w-]{11})(?![\w-])/.exec(wanted)?.[1];
}
