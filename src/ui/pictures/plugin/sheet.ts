/*
 * Builds an HTML page from the picture table, with a section for each group and a captioned figure
 * for each name. Every row is drawn anew through `draw`, and the emoji references are resolved
 * once, over the finished page, which is why the result is a promise.
 */
import { draw, withOwnIds } from './draw.ts';
import { asData, withEmojiPictures } from './emojiPictures.ts';

const style = `body{margin:16px;font:11px system-ui;color:#1d2d46}h2{font-size:16px;margin:24px 0 8px}section{display:grid;grid-template-columns:repeat(auto-fill,120px);gap:12px}
figure{margin:0}figure>div{height:80px;display:grid;place-items:center;background:#eceff5;border-radius:8px}figure.dark>div{background:#241d3b;color:#fff}svg,img{max-width:104px;max-height:64px}figcaption{overflow-wrap:anywhere}`;

/** A page that shows the table, or one group of it, to look at while drawing. */
export function drawSheet(table: ReadonlyMap<string, string>, wanted = ''): Promise<string> {
  // The part after `assets/`: `assets/tab/home.png` belongs to `tab`. An unknown `wanted` gives a
  // page without sections.
  const groupOf = (name: string) => name.split('/')[1];
  const groups = new Set([...table.keys()].map(groupOf));
  const sections = [...groups]
    .filter((group) => !wanted || group === wanted)
    .map((group) => {
      const rows = [...table].filter(([name]) => groupOf(name) === group);
      const figures = rows.map(([name, words]) => {
        const { box, body, width, height, motion } = draw(words);
        // Drawn at three times its size, up to the limits in `style`. `currentColor` gives plain
        // figures the text colour, which is white on dark tiles.
        const svg = `<svg class="${motion ? `motion-${motion}` : ''}" viewBox="${box}" width="${width * 3}" height="${height * 3}" fill="currentColor">${withOwnIds(body)}</svg>`;
        // Pale drawings would vanish on the light tile.
        const dark = /glass|white/.test(`${words} ${name}`) ? 'dark' : '';
        return `<figure class="${dark}" title="${words.replaceAll('"', '&quot;')}"><div>${svg}</div><figcaption>${name.split('/').slice(2).join('/')}</figcaption></figure>`;
      });
      return `<h2>${group}</h2><section>${figures.join('')}</section>`;
    });
  return withEmojiPictures(
    `<!doctype html><meta charset="utf-8"><title>Pictures</title><link rel="stylesheet" href="/src/ui/pictures/motions.css?direct"><style>${style}</style>${sections.join('')}`,
    asData,
  );
}
