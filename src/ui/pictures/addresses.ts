import { signal } from '@preact/signals';
import { isSlowDevice } from '#core/performance';

/** Whose picture an avatar address leads to. */
export type AvatarKind = 'user' | 'group' | 'channel' | 'accompany';

/** Pictures of people, groups and rooms come from the service that served the app. */
const server = globalThis.location?.origin ?? '';

const pixels = (high: number, low: number) => (globalThis.devicePixelRatio >= 3 && !isSlowDevice ? high : low);

interface AvatarOptions {
  /** "raw" as it was uploaded, "small" for rows of tiny faces; a number for what is larger than a face, in CSS pixels. */
  size?: 'raw' | 'normal' | 'small' | number;
  round?: boolean;
}

/** Pictures that were changed in this app. Where nobody tells a picture's key, the old one may still be in a cache. */
const changed = signal<ReadonlyMap<string, string>>(new Map());

/** Shows somebody's new picture everywhere, at once. */
export function showNewAvatar(kind: AvatarKind, id: bigint, key: string): void {
  changed.value = new Map(changed.peek()).set(`${kind}/${id}`, key);
}

/** The key changes with the picture, and the address with it, so that no cache shows an old one. */
export function avatarUrl(kind: AvatarKind, id: bigint, key: string, { size = 'normal', round = false }: AvatarOptions = {}): string {
  const raw = `${server}/avatar/${kind}/${id}?size=raw&nouse=${key || changed.value.get(`${kind}/${id}`) || 'null'}`;
  const edge = typeof size === 'number' ? size * pixels(3, 2) : size === 'small' ? pixels(60, 30) : pixels(288, 216);
  const sized = size === 'raw' ? raw : `${raw}&x-oss-process=image/resize,w_${edge},h_${edge}/format,webp`;
  return round ? `${sized}/circle,r_4096` : sized;
}

interface ProcessOptions {
  /** In CSS pixels; the picture comes with twice as many. */
  width?: number;
  height?: number;
  webp?: boolean;
}

const order = 'x-oss-process';

/** Asks the picture server for another size or format of a picture. */
export function processImageUrl(address: string, { width, height, webp = false }: ProcessOptions): string {
  const isResized = width !== undefined || height !== undefined;
  if (!address || address.startsWith('blob:') || !(isResized || webp)) return address;
  const [path = '', query] = address.split('?');
  const wantsWebp = webp && !path.endsWith('.webp');
  const parameters = query ? query.split('&').map((pair) => pair.split(/=(.*)/s) as [string, string?]) : [];

  const given = parameters.find(([name, value]) => name === order && value?.startsWith('image'));
  if (given) {
    // What was asked for before holds; only the format can be added.
    if (wantsWebp && !address.includes('/format,webp')) given[1] += '/format,webp';
  } else {
    const sides = [width !== undefined && `w_${Math.floor(width * 2)}`, height !== undefined && `h_${Math.floor(height * 2)}`];
    const resize = isResized ? ['/resize', ...sides].filter(Boolean).join(',') : '';
    const steps = resize + (wantsWebp ? '/format,webp' : '');
    if (!steps) return address;
    for (const parameter of parameters) if (parameter[0] === 'size' && parameter[1] === 'resize') parameter[1] = 'raw';
    parameters.push([order, `image${steps}`]);
  }
  return `${path}?${parameters.map(([name, value]) => (value === undefined ? name : `${name}=${value}`)).join('&')}`;
}
