import type { MessageInitShape } from '@bufbuild/protobuf';
import type { TagCollectionSchema } from '#proto/core/tags/tags_pb';

/** A hero of the game that has ranks. The emoji stands for them: pictures of the game itself aren't ours. */
export interface Hero {
  readonly id: number;
  readonly name: string;
  readonly role: string;
  readonly icon: string;
}

// biome-ignore format: one line for each role
const byRole = {
  Tank: { Tigreal: 'shield', Franco: 'anchor', Akai: 'panda', Khufra: 'desert', Atlas: 'octopus', Belerick: 'deciduous-tree' },
  Fighter: { Alucard: 'crossed-swords', Zilong: 'dragon', Chou: 'martial-arts-uniform', Ruby: 'rose', Esmeralda: 'crystal-ball', 'Yu Zhong': 'dragon-face' },
  Assassin: { Saber: 'robot', Karina: 'dagger', Fanny: 'eagle', Gusion: 'kitchen-knife', Lancelot: 'person-fencing', Ling: 'leaf-fluttering-in-wind' },
  Mage: { Eudora: 'high-voltage', Kagura: 'closed-umbrella', Lunox: 'last-quarter-moon-face', Pharsa: 'feather', Valir: 'fire', Cecilion: 'bat' },
  Marksman: { Layla: 'gear', Miya: 'bow-and-arrow', Bruno: 'soccer-ball', Claude: 'monkey', Granger: 'violin', Wanwan: 'tiger' },
  Support: { Rafaela: 'dove', Estes: 'crescent-moon', Angela: 'nesting-dolls', Diggie: 'owl', Mathilda: 'butterfly', Floryn: 'blossom' },
} as const;

/** All of them. Whoever is added at the end of a role leaves the numbers of the others as they are. */
export const heroes: readonly Hero[] = Object.entries(byRole).flatMap(([role, icons], place) =>
  Object.entries(icons).map(([name, icon], index) => ({ id: (place + 1) * 100 + index + 1, name, role, icon })),
);

/** Whom somebody likes to play, as their card for the game says. */
export function favouritesOn(card: MessageInitShape<typeof TagCollectionSchema> | undefined): Hero[] {
  const tags = card?.sections?.find(({ id }) => id === 'hero')?.tagsSelectorInput?.tags ?? [];
  return tags.flatMap(({ selected, localizedName }) => heroes.find(({ name }) => selected && name === localizedName) ?? []);
}

const protects = ({ role }: Hero): boolean => role === 'Tank' || role === 'Support';

/** The first two of both lists who complete each other: one protects, the other strikes. */
export function pairAmong(ours: readonly Hero[], theirs: readonly Hero[]): { mine: Hero; other: Hero } | undefined {
  for (const mine of ours) {
    const other = theirs.find((hero) => protects(hero) !== protects(mine));
    if (other) return { mine, other };
  }
  return undefined;
}
