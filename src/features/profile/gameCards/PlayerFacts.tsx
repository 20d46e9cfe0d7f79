/*
 * Condenses a game card into a few labelled boxes. Facts are gathered in a fixed order of
 * priority, those without a value are dropped, and the card's general fields fill in when too
 * little is left. The component then cuts the list to its limit, so the order decides what
 * survives.
 */
import { comma, lookupMessage } from '#l10n';
import { type TagCollection, WellKnownType } from '#proto/core/tags/tags_pb';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { fieldsOfCard, positionsOfCard, rankOfCard, recordOfCard } from './gameCard';
import { isIdentified } from './tiles';

interface Fact {
  label: string;
  /**
   * Empty means that the card doesn't tell this fact. A single value shows its name; with several,
   * the pictures stand for them and the names are left to screen readers.
   */
  values: readonly { name: string; picture?: PictureName | undefined }[];
  golden?: boolean;
}

/** Rank, power, lane …: what a team asks first. Other games are told by whatever their players say. */
function factsOf(card: TagCollection): Fact[] {
  const rank = rankOfCard(card);
  // Power counts only when the record is identified, whereas the number of matches is shown from
  // any record that has it.
  const record = recordOfCard(card);
  const at = (type: WellKnownType) => positionsOfCard(card, { types: [type], onDark: false });
  const facts: Fact[] = [
    { label: lookupMessage('login_reg_recommend_user_tag_rank'), values: rank?.name ? [rank] : [] },
    {
      label: lookupMessage('mlbb_tag_power'),
      values: record?.power && isIdentified(record) ? [{ name: `${record.power}` }] : [],
      golden: true,
    },
    { label: lookupMessage('mlbb_tag_lane'), values: at(WellKnownType.LANE) },
    { label: lookupMessage('game_orc_tile_matches'), values: record?.matches ? [{ name: record.matches }] : [] },
    { label: lookupMessage('mlbb_tag_role'), values: at(WellKnownType.ROLE) },
    { label: lookupMessage('game_card_tile_hero'), values: at(WellKnownType.COMMONLY_USED_HERO) },
  ];
  const told = facts.filter(({ values }) => values.length);
  // Two facts are enough to stand alone. With one or none, the card's fields follow, each wrapped
  // as a single value: a card that tells only its rank shows that first and its fields after it.
  return told.length > 1 ? told : [...told, ...fieldsOfCard(card).map(({ label, value }) => ({ label, values: [{ name: value }] }))];
}

interface PlayerFactsProps {
  card: TagCollection;
  /**
   * Facts past this number are dropped from the end. At 3, a card with rank, power, lane and role
   * loses the role.
   */
  most?: number;
  /** The card lies on white itself. */
  onWhite?: boolean;
  class?: string;
}

/** How somebody plays, in a few boxes side by side */
export function PlayerFacts({ card, most = 3, onWhite, class: className = '' }: PlayerFactsProps) {
  const facts = factsOf(card).slice(0, most);
  if (!facts.length) return null;
  return (
    <dl class={`grid auto-cols-fr grid-flow-col gap-1.5 ${className}`}>
      {facts.map(({ label, values, golden }) => (
        <div
          key={label}
          class={`flex min-w-0 flex-col-reverse items-center justify-end rounded-chip px-0.5 py-1.5 text-center ${onWhite ? 'bg-fill' : 'bg-surface'}`}
        >
          <dt class="w-full truncate text-2xs text-ink-quiet">{label}</dt>
          <dd class={`flex w-full items-center justify-center gap-1 font-semibold text-xs ${golden ? 'text-gold' : ''}`}>
            {/* On a narrow phone the word is worth more than its picture. */}
            {values.map(
              ({ name, picture }) =>
                picture && (
                  <Picture key={name} name={picture} class={`size-4 shrink-0 ${values.length === 1 ? 'max-[359px]:hidden' : ''}`} />
                ),
            )}
            <bdi class={values.length > 1 ? 'sr-only' : 'truncate'}>{values.map(({ name }) => name).join(comma())}</bdi>
          </dd>
        </div>
      ))}
    </dl>
  );
}
