import { readdirSync, readFileSync } from 'node:fs';
import { dirname, join, posix } from 'node:path';
import { fileURLToPath } from 'node:url';
import { build } from 'esbuild';

const folder = join(import.meta.dirname, 'pages');
/** The app's letters: "poppins/400.css" and its files. */
export const lettersFolder = dirname(fileURLToPath(import.meta.resolve('@fontsource/poppins/400.css')));

const pages = new Set(readdirSync(folder, { recursive: true, encoding: 'utf8' }).filter((path) => path.endsWith('.html')));

/** A file of a page, by its path below the address of all pages */
const read = (path: string): string => {
  const [, letters] = /^poppins\/(.*)$/.exec(path) ?? [];
  return readFileSync(letters ? join(lettersFolder, letters) : join(folder, path), 'utf8');
};

/** Letters that nearly every page needs: it isn't drawn with others first. */
const usualLetters = /poppins-latin-\d+-normal\.woff2$/;

/** A style sheet with all that it brings along; what it shows is found from any page. */
function styles(path: string, start: string): string {
  const place = posix.dirname(path);
  return read(path)
    .replace(/@import "(.*?)";/g, (_, other: string) => styles(posix.join(place, other), start))
    .replace(/url\((?!["']?(?:\/|data:))(.*?)\)/g, (_, file: string) => {
      const at = posix.join(place, file);
      if (!usualLetters.test(at)) return `url(${start}${at})`;
      return `url(data:font/woff2;base64,${readFileSync(join(lettersFolder, posix.relative('poppins', at)), 'base64')})`;
    });
}

/** A page's script with all that it imports, as browsers understand it. */
async function script(path: string): Promise<string> {
  const wanted = { bundle: true, minify: true, target: 'es2022', charset: 'utf8' } as const;
  const { outputFiles } = await build({ ...wanted, entryPoints: [join(folder, path)], write: false });
  return outputFiles[0]!.text;
}

/**
 * A page with its styles and its script in it, nothing if there is none at this path. In the frames of the app browsers keep
 * no files, and each would cost the way to the service and back every time, one after the other.
 */
export async function wholePage(path: string, start: string): Promise<string | undefined> {
  const file = path.endsWith('/') ? `${path}index.html` : path;
  if (!pages.has(file)) return undefined;
  const at = (other: string) => posix.join(posix.dirname(file), other);
  const page = read(file);
  const [tag = '', src = ''] = /<script src="(.*?)"><\/script>/.exec(page) ?? [];
  const code = await script(at(src));
  return page
    .replace(/<link rel="stylesheet" href="(.*?)" \/>/g, (_, href: string) => `<style>${styles(at(href), start)}</style>`)
    .replace(tag, () => `<script>${code}</script>`);
}
