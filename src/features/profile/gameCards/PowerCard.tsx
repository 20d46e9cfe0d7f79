/*
 * Draws the detailed view of a ranked game in three columns, with a grid of best moments below.
 * PowerCard reads the record and the rank once, turns the chosen tags into signs for the outer
 * columns, and hands the record on to BestMoments. Labels travel as message keys and are looked up
 * where they are drawn. Values that are missing appear as a dash, so the layout keeps its shape
 * when a card tells little.
 */
import type { ComponentChildren } from 'preact';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { BattleType, MlbbSeason } from '#proto/core/tags/mlbb_pb';
import { Ability } from '#proto/core/tags/tag_pb';
import { type TagCollection, WellKnownType } from '#proto/core/tags/tags_pb';
import { Picture } from '#ui/pictures/Picture';
import { explainPower } from '../strength/explainPower';
import { positionsOfCard, rankOfCard, recordOfCard } from './gameCard';
import { isIdentified } from './tiles';

/** What it tells beside the rank */
export const onPowerCard = [WellKnownType.LANE, WellKnownType.ROLE, WellKnownType.COMMONLY_USED_HERO];

interface PowerCardProps {
  card: TagCollection;
  /** The card lies on a dark ground. */
  onDark?: boolean;
}

/** Who somebody is in the game that has ranks: rank and power in the middle, around them what they play and how often they win. */
export function PowerCard({ card, onDark = false }: PowerCardProps) {
  const record = recordOfCard(card);
  const rank = rankOfCard(card);
  // Both are required: the middle column is built around the rank's name, and the numbers come
  // from the record. The record need not be identified; that only turns the rank's label golden.
  if (!record || !rank?.name) return null;
  const at = (type: WellKnownType) => positionsOfCard(card, { types: [type], onDark });
  const [heroes, roles, lanes] = [at(WellKnownType.COMMONLY_USED_HERO), at(WellKnownType.ROLE), at(WellKnownType.LANE)];
  // Looks for a selected lane tag whose ability is all-round. This changes only the label under
  // the lanes; the signs above it still come from the chosen tags.
  const playsAll = card.sections.some(
    ({ wellKnownType, tagsSelectorInput }) =>
      wellKnownType === WellKnownType.LANE &&
      tagsSelectorInput?.tags.some(({ selected, config }) => selected && config?.ability === Ability.ALL_ROUND),
  );
  // Roles take the place of heroes only if no hero is chosen. With neither, the label stays that
  // of heroes and a dash stands above it.
  const playsRole = !heroes.length && roles.length > 0;
  return (
    <section class="flex flex-col gap-3">
      <div class="grid grid-cols-3 items-center gap-2 text-center">
        <div class="flex flex-col gap-5">
          <Fact label={playsRole ? 'game_card_tile_role' : 'game_card_tile_hero'}>
            <Signs signs={playsRole ? roles : heroes} />
          </Fact>
          <Fact label="game_orc_tile_matches">{record.matches || '-'}</Fact>
        </div>
        <div class="flex flex-col items-center gap-1">
          <Picture name={rank.picture} class="size-20" />
          <span
            class={`rounded-full px-2.5 py-0.5 font-semibold text-xs ${isIdentified(record) ? 'bg-golden text-deep' : 'bg-current/10'}`}
          >
            {rank.name}
          </span>
          <button
            type="button"
            class="pressable touch-target flex items-center gap-1 font-semibold text-sm"
            onClick={() => void explainPower()}
          >
            {lookupMessage('mlbb_tag_power')}: {record.power || '-'}
            <Picture name="assets/my/ic_question_light.webp" class="size-3" />
          </button>
        </div>
        <div class="flex flex-col gap-5">
          <Fact label={playsAll ? 'game_card_tile_all_lane' : 'login_reg_recommend_user_tag_well_lane'}>
            <Signs signs={lanes} />
          </Fact>
          <Fact label="game_card_win_rate">{record.winRate || '-'}</Fact>
        </div>
      </div>
      <BestMoments record={record} />
    </section>
  );
}

/**
 * The value's minimum height matches that of the signs, so a dash or a number takes as much room
 * as a row of pictures and the columns stay level.
 */
const Fact = ({ label, children }: { label: PlainMessageKey; children: ComponentChildren }) => (
  <span class="flex min-w-0 flex-col items-center gap-1">
    <b class="flex min-h-6 items-center font-semibold">{children}</b>
    <span class="line-clamp-2 text-2xs opacity-70">{lookupMessage(label)}</span>
  </span>
);

/** Signs side by side, with their names for who can't see them */
const Signs = ({ signs }: { signs: ReturnType<typeof positionsOfCard> }) =>
  signs.length ? (
    <span class="flex gap-0.5">
      {signs.map(({ name, picture }) => (picture ? <Picture key={name} name={picture} label={name} class="size-6 rounded-full" /> : name))}
    </span>
  ) : (
    '-'
  );

/**
 * A battle type without an entry yields undefined, which BestMoments leaves out. A new type
 * therefore needs a line here before its name can appear.
 */
const modes: Readonly<Partial<Record<BattleType, PlainMessageKey>>> = {
  [BattleType.BATTLE_TYPE_RANK]: 'game_card_rank_mode',
  [BattleType.BATTLE_TYPE_CLASSIC]: 'game_card_classic_mode',
  [BattleType.BATTLE_TYPE_CLASSIC_AND_RANK]: 'game_card_rank_and_classic_mode',
  [BattleType.BATTLE_TYPE_BRAWL]: 'game_card_brawl_mode',
  [BattleType.BATTLE_TYPE_ALL]: 'game_card_all_mode',
};
/**
 * Works like the modes: a season that isn't listed adds no text.
 */
const seasons: Readonly<Partial<Record<MlbbSeason, PlainMessageKey>>> = {
  [MlbbSeason.MLBB_SEASON_ALL]: 'game_card_season_all',
  [MlbbSeason.MLBB_SEASON_CURRENT]: 'game_card_season_current',
};

/**
 * Each key is both the field read from the record and the way to its label, so it must match the
 * record's field name. The order here is the order on screen: three columns make savage, maniac
 * and triple kill the first row, and the other three the second.
 */
const moments = {
  savage: 'game_card_tile_savage',
  maniac: 'game_card_tile_maniac',
  tripleKill: 'game_card_tile_triple_kill',
  mvp: 'game_card_tile_mvp',
  highestAssist: 'game_card_tile_highest_assist',
  highestKill: 'game_card_tile_highest_kill',
} as const;

/** What somebody is proud of, and from which games it was counted */
function BestMoments({ record }: { record: NonNullable<ReturnType<typeof recordOfCard>> }) {
  // Missing names are dropped before joining, so a known mode with an unlisted season stands alone
  // without a separator. If both are missing, the list is empty and the line disappears.
  const counted = [modes[record.battleType], seasons[record.season]].flatMap((key) => (key ? lookupMessage(key) : []));
  return (
    <div class="rounded-card-small bg-current/5 px-2 py-3">
      {counted.length > 0 && <p class="pb-2 text-center text-2xs opacity-60">{counted.join(' | ')}</p>}
      <dl class="grid grid-cols-3 gap-y-3 text-center">
        {(Object.keys(moments) as (keyof typeof moments)[]).map((name) => (
          <div key={name} class="flex min-w-0 flex-col-reverse">
            <dt class="truncate text-2xs opacity-70">{lookupMessage(moments[name])}</dt>
            <dd class="font-semibold text-sm">{record[name] || '-'}</dd>
          </div>
        ))}
      </dl>
    </div>
  );
}
