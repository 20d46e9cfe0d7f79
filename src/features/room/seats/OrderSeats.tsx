/*
 * Splits the shown seats by their place in the list: the first two become large chairs, the others
 * a grid of four columns. Each is wrapped so that a sign to follow can lie beside the face, which
 * is left out for a free seat and for the person's own. That sign is keyed by the uid and starts
 * afresh when somebody else sits down. Chairs and companions share the avatar, the button and the
 * name line, and differ in what stands beneath the face.
 */
import type { ComponentChildren } from 'preact';
import { currentUserId } from '#core/session';
import { rankOfCard } from '#features/profile/gameCards/gameCard';
import { lookupMessage } from '#l10n';
import { Picture } from '#ui/pictures/Picture';
import { ColoredNameText } from '#ui/tell/ColoredNameText';
import type { Room } from '../room';
import { HostSign } from './marks/HostSign';
import { SeatFollowMark } from './marks/SeatFollowMark';
import { SeatAvatar } from './SeatAvatar';
import { SeatButton, type SeatProps } from './SeatButton';

/** Where companions are hired: the chairs of the host and of who pays, above those of the companions. */
export function OrderSeats({ room }: { room: Room }) {
  // The order of this list carries meaning: index 0 is the host, index 1 the one who pays, and the
  // rest are companions. The grid adds 2 to its own index, so its first seat has position 2 in the
  // whole list. With fewer than three seats the grid is simply empty.
  const seats = room.shownSeats.value;
  return (
    <section class="flex shrink-0 flex-col">
      <div class="flex justify-center gap-1.75">
        {seats.slice(0, 2).map((seat, position) => (
          <Followable key={seat.micId} uid={seat.micUid}>
            <Chair room={room} seat={seat} position={position} />
          </Followable>
        ))}
      </div>
      <div class="grid grid-cols-4">
        {seats.slice(2).map((seat, index) => (
          <Followable key={seat.micId} uid={seat.micUid}>
            <CompanionSeat room={room} seat={seat} position={index + 2} />
          </Followable>
        ))}
      </div>
    </section>
  );
}

/** A seat with the sign to follow who sits there, beside the face. */
const Followable = ({ uid, children }: { uid: bigint; children: ComponentChildren }) => (
  <div class="relative flex justify-center">
    {children}
    {uid > 0n && uid !== currentUserId.value && (
      <span class="absolute start-1/2 top-8 ms-5 size-6">
        <SeatFollowMark key={uid} uid={uid} top={0} />
      </span>
    )}
  </div>
);

function Chair({ room, seat, position }: SeatProps) {
  // Only the position tells the two chairs apart; neither the seat's type nor the person's role is
  // asked. It chooses the empty picture, the colours and the label, and keeps the invitation to
  // sit down for the other chair.
  const isHost = position === 0;
  // The invitation shows while micUid is 0n, so it goes as soon as somebody sits there. The name
  // line stays in place for a free chair, too, with an empty nickname.
  return (
    <SeatButton room={room} seat={seat} position={position} class="relative flex h-31 w-26 flex-col items-center gap-0.5 pt-1">
      <SeatAvatar
        room={room}
        seat={seat}
        size={64}
        kind="accompany"
        muteSign="top"
        empty={isHost ? 'assets/channel/ic_ladder_chair_empty.webp' : 'assets/channel/ic_ladder_chair_guest.webp'}
      />
      <span
        class={`flex h-4 items-center gap-0.5 rounded-full px-2 font-bold text-2xs ${isHost ? 'bg-gradient-warm deepened text-white' : 'bg-gradient-gold text-on-gold'}`}
      >
        {isHost && <Picture name="assets/channel/ic_ladder_chair_admin_sing.webp" class="size-2" />}
        {lookupMessage(isHost ? 'ladder_channel_admin' : 'ladder_channel_guest')}
      </span>
      <Name room={room} seat={seat} class="max-w-15 text-2xs" />
      {!isHost && !seat.micUid && (
        <span class="absolute -top-1 max-w-27 truncate rounded-chip bg-gift px-2 py-1 text-2xs text-on-gold">
          {lookupMessage('ladder_channel_boss_mic_up_chair')}
        </span>
      )}
    </SeatButton>
  );
}

function CompanionSeat({ room, seat, position }: SeatProps) {
  const { micUid, accompanyScoreDetail: rating, tagCollection } = seat;
  // Only the first tag counts. Without tags rankOfCard isn't called and the rank stays undefined;
  // a rank without a name isn't shown either.
  const rank = tagCollection[0] && rankOfCard(tagCollection[0]);
  // Everything below the avatar depends on a taken seat, so a free one shows the chair alone, and
  // the minimum height keeps its row from collapsing. The number in the label is the position in
  // the whole list, so the first companion is 2. The rating is left out where the service sent
  // none.
  return (
    <SeatButton room={room} seat={seat} position={position} class="relative flex min-h-25.25 flex-col items-center">
      <SeatAvatar room={room} seat={seat} size={64} kind="accompany" empty="assets/channel/ic_ladder_chair_empty.webp" />
      {micUid > 0n && (
        <>
          <span class="-mt-3.5 relative flex min-h-4 max-w-full items-center gap-1 rounded-full bg-black/60 px-1 text-2xs">
            <span class="grid size-3.5 shrink-0 place-items-center rounded-full bg-white/20 text-2xs text-white/80">{position}</span>
            <Name room={room} seat={seat} class="max-w-14" />
          </span>
          {rating && (
            <span class="flex items-center gap-0.5 pt-0.5 text-2xs text-gold">
              <Picture name="assets/ladder_players/im_sk_score_star_yellow.webp" class="size-2" />
              {rating.avgScoreComposite}
              <span class="text-white/80">({rating.evaluationCount})</span>
            </span>
          )}
          {rank?.name && (
            <span class="flex items-center gap-0.5 rounded-full bg-white/10 pe-0.75 font-semibold text-2xs text-white/80">
              <Picture name={rank.picture} class="size-3" />
              {rank.name}
            </span>
          )}
        </>
      )}
    </SeatButton>
  );
}

/**
 * Copes with a missing userInfo, as on a free chair. The dark set of nickname colours is used.
 */
const Name = ({ room, seat: { userInfo }, class: className }: Pick<SeatProps, 'room' | 'seat'> & { class: string }) => (
  <span class="flex min-w-0 items-center gap-0.5">
    <HostSign room={room} user={userInfo} />
    <ColoredNameText name={userInfo?.nickname ?? ''} colors={userInfo?.nicknameColorsSet?.darkNicknameColors} class={className} />
  </span>
);
