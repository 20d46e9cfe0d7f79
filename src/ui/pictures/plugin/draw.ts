import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { dirname, join } from 'node:path';

const require = createRequire(import.meta.url);
const icons = join(dirname(require.resolve('@phosphor-icons/core')), '../assets');
const emoji: { icons: Record<string, { body: string }> } = require('@iconify-json/fluent-emoji-flat/icons.json');

const theme = readFileSync(new URL('../../theme.css', import.meta.url), 'utf8');
/** The theme's colours by role. */
const colours = Object.fromEntries([...theme.matchAll(/--color-([a-z-]+): (#[0-9a-f]{6})/g)].map(([, role, value]) => [role, value]));
const weights = ['thin', 'light', 'regular', 'bold', 'fill', 'duotone'];

/** A picture as the table's words describe it. Line drawings take the text's colour where the words name none. */
export interface Sketch {
  box: string;
  body: string;
  /** Drawn in the page, so that it can take the text's colour; everything else is an image of its own. */
  inline: boolean;
  mirrored: boolean;
}

const pointing = /^(arrow|caret|chat-|paper-plane|sign-(in|out)|share-fat|text-|list-(bullets|numbers)|rewind|fast-forward|skip|export)/;
const upright = /(up|down|clockwise|vertical|out-cardinal)$/;

function drawIcon(icon: string, words: string[]): Sketch {
  const weight = words.find((word) => weights.includes(word)) ?? 'regular';
  const colour = words.find((word) => word in colours);
  const file = join(icons, weight, weight === 'regular' ? `${icon}.svg` : `${icon}-${weight}.svg`);
  const path = readFileSync(file, 'utf8').replace(/^<svg[^>]*>|<\/svg>\s*$/g, '');
  return {
    box: '0 0 256 256',
    body: colour ? `<g fill="${colours[colour]}">${path}</g>` : path,
    inline: true,
    mirrored: pointing.test(icon) && !upright.test(icon),
  };
}

export function draw(description: string): Sketch {
  const [first = '', ...words] = description.split(' ');
  if (first === 'emoji') {
    const found = emoji.icons[words[0] ?? ''];
    if (!found) throw new Error(`no emoji "${words[0]}"`);
    return { box: '0 0 32 32', body: found.body, inline: false, mirrored: false };
  }
  return drawIcon(first, words);
}
