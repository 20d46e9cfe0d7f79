/** What people may neither look for nor show to a room. Whoever runs the service adds theirs. */
const refused = new Set(['porn', 'porno', 'pornhub', 'xxx', 'nsfw', 'hentai', 'beheading', 'snuff']);

export const isRefusedText = (text: string): boolean =>
  text
    .toLowerCase()
    .split(/[^\p{L}\p{N}]+/u)
    .some((word) => refused.has(word));
