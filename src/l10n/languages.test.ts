/*
 * Checks the tables of texts against each other, against the places the app fills, and against the
 * source code that uses the keys. The tables are loaded once, both parsed and as raw lines. Small
 * helpers examine a single text, and the tests gather what they find in lists compared with an
 * empty one, so that one run names all the faulty keys. The later tests read folders relative to
 * the working directory, which must be the project's root.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { messageArgumentNames } from './argumentNames';
import { languages } from './languageNames';
import english from './languages/en.json';

const tables = import.meta.glob<Record<string, string>>('./languages/*.json', { import: 'default', eager: true });
const byName = import.meta.glob<Record<string, string>>('./byName/*.json', { import: 'default', eager: true });
/**
 * The raw lines have the same paths as keys as the parsed tables, so one file name finds both.
 */
const lines = import.meta.glob<string>('./{languages,byName}/*.json', { import: 'default', eager: true, query: '?raw' });
const argumentNames: Record<string, readonly string[]> = messageArgumentNames;
const keys = Object.keys(english);
const keysByName = Object.keys(byName['./byName/en.json']!);
const sorted = (names: Iterable<string>) => [...names].sort();

/** The names of the places in a text, and what is left of it without them. */
function takeApart(text: string) {
  const names = new Set<string>();
  // A choice must end with "other". One that doesn't isn't matched as a whole, so its braces stay
  // in the rest.
  const rest = text.replace(/\{(\w+)(, (select|plural),( \w+ \{[^{}]*\})*( other \{[^{}]*\}))?\}/g, (_, name: string) => {
    names.add(name);
    return '';
  });
  return { names, rest };
}

/** Forms for numbers that the language doesn't have, and that nobody would ever see. */
function strangeForms(text: string, language: string) {
  // Indonesian, for one, knows only "other", so a form "one" in its table is reported.
  const known = new Intl.PluralRules(language).resolvedOptions().pluralCategories as string[];
  const forms = Array.from(text.matchAll(/, plural,((?: \w+ \{[^{}]*\})+)/g), ([, choices]) => choices!.matchAll(/(\w+) \{/g));
  return forms.flatMap((choices) => Array.from(choices, ([, form]) => form!)).filter((form) => !known.includes(form));
}

/** Tags that are closed in another order than they were opened, or never. */
function brokenMarkup(text: string) {
  const open: string[] = [];
  for (const [tag, closing, name] of text.matchAll(/<(\/?)([a-z]\w*)\b[^<>]*>/gi)) {
    // These have no closing tag and would otherwise stay open to the end.
    if (/^(br|img|hr)$/i.test(name!)) continue;
    // A closing tag must fit the one opened last: "<b><i></b></i>" gives back "</b>", and "<b>won"
    // gives "b" at the end.
    if (!closing) open.push(name!);
    else if (open.pop() !== name) return tag;
  }
  return open.at(-1);
}

test.each(Object.entries({ ...tables, ...byName }))('%s has every text, with its values and sound markup', (file, table) => {
  const language = file.match(/(\w+)\.json$/)![1]!;
  const wantedKeys = file in tables ? keys : keysByName;
  expect(Object.keys(languages)).toContain(language);
  // The order counts here too, so each table lists its keys as the English one does.
  expect(Object.keys(table)).toEqual(wantedKeys);
  // One line for each key and two for the outer braces. A key written twice, which parsing would
  // silently merge, shows as a line too many.
  expect(lines[file]!.trimEnd().split('\n')).toHaveLength(wantedKeys.length + 2);
  const faults = Object.entries(table).flatMap(([key, text]) => {
    const wanted = argumentNames[key] ?? [];
    // Texts without values are shown as they stand, so braces in them are not looked at.
    const { names, rest } = wanted.length ? takeApart(text) : { names: [], rest: '' };
    if (!text.trim()) return `${key}: empty`;
    // Sorted, because a translation may put its places in another order.
    if (String(sorted(names)) !== String(sorted(wanted))) return `${key}: has ${sorted(names)}, needs ${wanted}`;
    if (/[{}]/.test(rest)) return `${key}: a brace too many`;
    const [form] = strangeForms(text, language);
    if (form) return `${key}: ${language} has no form "${form}"`;
    const tag = brokenMarkup(text);
    return tag ? `${key}: ${tag} is not closed in its turn` : [];
  });
  expect(faults).toEqual([]);
});

test('every language on offer has its texts', () => {
  expect(
    Object.keys(tables)
      .map((file) => file.match(/(\w+)\.json$/)![1])
      .sort(),
  ).toEqual(Object.keys(languages).sort());
});

test('keys stand in their order, so that two people add a text without a conflict', () => {
  expect(keys).toEqual(sorted(keys));
  expect(keysByName).toEqual(sorted(keysByName));
});

test('every text is said somewhere', () => {
  // Tests and the tables themselves are left out, or every key would count as said.
  const code = ['src', 'server'].flatMap((folder) =>
    readdirSync(folder, { recursive: true, encoding: 'utf8' })
      .filter((file) => /(?<!\.test)\.(tsx?|js|html|json)$/.test(file) && !/l10n.(languages|byName)/.test(file))
      .map((file) => readFileSync(`${folder}/${file}`, 'utf8')),
  );
  // A key counts wherever it stands as a whole word, even in a comment.
  const words = new Set(code.flatMap((text) => text.match(/\w+/g) ?? []));
  // `storage_${trouble}`: whatever begins like this may be meant.
  const beginnings = new Set(code.flatMap((text) => Array.from(text.matchAll(/`(\w{4,})\$\{/g), ([, beginning]) => beginning!)));
  const isSaid = (key: string) => words.has(key) || Array.from(beginnings).some((beginning) => key.startsWith(beginning));
  expect(keys.filter((key) => !isSaid(key))).toEqual([]);
});

/** They are the same wherever they stand: who corrects one corrects it everywhere. */
const common = [
  ...['ok', 'cancel', 'confirm', 'close', 'more', 'send', 'follow', 'join_group', 'my_save', 'my_edit', 'my_delete', 'page_retry'],
  'present_recharge',
];

test('a common word is taken where it stands, not written again under another key', () => {
  // Two keys are the same only if their texts agree in every language, not just in English.
  const wordsOf = (key: string) => JSON.stringify(Object.values(tables).map((table) => table[key]));
  const commonWords = new Map(common.map((key) => [wordsOf(key), key]));
  const instead = new Map(keys.filter((key) => !common.includes(key)).map((key) => [key, commonWords.get(wordsOf(key))]));
  const files = readdirSync('src', { recursive: true, encoding: 'utf8' }).filter((file) => /(?<!\.test)\.tsx?$/.test(file));
  const faults = files.flatMap((file) =>
    Array.from(readFileSync(`src/${file}`, 'utf8').matchAll(/'(\w+_\w+)'/g), ([, key]) => {
      const word = instead.get(key!);
      return word ? `${file}: ${key} says the same as ${word}` : [];
    }).flat(),
  );
  expect(faults).toEqual([]);
});
