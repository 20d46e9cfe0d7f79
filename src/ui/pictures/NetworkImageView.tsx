import type { ComponentChildren, CSSProperties } from 'preact';
import { useEffect, useLayoutEffect, useState } from 'preact/hooks';
import { logWarn } from '#core/log';
import { comebacks } from '#platform/connection/network';
import { processImageUrl } from './addresses';

interface NetworkImageViewProps {
  address: string;
  /** Asks the picture server for a picture as large as shown, in CSS pixels. */
  shown?: { width?: number; height?: number };
  fit?: 'contain' | 'cover' | 'fill';
  label?: string;
  /** Stand in its place while it loads and when it can't be had; without them there is an empty space. */
  placeholder?: ComponentChildren;
  failed?: ComponentChildren;
  onState?: (state: LoadState) => void;
  /** Sets size and corners. */
  class?: string;
  style?: CSSProperties;
}
export type LoadState = 'loading' | 'shown' | 'failed';

/** Pauses before the second, third and fourth try. */
const pauses = [100, 100, 0];

/** Pictures that have been shown before are there at once: drawing them again for that costs lists and rooms many frames. */
const met = new Set<string>();
const MOST_MET = 2000;
const firstState = (address: string): LoadState => (met.has(address) ? 'shown' : 'loading');

/** A picture from an address. A connection that breaks is tried again, also when the service may be had again. */
export function NetworkImageView({
  address,
  shown,
  fit = 'cover',
  label,
  placeholder,
  failed,
  onState,
  class: className = '',
  style,
}: NetworkImageViewProps) {
  const isAddress = /^(https?:|blob:|data:image\/|\/)/.test(address);
  const [state, setState] = useState(() => firstState(address));
  const [tries, setTries] = useState(0);

  // Before the new picture can say that it has loaded, which one from the cache does at once.
  useLayoutEffect(() => {
    setState(firstState(address));
    setTries(0);
    if (address && !isAddress) logWarn('image', `ExtendedImage cannot load illegal image url: ${address}`);
  }, [address, isAddress]);
  useEffect(() => onState?.(state), [state, onState]);
  useEffect(() => {
    if (state !== 'failed') return undefined;
    const known = comebacks.peek();
    return comebacks.subscribe((count) => {
      if (count === known) return;
      setState('loading');
      setTries((tried) => tried + 1);
    });
  }, [state]);

  function show() {
    if (met.size >= MOST_MET) met.clear();
    met.add(address);
    setState('shown');
  }
  function fail() {
    met.delete(address);
    setState(tries < pauses.length ? 'loading' : 'failed'); // else the browser's own sign is seen meanwhile
    if (tries >= pauses.length) return;
    setTimeout(() => setTries((count) => count + 1), pauses[tries]);
  }

  if (!address || !isAddress) return null;
  const instead = state === 'loading' ? placeholder : state === 'failed' ? failed : undefined;
  return (
    <span class={`not-[.absolute]:relative inline-block overflow-hidden align-middle ${className}`} style={style}>
      {state !== 'failed' && (
        <img
          key={`${address} ${tries}`}
          src={shown ? processImageUrl(address, { ...shown, webp: true }) : address}
          alt={label ?? ''}
          draggable={false}
          decoding="async"
          loading="lazy"
          class={`size-full ${state === 'shown' ? '' : 'opacity-0'}`}
          style={{ objectFit: fit }}
          onLoad={show}
          onError={fail}
        />
      )}
      {instead && <span class="absolute inset-0 grid place-items-center">{instead}</span>}
    </span>
  );
}
