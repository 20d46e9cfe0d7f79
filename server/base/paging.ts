/**
 * Long lists go out page by page. The app sends back the cursor of the last page, which it cannot read;
 * an empty one asks for the first page, and an empty answer says that the list has ended.
 *
 *   const rows = database.all('… WHERE id < ? ORDER BY id DESC LIMIT ?', [startOf(loadMore, LATEST), size + 1]);
 *   return page(rows, size, (row) => row.id);
 */
export const LATEST = 2n ** 62n;

export function startOf(cursor: Uint8Array, first: bigint): bigint {
  const text = new TextDecoder().decode(cursor);
  return /^-?\d{1,18}$/.test(text) ? BigInt(text) : first;
}

export function page<Row>(rows: readonly Row[], size: number, position: (last: Row) => bigint | number | string) {
  const shown = rows.slice(0, size);
  return { rows: shown, loadMore: new TextEncoder().encode(rows.length > size ? String(position(shown.at(-1)!)) : '') };
}

/**
 * For a list whose order changes while somebody reads it, as when a post is liked: a place would then leave people out. The cursor
 * names all that stood on the pages before, as JSON for `id NOT IN (SELECT value FROM json_each(?))`.
 */
export function shownIn(cursor: Uint8Array | undefined): string {
  const text = new TextDecoder().decode(cursor);
  return /^\d{1,18}(,\d{1,18})*$/.test(text) ? `[${text}]` : '[]';
}

export function pageOfOthers<Row>(rows: readonly Row[], size: number, shown: string, idOf: (row: Row) => bigint) {
  const before = shown === '[]' ? [] : [shown.slice(1, -1)];
  return page(rows, size, () => [...before, ...rows.slice(0, size).map(idOf)].join());
}
