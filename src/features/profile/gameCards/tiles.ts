import { lookupMessage, type PlainMessageKey } from '#l10n';
import { type MlbbRecordV2, MlbbRecordV2IdentifyStatus as Status } from '#proto/core/tags/mlbb_pb';
import type { Tag } from '#proto/core/tags/tag_pb';
import { type TagCollection, WellKnownType } from '#proto/core/tags/tags_pb';
import { PlaymateRecommendReasonType as Reason } from '#proto/friendship/recommendations_pb';
import type { PictureName } from '#ui/pictures/names';
import { positionsOfCard, rankOfCard, recordOfCard } from './gameCard';

/** Something worth knowing of a player, in a word or a number. */
export interface GameTile {
  /** Stands before a number; a word says it alone. */
  label?: string;
  value: string;
  picture?: PictureName | undefined;
  /** The service's own picture, where the app has none */
  icon?: string | undefined;
  /** Several pictures in place of one */
  pictures?: readonly PictureName[];
  /** It is why somebody is proposed. */
  isReason?: boolean;
}

interface Told {
  type: number;
  tag?: Tag | undefined;
}

const MOST = 3;
/** So many numbers are looked at, however many the record has. */
const MOST_NUMBERS = 4;

const numbers = {
  matches: 'game_orc_tile_matches',
  mvp: 'login_reg_recommend_user_tag_total_mvp',
  winRate: 'game_card_win_rate',
  savage: 'game_card_tile_savage',
  maniac: 'game_card_tile_maniac',
  legendary: 'game_card_tile_legendary',
  highestKill: 'game_card_tile_highest_kill',
  highestAssist: 'game_card_tile_highest_assist',
  longestWinStreak: 'game_card_tile_longest_win_register',
} as const satisfies Partial<Record<keyof MlbbRecordV2, PlainMessageKey>>;
type Counted = keyof typeof numbers;

/** The numbers that some reasons are about */
const behind: Readonly<Record<number, Counted>> = {
  [Reason.RECOMMEND_TOP_MATCHES]: 'matches',
  [Reason.RECOMMEND_TOP_LEGENDARY]: 'legendary',
  [Reason.RECOMMEND_TOP_SAVAGE]: 'savage',
  [Reason.RECOMMEND_TOP_MANIAC]: 'maniac',
  [Reason.RECOMMEND_TOP_HIGHEST_KILL]: 'highestKill',
  [Reason.RECOMMEND_TOP_HIGHEST_ASSIST]: 'highestAssist',
  [Reason.RECOMMEND_TOP_HIGHEST_LONGEST_WIN_STREAK]: 'longestWinStreak',
  [Reason.RECOMMEND_TOP_MVP]: 'mvp',
};

export const isIdentified = (record: MlbbRecordV2 | undefined): boolean => record?.identifyStatus === Status.OCR_IDENTIFIED;

/** What tells most of how well somebody plays: power, matches, win rate. Anybody can have their own power read, too. */
export function strengthOfCard(card: TagCollection): { label: string; value: string; isPower?: boolean }[] {
  const { power, matches = '', winRate = '' } = recordOfCard(card) ?? {};
  return [
    { label: lookupMessage('mlbb_tag_power'), value: power ? `${power}` : '', isPower: true },
    { label: lookupMessage('channel_user_dialog_matches'), value: matches },
    { label: lookupMessage('game_card_win_rate'), value: winRate },
  ].filter(({ value }) => value);
}

interface Wanted {
  most?: number;
  /** Whom they like to play, where they say it, instead of their role */
  withHeroes?: boolean;
}

/** Why one would like to team up with somebody, in a few tiles: rank, place in the team, and what they are best at. */
export function gameTilesOf(card: TagCollection, reasons: readonly Told[] = [], { most = MOST, withHeroes }: Wanted = {}): GameTile[] {
  const record = recordOfCard(card);
  const tiles: GameTile[] = [];
  const shown = new Set<Counted>();
  const number = (name: Counted): GameTile[] => {
    shown.add(name);
    return record?.[name] ? [{ label: lookupMessage(numbers[name]), value: record[name] }] : [];
  };

  const rank = rankOfCard(card);
  if (rank?.name) tiles.push({ value: rank.name, picture: rank.picture });

  const positions = new Map([
    [Reason.RECOMMEND_ROLE, WellKnownType.ROLE],
    [Reason.RECOMMEND_LANE, WellKnownType.LANE],
  ]);
  /** What the service names as the reason comes before what the card says first. */
  const position = (reason: Reason, own?: ReturnType<typeof positionsOfCard>[number]): GameTile[] => {
    positions.delete(reason);
    const told = reasons.find(({ type }) => type === reason)?.tag;
    if (!told) return own ? [{ value: own.name, picture: own.picture }] : [];
    return [{ value: told.localizedName, icon: told.icon, picture: told.localizedName === own?.name ? own.picture : undefined }];
  };
  const heroes = withHeroes ? positionsOfCard(card, { types: [WellKnownType.COMMONLY_USED_HERO], onDark: false }) : [];
  if (heroes.length) {
    tiles.push({ value: lookupMessage('game_card_tile_hero'), pictures: heroes.flatMap(({ picture }) => picture ?? []) });
    positions.delete(Reason.RECOMMEND_ROLE);
  }
  for (const [reason, type] of heroes.length ? [] : positions) {
    const [own] = positionsOfCard(card, { types: [type], onDark: false });
    if (!own) continue;
    tiles.push(...position(reason, own));
    break;
  }

  for (const { type } of reasons) {
    const name = behind[type];
    if (name && !shown.has(name)) tiles.push(...number(name).map((tile) => ({ ...tile, isReason: true })));
    if (positions.has(type)) tiles.push(...position(type));
  }
  if (tiles.length < most && isIdentified(record)) {
    const names = Object.keys(numbers) as Counted[];
    tiles.push(...names.flatMap((name) => (shown.has(name) ? [] : number(name))).slice(0, MOST_NUMBERS));
  }
  const best = tiles.slice(0, most);
  if (record?.power && isIdentified(record)) best.splice(1, 0, { label: lookupMessage('mlbb_tag_power'), value: `${record.power}` });
  return best.slice(0, most);
}
