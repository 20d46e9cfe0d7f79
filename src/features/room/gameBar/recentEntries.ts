import { signal } from '@preact/signals';
import { currentUserId } from '#core/session';
import { preferenceStore } from '#core/store/settings';
import { GameType } from '#proto/channel/joining_pb';

/** What players tell each other, where the device keeps it, and how much of it. */
const kept = {
  gameId: { key: 'game_id_v2', most: 5 },
  gameName: { key: 'game_name_v2', most: 5 },
  teamCode: { key: 'game_team_code', most: 1 },
  teamLink: { key: 'game_team_link', most: 1 },
  screenshot: { key: 'game_screenshot', most: 6 },
} as const;
type Kind = keyof typeof kept;
export type CodeKind = Exclude<Kind, 'screenshot'>;

/** What the person has told in rooms for this game, the newest first, so that a tap tells it again. */
export function recentEntries(kind: Kind, game: GameType) {
  const { key, most } = kept[kind];
  const place = `${key}_${currentUserId.peek()}_${GameType[game]}`;
  const all = signal(preferenceStore.get<readonly string[]>(place, []));
  function keep(entries: readonly string[]) {
    all.value = entries;
    preferenceStore.set(place, entries.length ? entries : undefined);
  }
  return {
    all,
    /** One that is known keeps its place, under the finger that is used to it. */
    add: (text: string) => void (all.peek().includes(text) || keep([text, ...all.peek()].slice(0, most))),
    remove: (text: string) => keep(all.peek().filter((entry) => entry !== text)),
  };
}

/** What led into a team that the person has played with elsewhere is of no use in another room. */
export function forgetTeams(): void {
  for (const game of [GameType.GAME_FREE_FIRE, GameType.GAME_PUBG]) {
    for (const kind of ['teamCode', 'teamLink'] as const) {
      const entries = recentEntries(kind, game);
      entries.all.peek().forEach(entries.remove);
    }
  }
}
