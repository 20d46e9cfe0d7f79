/** Does one thing after the other, the first at once. A failure stops nothing that follows. */
export function createTurns() {
  let last: Promise<unknown> | undefined;
  return <Result>(work: () => Promise<Result>): Promise<Result> => {
    const mine = last ? last.then(work, work) : work();
    last = mine;
    const leave = () => {
      if (last === mine) last = undefined;
    };
    mine.then(leave, leave);
    return mine;
  };
}
export type InTurn = ReturnType<typeof createTurns>;
