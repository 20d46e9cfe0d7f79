/*
 * Measures how well `understand` sorts the sentences of a test file, for each language named on
 * the command line. A line holds the accepted kinds, a colon and the sentence: with "a/b: text"
 * either kind is right.
 */
import fs from 'node:fs';
import { understand } from '/work/people/server/world/understanding.ts';

let A = 0,
  B = 0,
  C = 0;
for (const lang of process.argv.slice(2)) {
  const f = `/tmp/people/test-${lang}.txt`;
  const t0 = performance.now();
  understand('xx', lang);
  const t1 = performance.now();
  let ok = 0,
    wrong = 0,
    n = 0;
  for (const l of fs.readFileSync(f, 'utf8').trim().split('\n').filter(Boolean)) {
    const i = l.indexOf(':');
    const ks = l.slice(0, i).split('/');
    const t = l.slice(i + 1).trim();
    n++;
    let g: string = understand(t, lang);
    const r = g;
    if (g === 'question' || g === 'other') g = 'none';
    if (ks.includes(g)) ok++;
    else {
      // An answer of "none" is a miss too, but only another kind counts as wrong.
      if (g !== 'none') wrong++;
      console.log(lang, ks.join('/'), '|', t, '|', r);
    }
  }
  console.log(lang, ok, '/', n, 'wrong', wrong, 'learn ms', (t1 - t0) | 0);
  A += ok;
  B += n;
  C += wrong;
}
console.log('ALL', A, B, 'wrong', C);
