/*
 * Parses the sources below `src`, without the tests, and checks that code which runs without a tap
 * opens nothing over the page unless a gate decides about it. `read` gathers each file's functions
 * and imports and, as roots, the arguments of calls such as `effect`. From each root `wayToOpen`
 * follows names through `find`, across files, until one of them opens something. The ways found
 * and the list `asked` must cover each other. `files` has to be filled before the first search,
 * and all searches share the results in `ways`.
 */
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { parseSync } from 'vite';
import { expect, test } from 'vitest';

/** Where code runs that nobody has tapped for */
const unasked = /^(subscribePush|subscribeEvent|whenHeard|watch|effect|useSignalEffect|on|onEvent|set(Scoped)?(Timeout|Interval)|step)$/;
/** What lays something over the page, or another page over it */
const opens =
  /^(showAppDialog|showTwoButtonDialog|showSheet|showActionSheet|showBanner|showAnchoredPopup|openOverlay|openPage|openWebPage|pushRouteLink)$/;
/** What decides about it: whatever these are given may open something, and so may who asks `mayComeNow` first. */
const gates = /^(showNotice|tellSetback|\w+InTurn)$/;

/** What follows from something that the person has done or chosen themselves */
const asked = [
  ['app/start.ts', 'the first page'],
  ['app/startLater.ts: enterLastRoom', 'the room in which they were before the app was loaded anew'],
  ['app/reportError.ts', 'a tap that failed because there is a newer version'],
  ['features/account/session/', 'the welcome page, once the sign-in has ended'],
  ['features/account/signIn/signIn.ts', 'the next page of the way in'],
  ['features/calls/calling.ts', 'what their call has cost and brought'],
  ['features/championship/joining/signUp.tsx', 'the shop, for who wants to join and lacks coins'],
  ['features/chat/conversation/GettingCloser.tsx', 'a sticker, played in the conversation where it was said'],
  ['features/chat/conversation/PersonConversation.tsx', 'gifts, for who has come to give one'],
  ['features/chat/start.ts', 'where a notice of the device leads, once it is tapped'],
  ['features/games/GameArea.tsx', 'the result of a match, in its room'],
  ['features/games/invitations/answering.ts', 'the room of who has accepted their invitation'],
  ['features/gifts/panel/VipEntry.tsx', 'what is new in the panel that they have opened'],
  ['features/home/requests.ts', 'what a link or another page wants of home'],
  ['features/home/shownTabs.ts: openCheckIn', 'where a link leads'],
  ['features/profile/page/ProfilePage.tsx', 'where a link leads'],
  ['features/room/gameBar/GameBar.tsx: tell', 'the button of a hint that has passed the gate'],
  ['features/room/entry/joining.ts: joinChannel', 'the room in which they were'],
  ['features/room/messages/', 'menus for a long press, and pictures that they have chosen'],
  ['features/share/sharedIn.ts', 'what they have shared from another app'],
  ['features/wallet/topUpPrompt.ts', 'the shop, for who buys something and lacks coins'],
  ['features/web/WebPage.tsx', 'the shop, for who has tapped its link'],
] as const;

// biome-ignore lint/suspicious/noExplicitAny: the parser's types tell all kinds of nodes apart, of which this needs six
type Node = { type: string; start: number; end: number } & Record<string, any>;
interface Declared {
  node: Node;
  /** The function in which its name is known */
  within: Node;
}
interface File {
  path: string;
  /** Names that stand for a function of another file: its path and its name there */
  imported: Map<string, readonly [string, string]>;
  /**
   * A list for each name, since several functions of one file may each declare the same one;
   * `within` tells them apart.
   */
  declared: Map<string, Declared[]>;
  roots: Node[];
}

/**
 * Overloads and function types have "Function" in their type as well, but no body to look into.
 */
const isFunction = (node: Node | null | undefined) => /Function/.test(node?.type ?? '') && node!.body;
/**
 * A method counts by its last name: `a.b.c()` gives `c`. A callee without any name gives an empty
 * string, which none of the patterns match.
 */
const nameOf = (callee: Node): string => callee.name ?? callee.property?.name ?? '';

/** Calls back for each node and what stands in it, until that returns false. */
function visit(node: unknown, look: (node: Node, within: Node) => unknown, within?: Node): void {
  if (Array.isArray(node)) for (const one of node) visit(one, look, within);
  else if (node && typeof node === 'object') {
    const one = node as Node;
    // A node is looked at before its parts. False skips only what stands in this node; its
    // neighbours are still visited.
    if (one.type && look(one, within ?? one) === false) return;
    for (const [key, part] of Object.entries(one)) {
      // In `a.openPage` or `{ openPage: 1 }` the name stands for no variable, so it is passed
      // over. In `a[openPage]` it does, and a shorthand `{ openPage }` still counts through its
      // value.
      const isOnlyAName = !one.computed && (key === 'property' || key === 'key');
      if (!isOnlyAName) visit(part, look, isFunction(one) ? one : (within ?? one));
    }
  }
}

/**
 * From `#core/scope` comes `src/core/scope.ts`, if that exists. A package such as `vite` gives an
 * empty string, for which `files` has no entry, so a search ends there.
 */
function pathOf(from: string, specifier: string): string {
  const bare = specifier.startsWith('#') ? join('src', specifier.slice(1)) : join(dirname(from), specifier);
  return [`${bare}.ts`, `${bare}.tsx`, `${bare}/index.ts`].find(existsSync) ?? '';
}

function read(path: string): File {
  const file: File = { path, imported: new Map(), declared: new Map(), roots: [] };
  // Without nodes for parentheses, `(await import('./x')).y` has the `await` directly as its
  // object, which the case for member expressions below needs.
  const { program } = parseSync(path, readFileSync(path, 'utf8'), { preserveParens: false });
  // `{ openPage: open }` is kept as `open`, standing for `openPage` in the other file. Parts with
  // a default value or a rest have no plain name there and are left out.
  const nameParts = (pattern: Node | undefined, source: string) => {
    for (const { key, value } of pattern?.type === 'ObjectPattern' ? pattern.properties : [])
      if (value?.name) file.imported.set(value.name, [pathOf(path, source), key.name]);
  };
  const sourcesIn = (node: unknown) => {
    const found: string[] = [];
    visit(node, (one) => {
      if (one.type === 'ImportExpression' && one.source.value) found.push(one.source.value);
    });
    return found;
  };
  visit(program, (node, within) => {
    if (node.type === 'ImportDeclaration' || (node.type === 'ExportNamedDeclaration' && node.source)) {
      for (const { local, imported, exported } of node.specifiers)
        file.imported.set((exported ?? local).name, [pathOf(path, node.source.value), (imported ?? local).name]);
    }
    // Adds to the list instead of replacing it, so that an earlier function of the same name stays
    // known.
    const declare = (name: string, fn: Node) => file.declared.set(name, [...(file.declared.get(name) ?? []), { node: fn, within }]);
    if (node.type === 'FunctionDeclaration') declare(node.id.name, node);
    if (node.type === 'VariableDeclarator') {
      if (isFunction(node.init)) declare(node.id.name, node.init);
      else if (node.id.type === 'ObjectPattern') nameParts(node.id, sourcesIn(node.init)[0] ?? '');
      else if (node.id.type === 'ArrayPattern')
        node.id.elements.forEach((part: Node, place: number) => {
          // In `const [{ a }, { b }] = await Promise.all([import('./x'), import('./y')])` the
          // pattern at place 1 belongs to the import at place 1, so `b` is looked for in `./y`.
          nameParts(part, sourcesIn(node.init)[place] ?? '');
        });
    }
    // For `import('./x').then(({ a }) => a())`, where the names arrive as a parameter.
    if (node.type === 'CallExpression' && node.callee.property?.name === 'then')
      nameParts(node.arguments[0]?.params?.[0], sourcesIn(node.callee.object)[0] ?? '');
    // For `(await import('./x')).a()`: there is no variable, so the name of the property itself is
    // kept, and `wayToOpen` looks it up in the same form.
    if (node.type === 'MemberExpression' && node.object.type === 'AwaitExpression') {
      const [source] = sourcesIn(node.object);
      if (source) file.imported.set(node.property.name, [pathOf(path, source), node.property.name]);
    }
    if (node.type === 'CallExpression' && unasked.test(nameOf(node.callee))) file.roots.push(...node.arguments);
  });
  return file;
}

const paths = readdirSync('src', { recursive: true, encoding: 'utf8' }).map((path) => join('src', path));
const files = new Map(paths.filter((path) => /(?<!\.test)\.tsx?$/.test(path)).map((path) => [path, read(path)]));

/** The function that a name stands for, and its file */
function find(path: string, name: string, at: number, steps = 0): [File, Node] | undefined {
  const file = files.get(path);
  // The limit ends a search through files that export each other's names in a circle.
  if (!file || steps > 9) return undefined;
  // A position below zero means that the search came from another file; then the place of the
  // declaration doesn't matter. Otherwise the name must be used inside the function that knows it.
  const known = file.declared.get(name)?.filter(({ within }) => at < 0 || (within.start <= at && at <= within.end));
  // The smallest function around comes first, as an inner name hides an outer one.
  const nearest = known?.sort((one, other) => one.within.end - one.within.start - (other.within.end - other.within.start))[0];
  if (nearest) return [file, nearest.node];
  const source = file.imported.get(name);
  return source && find(...source, -1, steps + 1);
}

/**
 * Undefined stands for a function without a way, and also for one that is still being looked at.
 */
const ways = new Map<Node, readonly string[] | undefined>();

/** The way from a function to something that it opens without asking any gate */
function wayToOpen(file: File, start: Node): readonly string[] | undefined {
  // Asks with `has`, since undefined is an answer too.
  if (ways.has(start)) return ways.get(start);
  // Set before the walk, so that functions which call each other don't go round for ever.
  ways.set(start, undefined);
  let hasAsked = false;
  let way: readonly string[] | undefined;
  visit(start, (node) => {
    // Handlers inside JSX aren't followed, and types and patterns run nothing. Once a way is
    // found, the rest is skipped, so `mayComeNow` counts only if it stands earlier in the source
    // than what opens.
    if (way || /^JSX|^TS|Pattern$/.test(node.type)) return false;
    // What runs later for a reason of its own is looked at by itself.
    if (node.type === 'CallExpression' && (gates.test(nameOf(node.callee)) || unasked.test(nameOf(node.callee)))) return false;
    // What has a name counts where the name stands.
    if (node !== start && (node.type === 'FunctionDeclaration' || (node.type === 'VariableDeclarator' && isFunction(node.init))))
      return false;
    const name = node.type === 'Identifier' ? node.name : node.object?.type === 'AwaitExpression' ? node.property.name : '';
    hasAsked ||= name === 'mayComeNow';
    if (!name) return true;
    if (opens.test(name)) way = [name];
    const target = way ? undefined : find(file.path, name, node.start);
    // Files in `core`, `ui`, `l10n` and `platform` aren't entered; what opens something there
    // counts by its own name in `opens`.
    const further = target && target[1] !== start && !/^src\/(core|ui|l10n|platform)/.test(target[0].path) && wayToOpen(...target);
    // If a callback calls `a`, and `a` calls `showSheet`, the way is `a`, `showSheet`.
    if (further) way = [name, ...further];
    return !way;
  });
  if (hasAsked) way = undefined;
  ways.set(start, way);
  return way;
}

test('nothing lies over what a person does without a gate that has let it through', () => {
  const found = [...files.values()].flatMap((file) =>
    file.roots.flatMap((root) => {
      const way = wayToOpen(file, root);
      // Without the leading `src/`, as in `features/x.ts: a > showSheet`. The entries of `asked`
      // are compared with the start of this text, so one may cover a folder, a file or a single
      // first name.
      return way ? [`${file.path.slice(4)}: ${way.join(' > ')}`] : [];
    }),
  );
  expect(asked.filter(([known]) => !found.some((one) => one.startsWith(known)))).toEqual([]); // none is left behind
  expect(found.filter((one) => !asked.some(([known]) => one.startsWith(known)))).toEqual([]);
});
