import { useSignal, useSignalEffect } from '@preact/signals';
import { openPages, type StackEntry } from '#core/pages/stack';

/** An open page, or one that has closed and is still moving out of sight. */
export interface Layer {
  readonly entry: StackEntry;
  readonly gone: boolean;
}

/** The layers to draw once `open` is what is open: what has closed stays in its place until it is out of sight. */
export function mergeLayers(before: readonly Layer[], open: readonly StackEntry[]): readonly Layer[] {
  const known = new Set(before.map((layer) => layer.entry));
  return [
    ...before.map((layer) => ({ entry: layer.entry, gone: !open.includes(layer.entry) })),
    ...open.filter((entry) => !known.has(entry)).map((entry) => ({ entry, gone: false })),
  ];
}

const OUT_OF_SIGHT_MS = 300;

export function useLayers(): readonly Layer[] {
  const layers = useSignal(mergeLayers([], openPages.peek()));
  useSignalEffect(() => {
    const merged = mergeLayers(layers.peek(), openPages.value);
    layers.value = merged;
    const leaving = merged.filter((layer) => layer.gone).map((layer) => layer.entry);
    if (!leaving.length) return;
    setTimeout(() => {
      layers.value = layers.peek().filter((layer) => !leaving.includes(layer.entry));
    }, OUT_OF_SIGHT_MS);
  });
  return layers.value;
}
