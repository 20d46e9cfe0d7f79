/** An id that came as a text. What is none gives 0, which nothing has. */
export const idIn = (text: string): bigint => (/^\d{1,18}$/.test(text) ? BigInt(text) : 0n);
