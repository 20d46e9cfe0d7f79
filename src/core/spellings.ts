const titled = (text: string) => text.replace(/(?<=^|\s)\S/gu, (letter) => letter.toUpperCase());

/** How somebody may have written a text, for `hasText`: SQLite tells small from large letters unless they are English. */
export function spellings(text: string): string {
  const small = text.toLowerCase();
  return JSON.stringify(/[^ -~]/.test(text) ? [...new Set([text, small, text.toUpperCase(), titled(small)])] : [small]);
}

/** In SQL: whether a column has a text somewhere, of which a parameter such as "?2" holds the spellings. */
export const hasText = (column: string, parameter: string): string =>
  `(instr(lower(${column}), lower(json_extract(${parameter}, '$[0]'))) OR (json_array_length(${parameter}) > 1
    AND EXISTS (SELECT 1 FROM json_each(${parameter}) WHERE instr(lower(${column}), lower(value)))))`;
