/** Values that arrive one by one, for a single reader with `for await`. */
export interface Queue<T> extends AsyncIterable<T> {
  push(value: T): void;
  /** The reader still gets what is there, then the end or the error. */
  end(error?: unknown): void;
  /** How many values wait for the reader. */
  readonly size: number;
}

/** `abandoned` runs when the reader stops before the end. */
export function createQueue<T>(abandoned?: () => void): Queue<T> {
  const values: T[] = [];
  let ended = false;
  let failure: unknown;
  let wake: (() => void) | undefined;

  async function* read() {
    try {
      while (true) {
        while (values.length) yield values.shift() as T;
        if (failure !== undefined) throw failure;
        if (ended) return;
        await new Promise<void>((resolve) => {
          wake = resolve;
        });
      }
    } finally {
      if (!ended) abandoned?.();
    }
  }

  return {
    push(value) {
      if (ended) return;
      values.push(value);
      wake?.();
    },
    end(error) {
      if (ended) return;
      ended = true;
      failure = error;
      wake?.();
    },
    get size() {
      return values.length;
    },
    [Symbol.asyncIterator]: read,
  };
}
