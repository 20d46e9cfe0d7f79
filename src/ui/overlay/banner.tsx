import { signal } from '@preact/signals';
import type { ComponentChildren } from 'preact';

const shown = signal<(() => ComponentChildren) | undefined>(undefined);

/** Lays something over the top of every page, until it is taken away. It stops nothing that lies beneath. */
export function showBanner(draw: () => ComponentChildren): void {
  shown.value = draw;
}

export function hideBanner(): void {
  shown.value = undefined;
}

/** The place of the banner; the root view holds it. */
export const BannerPlace = () => <div class="pointer-events-none absolute inset-x-4 top-12 *:pointer-events-auto">{shown.value?.()}</div>;
