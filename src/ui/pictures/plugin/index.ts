import { fileURLToPath } from 'node:url';
import type { Plugin } from 'vite';
import { draw } from './draw.ts';
import { drawSheet } from './sheet.ts';
import { readTable } from './table.ts';

const prefix = 'virtual:picture/';
const registry = fileURLToPath(new URL('../drawings.ts', import.meta.url));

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
      server.middlewares.use('/picture-table', (request, response) => {
        response.setHeader('Content-Type', 'text/html').end(drawSheet(table, request.url?.slice(1)));
      });
    },
    // The ending keeps the bundler from taking it for the picture or data file that its name speaks of.
    resolveId: (id) => (id.startsWith(prefix) ? `\0${id}.js` : undefined),
    load(id) {
      if (!id.startsWith(`\0${prefix}`)) return;
      const name = id.slice(prefix.length + 1, -'.js'.length);
      const words = table.get(name);
      if (words === undefined) throw new Error(`no picture "${name}"`);
      const sketch = draw(words);
      // "ic_16_copy" says its own size.
      const told = sketch.width === sketch.height && Number(/^ic_(\d\d)_/.exec(name.split('/').at(-1) ?? '')?.[1]);
      const [width, height] = told ? [told, told] : [sketch.width, sketch.height];
      let drawing = JSON.stringify({
        width,
        height,
        box: sketch.box,
        body: sketch.body,
        mirrored: sketch.mirrored || undefined,
        motion: sketch.motion,
      });
      if (!sketch.inline) {
        // Without a ratio of its own, so that `fit="fill"` can stretch a background; every other fit keeps its shape.
        const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="${sketch.box}" width="${width}" height="${height}" preserveAspectRatio="none">${sketch.body}</svg>`;
        const address =
          building && svg.length > 4096
            ? `import.meta.ROLLUP_FILE_URL_${this.emitFile({ type: 'asset', name: `${name.split('/').at(-1)?.split('.')[0]}.svg`, source: svg })}`
            : JSON.stringify(`data:image/svg+xml,${encodeURIComponent(svg)}`);
        drawing = `{width:${width},height:${height},address:${address},mirrored:${sketch.mirrored || undefined}}`;
      }
      return `import { addDrawing } from ${JSON.stringify(registry)};\naddDrawing(${JSON.stringify(name)}, ${drawing});`;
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
