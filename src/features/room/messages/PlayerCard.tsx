/*
 * Draws a listener's game profile as a chat card, with the room's logo faint behind it. The first
 * game card supplies everything below the person's name: an optional identity line, an optional
 * rank badge and the field values. The name row also holds the control that invites the person to
 * a seat.
 */
import { fieldsOfCard, identityOfCard, rankOfCard } from '#features/profile/gameCards/gameCard';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { InviteToSeat } from '../seats/managing/InviteToSeat';
import type { CardProps } from './MessageCard';
import { Face, PersonName } from './MessageRow';

/** How somebody who listens plays the room's game, once they have told it: perhaps they are whom the team looks for. */
export function PlayerCard({ room, value: { uid, nickname, gender, tagCollection } }: CardProps<'gameCard'>) {
  // Only the first entry counts, and further ones are ignored. An empty collection draws nothing,
  // not even the name and the invitation.
  const [card] = tagCollection;
  if (!card) return null;
  const rank = rankOfCard(card);
  // The values stand without their labels, joined by a bar: two values A and B read "A | B".
  const style = fieldsOfCard(card).map(({ value }) => value);
  // Its line appears only when a text has been filled in, so a missing or empty one leaves no bare
  // label behind.
  const identity = identityOfCard(card);
  return (
    <div class="relative flex w-64 max-w-[72%] flex-col gap-2 overflow-hidden rounded-chip bg-[#1E1E1E] p-3 text-white text-xs">
      <NetworkImageView address={room.info.tabLogo.value} class="absolute! -inset-e-3 -top-2 size-26 opacity-20" />
      <div class="relative flex items-center gap-2">
        <Face uid={uid} gender={gender} kind="user" class="shrink-0" />
        <span class="flex min-w-0 flex-1 text-sm">
          <PersonName uid={uid} name={nickname} />
        </span>
        <InviteToSeat room={room} uid={uid} nickname={nickname} />
      </div>
      {identity?.textInput?.value && (
        <p class="relative truncate text-white/80">
          {identity.localizedName}: <b class="font-semibold text-white">{identity.textInput.value}</b>
        </p>
      )}
      <p class="relative flex items-center gap-1.5">
        {rank?.name && (
          <span class="flex shrink-0 items-center gap-1 rounded-full bg-white/70 pe-2 font-semibold text-2xs text-deep">
            <Picture name={rank.picture} class="size-4" />
            {rank.name}
          </span>
        )}
        <span class="truncate text-white/70">{style.join(' | ')}</span>
      </p>
    </div>
  );
}
