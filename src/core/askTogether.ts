const AT_ONCE = 100;

/** Collects what many views ask for in the same moment, so that it becomes one call for every hundred. */
export function askTogether(ask: (ids: readonly bigint[]) => Promise<void>): (id: bigint) => void {
  let asked: Set<bigint> | undefined;
  return (id) => {
    if (!id) return;
    if (!asked) {
      asked = new Set();
      setTimeout(() => {
        const ids = [...asked!];
        asked = undefined;
        for (let start = 0; start < ids.length; start += AT_ONCE) void ask(ids.slice(start, start + AT_ONCE));
      });
    }
    asked.add(id);
  };
}
