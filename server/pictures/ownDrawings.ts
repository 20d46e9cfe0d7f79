/**
 * Builds SVG fragments, keyed by icon name, once when the module loads. They have no outer
 * `<svg>`, so whoever uses one must supply a view of 32 by 32 units. The firework is put together
 * from eighteen calls of `ray`, while the bean is written out whole.
 */
const sparks = ['#ffc93c', '#ff4f9a', '#35d6f0'];

const ray = (index: number) => {
  // Long and short rays alternate. The longest ends at 14.5 plus the dot's radius of .7, within
  // the 16 units from centre to edge.
  const reach = index % 2 ? 14.5 : 10;
  const colour = sparks[index % 3];
  // Eighteen steps of 20 degrees close the circle. Negative y points up before turning: ray 1 runs
  // from about -5.8 to -11.31, with its dot at -14.5.
  return `<g transform="rotate(${index * 20})" stroke="${colour}" fill="${colour}"><path d="M0-${reach * 0.4}V-${reach * 0.78}"/><circle cy="-${reach}" r=".7" stroke="none"/></g>`;
};

/** What Fluent Emoji don't have, drawn like them inside 32 by 32 units. */
export const ownDrawings: Readonly<Record<string, string>> = {
  bean: '<g transform="scale(.5)"><linearGradient id="bean" x2="1" y2="1"><stop stop-color="#ffe27a"/><stop offset="1" stop-color="#ff9900"/></linearGradient><path d="M20 8c14-6 32 4 34 20 2 17-12 30-26 29-9-.7-15-8-12-16 2-5 6-7 5-12-1-4-8-5-9-11-.7-4 3-8 8-10z" fill="url(#bean)"/><path d="M26 14c10-3 20 3 22 13" fill="none" stroke="#fff" stroke-width="4" stroke-linecap="round" opacity=".7"/></g>',
  firework: `<g transform="translate(16 16)" stroke-width=".9" stroke-linecap="round">${Array.from({ length: 18 }, (_, index) => ray(index)).join('')}<circle r="1.5" fill="#fff"/></g>`,
};
