import { signal } from '@preact/signals';
import type { VNode } from 'preact';
import { openPages } from '#core/pages/stack';
import { type Scope, setScopedTimeout } from '#core/scope';
import { SafePart } from '#ui/lists/SafePart';
import { showInTurn, type Turn } from './showInTurn';

type Draw = () => VNode;
const shown = signal<readonly Draw[]>([]);

/** Lays something over the top of every page, until the returned function takes it away. It stops nothing that lies beneath. */
export function showBanner(draw: Draw): () => void {
  shown.value = [...shown.peek(), draw];
  return () => {
    shown.value = shown.peek().filter((one) => one !== draw);
  };
}

const NOTICE_MS = 4000;

interface Notice extends Turn {
  /** For so long it stays. */
  ms?: number;
  /** What it is about: the notice goes when that ends. */
  about: Scope;
}

/**
 * Tells of something at the top of the page, once the person has their hands free for it. A notice goes by itself, and makes
 * way for whatever they open meanwhile. For how long a request stays, says who makes it.
 */
export function showNotice(draw: (close: () => void) => VNode, { ms = NOTICE_MS, about, ...turn }: Notice): Promise<void> {
  const { kind = 'notice', when } = turn;
  const show = () =>
    new Promise<void>((done) => {
      const ends = about.child('notice');
      ends.own(done);
      ends.own(showBanner(() => draw(ends.end)));
      setScopedTimeout(ends, ends.end, ms);
      const open = openPages.peek();
      if (kind === 'notice') ends.own(openPages.subscribe((now) => void (now !== open && ends.end())));
    });
  return showInTurn(show, { ...turn, kind, when: () => !about.ended && (!when || when()) });
}

/** The place of the banners; the root view holds it. */
export const BannerPlace = () => (
  <div data-banners class="pointer-events-none absolute inset-x-4 top-12 flex flex-col gap-2 *:pointer-events-auto">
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
