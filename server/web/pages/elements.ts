type Elements = HTMLElementTagNameMap;

/** An element of the page, by its id */
export const find = <Kind extends HTMLElement = HTMLElement>(id: string): Kind => document.getElementById(id) as Kind;

/** An element with its properties and what stands in it */
export function make<Tag extends keyof Elements>(
  tag: Tag,
  values: Partial<Omit<Elements[Tag], 'style'>> = {},
  ...children: (Node | string)[]
): Elements[Tag] {
  const element = Object.assign(document.createElement(tag), values);
  element.append(...children);
  return element;
}

export const image = (src: string, size: number): HTMLImageElement => make('img', { src, alt: '', width: size, height: size });

// Numbers look the same here as in the app, in every language.
const numberAs = (options: Intl.NumberFormatOptions) => (value: number) =>
  new Intl.NumberFormat(document.documentElement.lang, { numberingSystem: 'latn', ...options }).format(value);
export const number = numberAs({});
export const days = numberAs({ style: 'unit', unit: 'day', unitDisplay: 'long' });
export const moment = (at: number): string =>
  new Intl.DateTimeFormat(document.documentElement.lang, { dateStyle: 'medium', timeStyle: 'short', numberingSystem: 'latn' }).format(at);

/** An amount of coins, or of what else this picture shows */
export const priced = (text: string, kind = 'coin'): HTMLElement =>
  make('span', { className: 'coin-price', dir: 'ltr' }, image(`/pictures/${kind}.svg`, 14), text);

/** A person's picture and name, which lead to their profile */
export const faceOf = ({ uid, name }: { uid: string; name?: string }): HTMLElement =>
  make(
    'a',
    { href: `ombrel://myHome?uid=${uid}` },
    make('img', { src: `/avatar/user/${uid}`, alt: '' }),
    make('bdi', { textContent: name }),
  );

export const medals = ['🥇', '🥈', '🥉'];

/** Somebody's line in a ranking, which leads to them; the first three have medals. */
export const placed = ({ picture, link }: { picture: string; link: string }, index: number, ...rest: Node[]): HTMLElement =>
  make(
    'li',
    {},
    make(
      'a',
      { href: link },
      make('span', { className: 'place', textContent: medals[index] ?? `${index + 1}` }),
      make('img', { className: 'face', src: picture, alt: '' }),
      ...rest,
    ),
  );
