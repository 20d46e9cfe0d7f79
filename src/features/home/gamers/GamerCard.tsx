/*
 * Shows a player as a wide card or as a narrow one for a third of the width. Both take the same
 * Gamer and lead into the room through joinGamer. The wide one opens the profile on a tap and
 * joins by its button, and adds praise or, lacking that, reasons for the suggestion. The narrow
 * one joins on any tap and boils the game card down to a rank and one fact.
 */
import { openPage } from '#core/pages';
import { OnlineAvatar } from '#features/contacts/OnlineAvatar';
import { GenderSign } from '#features/people/GenderSign';
import { PersonName } from '#features/people/PersonName';
import type { Phrase } from '#features/people/phrases';
import { fieldsOfCard, positionsOfCard, rankOfCard, recordOfCard } from '#features/profile/gameCards/gameCard';
import { PlayerFacts } from '#features/profile/gameCards/PlayerFacts';
import { isIdentified } from '#features/profile/gameCards/tiles';
import { lookupMessage } from '#l10n';
import { type TagCollection, WellKnownType } from '#proto/core/tags/tags_pb';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { GameTagChip } from '#ui/press/chips';
import { TapGuard } from '#ui/press/TapGuard';
import { ModeChip } from '../rooms/ModeChip';
import { type Gamer, modeOf, uidOf } from './gamers';
import { joinGamer } from './joinGamer';

/**
 * Used by the wide card alone; SmallGamerCard gets its source from whoever draws it.
 */
const SOURCE = 60;
const MOST_PRAISES = 3;

/** Somebody who plays: who, how, what others say of them, and the way into their room. */
export function GamerCard({ gamer, phrases }: { gamer: Gamer; phrases: readonly Phrase[] }) {
  const { userInfo, channelInfo, tabInfo } = gamer;
  // Without a user there is neither a profile to open nor a name, so the card is left out. The
  // small card is drawn even then, with its name empty.
  if (!userInfo) return null;
  const { uid, nickname, gender } = userInfo;
  return (
    <article class="rounded-card bg-fill p-3">
      <TapGuard class="flex w-full items-center gap-3" onTap={() => void openPage('myHome', { uid, name: nickname, gender })}>
        <OnlineAvatar uid={uid} size={52} />
        <span class="flex min-w-0 flex-1 flex-col gap-1">
          <span class="flex items-center gap-1">
            <PersonName uid={uid} name={nickname} class="font-semibold text-sm" />
            <GenderSign gender={gender} class="size-3.5" />
          </span>
          <Praises gamer={gamer} phrases={phrases} />
        </span>
      </TapGuard>
      {gamer.tags && <PlayerFacts card={gamer.tags} class="mt-3" />}
      <div class="mt-3 flex items-center gap-1.5 text-xs">
        <ModeChip tag={modeOf(gamer)} />
        <span class="min-w-0 flex-1 truncate text-ink-quiet">
          <bdi>{tabInfo?.tabName}</bdi> · <bdi>{channelInfo?.name}</bdi>
        </span>
        <CapsuleButton size="small" class="touch-target shrink-0" onPress={() => joinGamer(gamer, SOURCE)}>
          {lookupMessage('in_room_gamers_join_button')}
        </CapsuleButton>
      </div>
    </article>
  );
}

/** What others have said after a game with them. */
function Praises({ gamer: { commentSummary, recommendReason }, phrases }: { gamer: Gamer; phrases: readonly Phrase[] }) {
  // The summary has only ids and counts; the words come from phrases. An id without a phrase is
  // dropped, so as long as phrases is empty nothing but the likes can be told.
  const told = (commentSummary?.summary ?? []).flatMap(({ commentId, counter }) => {
    const phrase = phrases.find(({ id }) => id === commentId);
    return phrase ? { ...phrase, counter } : [];
  });
  const likes = commentSummary?.commentCount ?? 0n;
  // Likes go last and count towards MOST_PRAISES: after two phrases they are the third chip, after
  // three they are cut off. 0n is falsy and adds nothing.
  if (likes) told.push({ id: 'likes', text: lookupMessage('on_mic_comment_like'), counter: likes });
  // Reasons are a substitute, never an addition: a single like is enough to hide them. With
  // neither, the line is left out.
  if (!told.length) {
    // A missing or empty reason becomes an empty array, which flatMap drops, so no stray dots
    // appear between the others.
    const reasons = recommendReason.flatMap(({ reason }) => reason?.value || []);
    if (!reasons.length) return null;
    return (
      <span class="truncate text-ink-quiet text-xs">
        {lookupMessage('in_room_gamers_recommend')} <bdi class="text-gold">{reasons.join(' · ')}</bdi>
      </span>
    );
  }
  return (
    <span class="flex flex-wrap items-center gap-1">
      <span class="text-2xs text-ink-quiet">{lookupMessage('in_room_gamers_evaluation')}</span>
      {told.slice(0, MOST_PRAISES).map(({ id, text, counter }) => (
        <span key={id} class="rounded-full bg-surface px-1.5 py-0.5 text-2xs text-ink-quiet">
          👍 {text} {String(counter)}
        </span>
      ))}
    </span>
  );
}

/**
 * The order is the preference: a lane is named before a role. The const assertion keeps each label
 * a literal message key instead of any string.
 */
const places = [
  [WellKnownType.LANE, 'mlbb_tag_lane'],
  [WellKnownType.ROLE, 'mlbb_tag_role'],
] as const;

/** What says most about somebody in one line: how strong they are, or else where they play. */
function shortFactOf(card: TagCollection): { label?: string; value: string } {
  // A power of 0 or none at all counts as unknown and passes on to the places.
  const power = recordOfCard(card)?.power;
  if (power) return { label: lookupMessage('mlbb_tag_power'), value: `${power}` };
  for (const [type, label] of places) {
    const [position] = positionsOfCard(card, { types: [type] });
    // Only the first position of a type is told. A card without power but with a lane and a role
    // shows the lane.
    if (position) return { label: lookupMessage(label), value: position.name };
  }
  // The last resort has no label, so the card draws it without the gold colour; a card without
  // fields gives an empty text.
  return { value: fieldsOfCard(card)[0]?.value ?? '' };
}

/** The same person in a third of the width: face, rank, and what matters most. A tap follows them into their room. */
export function SmallGamerCard({ gamer, source }: { gamer: Gamer; source: number }) {
  const { userInfo, tags } = gamer;
  // Without a game card, both rank and fact stay undefined and their lines are empty.
  const rank = tags && rankOfCard(tags);
  const fact = tags && shortFactOf(tags);
  // The lines for mode, rank and fact have a least height even when empty, so that faces and names
  // of cards side by side stay level.
  return (
    <TapGuard
      class="flex min-w-0 flex-col items-center gap-1 rounded-card-small bg-surface px-1.5 pt-1.5 pb-2"
      onTap={() => joinGamer(gamer, source)}
    >
      <span class="mb-1 min-h-4 self-start">
        <ModeChip tag={modeOf(gamer)} />
      </span>
      <OnlineAvatar uid={uidOf(gamer)} size={46} />
      <bdi class="max-w-full truncate font-semibold text-xs">{userInfo?.nickname}</bdi>
      <span class="flex min-h-4 max-w-full">
        {rank?.name && (
          <GameTagChip
            icon={<Picture name={rank.picture} class="size-3 shrink-0 max-[389px]:hidden" />}
            highlighted={isIdentified(recordOfCard(tags))}
          >
            {rank.name}
          </GameTagChip>
        )}
      </span>
      <span class="flex min-h-4 max-w-full gap-1 text-2xs text-ink-quiet">
        {fact?.label && <span class="shrink-0">{fact.label}</span>}
        <bdi class={`truncate ${fact?.label ? 'text-gold' : ''}`}>{fact?.value}</bdi>
      </span>
    </TapGuard>
  );
}
