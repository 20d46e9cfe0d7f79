import { fileURLToPath } from 'node:url';
import type { Plugin } from 'vite';
import { draw } from './draw.ts';
import { asData, withEmojiPictures } from './emojiPictures.ts';
import { drawSheet } from './sheet.ts';
import { readTable } from './table.ts';

const prefix = 'virtual:picture/';
const registry = fileURLToPath(new URL('../drawings.ts', import.meta.url));

/** Small files are in the code that shows them: asking for each takes longer. Pixels can't be compressed on their way. */
const LARGEST_INSIDE = 4096;
const MOST_PIXELS_INSIDE = 1500;

const escapeForPattern = (text: string) => text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&');

/** Names in a source text: 'assets/tab/home.png', and each name that a template like `assets/rank_${n}.png` can give. */
function namesIn(code: string, table: ReadonlyMap<string, string>): string[] {
  const found = new Set<string>();
  for (const [, text = ''] of code.matchAll(/["'`](assets\/[^"'`$\n]+)["'`]/g)) if (table.has(text)) found.add(text);
  for (const [, text = ''] of code.matchAll(/`(assets\/[^`\n]*\$\{[^`\n]*)`/g)) {
    const pattern = new RegExp(
      `^${text
        .split(/\$\{[^}]*\}/)
        .map(escapeForPattern)
        .join('[^/]+')}$`,
    );
    for (const name of table.keys()) if (pattern.test(name)) found.add(name);
  }
  return [...found];
}

/**
 * Draws the app's named pictures. A source file that mentions a picture's name gets the drawing as an import,
 * so each page brings its own pictures and no others reach the build.
 */
export function pictures(): Plugin {
  let table = readTable();
  let building = false;
  return {
    name: 'pictures',
    enforce: 'pre',
    configResolved(config) {
      building = config.command === 'build';
    },
    configureServer(server) {
      server.middlewares.use('/picture-table', async (request, response) => {
        response.setHeader('Content-Type', 'text/html').end(await drawSheet(table, request.url?.slice(1)));
      });
    },
    // The ending keeps the bundler from taking it for the picture or data file that its name speaks of.
    resolveId: (id) => (id.startsWith(prefix) ? `\0${id}.js` : undefined),
    async load(id) {
      if (!id.startsWith(`\0${prefix}`)) return;
      const name = id.slice(prefix.length + 1, -'.js'.length);
      const words = table.get(name);
      if (words === undefined) throw new Error(`no picture "${name}"`);
      const { box, body, inline, motion, ...sketch } = draw(words);
      // "ic_16_copy" says its own size.
      const told = sketch.width === sketch.height && Number(/^ic_(\d\d)_/.exec(name.split('/').at(-1) ?? '')?.[1]);
      const [width, height] = told ? [told, told] : [sketch.width, sketch.height];
      const mirrored = sketch.mirrored || undefined;
      const addressOf = (data: string, file: string, source: string | Buffer) =>
        building && data.length > (data.includes('image/webp') || data.includes('image%2Fwebp') ? MOST_PIXELS_INSIDE : LARGEST_INSIDE)
          ? `emitted:${this.emitFile({ type: 'asset', name: file, source })};`
          : data;
      const [, emoji] = (!inline && /^<image href="(emoji:[^"]+)" width="32" height="32"\/>$/.exec(body)) || [];
      let look: object = { box, body };
      if (emoji) look = { address: emoji };
      else if (!inline) {
        // Without a ratio of its own, so that `fit="fill"` can stretch a background; every other fit keeps its shape.
        const svg = await withEmojiPictures(
          `<svg xmlns="http://www.w3.org/2000/svg" viewBox="${box}" width="${width}" height="${height}" preserveAspectRatio="none">${body}</svg>`,
          asData,
        );
        look = { address: addressOf(`data:image/svg+xml,${encodeURIComponent(svg)}`, `${name.split('/').at(-1)?.split('.')[0]}.svg`, svg) };
      }
      const drawing = await withEmojiPictures(JSON.stringify({ width, height, ...look, mirrored, motion }), (picture, file) =>
        addressOf(asData(picture), `${file}.webp`, picture),
      );
      const code = drawing.replace(/emitted:([^;]+);/g, '"+import.meta.ROLLUP_FILE_URL_$1+"');
      return `import { addDrawing } from ${JSON.stringify(registry)};\naddDrawing(${JSON.stringify(name)}, ${code});`;
    },
    transform(code, id) {
      if (!code.includes('assets/') || !/\/(src|e2e)\/.*\.tsx?$/.test(id) || id.includes('/pictures/plugin/')) return;
      const names = namesIn(code, table);
      if (!names.length) return;
      // Behind the last line, so that no line of the source map moves.
      return { code: `${code}\n${names.map((name) => `import ${JSON.stringify(prefix + name)};`).join('')}`, map: null };
    },
    hotUpdate({ file, modules }) {
      if (!/\/ui\/pictures\/(table|own)\//.test(file)) return;
      table = readTable();
      const drawn = [...this.environment.moduleGraph.idToModuleMap.values()].filter((module) => module.id?.startsWith(`\0${prefix}`));
      return [...modules, ...drawn];
    },
  };
}
