/*
 * One button with three states drawn from the seats: it takes a place through `sit`, is disabled
 * when the team is full, and opens the game through `launch` for those already seated.
 */
import { lookupMessage } from '#l10n';
import { showLocalizedToast, showRequestError } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/press/TapGuard';
import type { Room } from '../room';
import { holdMic } from '../seats/holdMic';
import { launchLabel, openGame } from './outsideGame';

async function sit(room: Room) {
  try {
    // Not getting a seat can show as a falsy result or as an error, and each has its own message.
    if (!(await holdMic(room))) showLocalizedToast('channel_up_mic_fail_toast');
  } catch (error) {
    showRequestError(error);
  }
}

function launch(room: Room) {
  openGame(room);
  showLocalizedToast('invite_info_opening_game');
}

/** Takes a place in the team; from there it leads to the game. */
export function JoinTeam({ room }: { room: Room }) {
  const { seats, info } = room;
  // An empty seat list also has no free seat and would read as a full team, so nothing is drawn
  // then.
  if (!info.shops.value.android || !seats.all.value.length) return null;
  const isSeated = seats.mine.value !== undefined;
  // With all 4 of 4 places taken, the four seated people can still launch; a fifth sees the
  // disabled button.
  const isFull = !isSeated && !seats.free.value.length;
  const label = isSeated ? launchLabel(info.game.value) : lookupMessage(isFull ? 'channel_game_invite_full' : 'channel_game_invite_play');
  return (
    <TapGuard
      label={label}
      disabled={isFull}
      class="touch-target flex min-h-7 shrink-0 items-center gap-1 whitespace-nowrap rounded-full bg-accent px-3 font-semibold text-on-accent text-xs disabled:bg-white/10 disabled:text-white/54"
      onTap={() => (isSeated ? launch(room) : sit(room))}
    >
      <Picture name="assets/channel/channel_bottom_icon_game.webp" class="size-4" />
      {label}
    </TapGuard>
  );
}
