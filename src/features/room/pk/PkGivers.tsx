/*
 * Shows a sheet with everyone who gave to one side of a contest, ranked in the order the fetch
 * returns them. openPkContribution is the way in; PkGivers picks the colours, fetches the list
 * through the room's pk object and draws a Giver for each entry. A tap on an avatar leads to that
 * person, the button at the bottom to the presents.
 */
import { openPage } from '#core/pages';
import type { PkSide } from '#core/pkSides';
import { lookupMessage } from '#l10n';
import type { PkUserInfo } from '#proto/channel/pk_pb';
import { Fetched } from '#ui/lists/Fetched';
import { showSheet } from '#ui/overlay';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { Picture } from '#ui/pictures/Picture';
import { formatPkPoints } from '#ui/tell/compactNumber';
import { openUserCard } from '../card/openUserCard';
import type { Room } from '../room';

/** Shows who gave to a team, and leads to the gifts. */
export const openPkContribution = (room: Room, side: PkSide, pkId?: bigint): Promise<void> =>
  showSheet((sheet) => <PkGivers room={room} side={side} pkId={pkId} close={() => sheet.close()} />, {
    label: 'in_channel_pk_contribution_list_title',
    name: 'in_channel_pk_contribution',
    bare: true,
  });

/**
 * Whole class names, not pieces put together from the side: Tailwind finds classes by scanning the
 * source text and would miss assembled ones.
 */
const looks: Record<PkSide, { ground: string; button: string }> = {
  left: { ground: 'from-team-blue', button: 'bg-team-blue-deep' },
  right: { ground: 'from-team-red', button: 'bg-team-red-deep' },
};

/**
 * Without a pkId the side keeps its own colour. With one the colours are swapped, so 'left' is
 * drawn with the red look and 'right' with the blue one. Only the look is swapped: fetchGivers
 * still gets the side as it was passed in.
 */
function PkGivers({ room, side, pkId, close }: { room: Room; side: PkSide; pkId?: bigint; close: () => void }) {
  // Of two rooms, the first one is red.
  const { ground, button } = looks[pkId === undefined ? side : side === 'left' ? 'right' : 'left'];
  return (
    <div class={`relative flex h-110 flex-col rounded-t-sheet bg-linear-to-b bg-white to-60% to-white text-ink ${ground}`}>
      <Picture name="assets/channel/in_channel_contribution_bg.webp" class="absolute inset-e-2 top-2 size-20 opacity-30" />
      <h2 class="relative py-5 text-center font-semibold text-base text-white">{lookupMessage('in_channel_pk_contribution_list_title')}</h2>
      <Fetched fetch={() => room.pk.fetchGivers(side, pkId)} class="relative flex-1">
        {(givers) =>
          givers.length ? (
            <ol class="relative flex-1 overflow-y-auto">
              {givers.map((giver, index) => (
                <Giver key={giver.userInfo?.uid} room={room} giver={giver} index={index} />
              ))}
            </ol>
          ) : (
            <p class="grid flex-1 place-items-center text-ink-quiet text-sm">{lookupMessage('channel_video_youtube_load_error_tips')}</p>
          )
        }
      </Fetched>
      <button
        type="button"
        class={`pressable mx-4 my-4 h-12 shrink-0 rounded-full font-semibold text-white ${button}`}
        onClick={() => {
          // Closed first, so the sheet doesn't remain over the presents page.
          close();
          void openPage('channel/present');
        }}
      >
        {lookupMessage('in_channel_pk_contribution_list_bottom_btn')}
      </button>
    </div>
  );
}

/**
 * The first three ranks are pictures, the rest plain numbers: index 2 shows the picture for rank
 * 3, index 3 the number 4. Someone who is in the room gets the user card, which needs the room;
 * anyone else gets their home page.
 */
function Giver({ room, giver: { userInfo, pkNum, inRoom }, index }: { room: Room; giver: PkUserInfo; index: number }) {
  // An entry may come without user info. The defaults keep the row and its points in the list,
  // with an empty name, instead of failing.
  const { uid = 0n, nickname = '' } = userInfo ?? {};
  return (
    <li class="flex items-center gap-3 px-4 py-3">
      <span class="grid h-5.25 w-7.5 place-items-center font-bold">
        {index < 3 ? (
          <Picture name={`assets/channel/in_channel_pk_list_rank_${(index + 1) as 1 | 2 | 3}.webp`} class="h-5.25" />
        ) : (
          index + 1
        )}
      </span>
      <button
        type="button"
        aria-label={nickname}
        class="pressable flex"
        onClick={() => void (inRoom ? openUserCard(room, uid) : openPage('myHome', { uid }))}
      >
        <AvatarImage uid={uid} size={40} />
      </button>
      <span dir="auto" class="line-clamp-2 max-w-37.5 text-sm">
        {nickname}
      </span>
      <b class="ms-auto text-sm">{formatPkPoints(pkNum)}</b>
    </li>
  );
}
