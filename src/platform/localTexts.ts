/** Texts that the browser keeps for this origin and gives without waiting. */
export interface LocalTexts {
  get(key: string): string | null;
  /** Throws when there is no room left. */
  set(key: string, text: string): void;
  remove(key: string): void;
  /** Removes all whose key begins so. */
  removeBelow(prefix: string): void;
}

function openTexts(storeOf: () => Storage): LocalTexts {
  try {
    // Where cookies are blocked, merely touching the browser's store throws.
    const store = storeOf();
    store.getItem('');
    return {
      get: (key) => store.getItem(key),
      set: (key, text) => store.setItem(key, text),
      remove: (key) => store.removeItem(key),
      removeBelow(prefix) {
        for (const key of Object.keys(store)) if (key.startsWith(prefix)) store.removeItem(key);
      },
    };
  } catch {
    const texts = new Map<string, string>();
    return {
      get: (key) => texts.get(key) ?? null,
      set: (key, text) => void texts.set(key, text),
      remove: (key) => void texts.delete(key),
      removeBelow(prefix) {
        for (const key of [...texts.keys()]) if (key.startsWith(prefix)) texts.delete(key);
      },
    };
  }
}

export const localTexts = openTexts(() => localStorage);
/** Those of this tab alone. They outlive a reload, and a phone that puts the tab to sleep. */
export const tabTexts = openTexts(() => sessionStorage);

/** Hears when another tab of the app has changed a text. */
export function listenToText(key: string, hear: () => void): void {
  globalThis.addEventListener?.('storage', (event) => {
    if (event.key === key) hear();
  });
}
