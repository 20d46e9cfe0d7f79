import { signal } from '@preact/signals';
import type { VNode } from 'preact';
import { SafePart } from '#ui/lists/SafePart';

type Draw = () => VNode;
const shown = signal<readonly Draw[]>([]);

/** Lays something over the top of every page, until the returned function takes it away. It stops nothing that lies beneath. */
export function showBanner(draw: Draw): () => void {
  shown.value = [...shown.peek(), draw];
  return () => {
    shown.value = shown.peek().filter((one) => one !== draw);
  };
}

/** The place of the banners; the root view holds it. */
export const BannerPlace = () => (
  <div class="pointer-events-none absolute inset-x-4 top-12 flex flex-col gap-2 *:pointer-events-auto">
    {shown.value.map((draw) => {
      const banner = draw();
      return (
        <SafePart key={banner.key} name="banner" instead={() => null}>
          {banner}
        </SafePart>
      );
    })}
  </div>
);
