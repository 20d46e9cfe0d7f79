import { signal, useSignalEffect } from '@preact/signals';
import type { ComponentType, VNode } from 'preact';
import { comebacks } from '#platform/connection/network';

/** A part of a page whose code comes when it is first drawn; when that failed, with the next drawing or as soon as the service may be had again. */
export function partOnDemand<Props extends object>(load: () => Promise<{ default: ComponentType<Props> }>, meanwhile: VNode | null = null) {
  const code = signal<{ default: ComponentType<Props> } | undefined>(undefined);
  return function PartOnDemand(props: Props) {
    useSignalEffect(() => {
      void comebacks.value;
      if (!code.peek())
        void load().then((module) => {
          code.value = module;
        });
    });
    const View = code.value?.default;
    return View ? <View {...props} /> : meanwhile;
  };
}
