const sparks = ['#ffc93c', '#ff4f9a', '#35d6f0'];

const ray = (index: number) => {
  const reach = index % 2 ? 14.5 : 10;
  const colour = sparks[index % 3];
  return `<g transform="rotate(${index * 20})" stroke="${colour}" fill="${colour}"><path d="M0-${reach * 0.4}V-${reach * 0.78}"/><circle cy="-${reach}" r=".7" stroke="none"/></g>`;
};

/** What Fluent Emoji don't have, drawn like them inside 32 by 32 units. */
export const ownDrawings: Readonly<Record<string, string>> = {
  firework: `<g transform="translate(16 16)" stroke-width=".9" stroke-linecap="round">${Array.from({ length: 18 }, (_, index) => ray(index)).join('')}<circle r="1.5" fill="#fff"/></g>`,
};
