let last: Promise<unknown> = Promise.resolve();

/** Shows what nobody asked for, one after the other. When its turn comes, `show` looks whether it is still welcome. */
export function showInTurn(show: () => Promise<unknown>): Promise<unknown> {
  const shown = last.then(show);
  last = shown.catch(() => {});
  return shown;
}
