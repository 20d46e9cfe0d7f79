/*
 * Shows the web page on which a room plays, with the seats in a column beside it and a row of
 * small entrances above. The page address and the entrances both come from info.webGame, so both
 * follow when the service changes it. Before the page is loaded, addressIn adds the room, the
 * ownership and the source to its query. A retry goes through a counter in the key of the frame.
 */
import { useSignal } from '@preact/signals';
import { openPage, pushRouteLink } from '#core/pages';
import { currentUserId } from '#core/session';
import { PageFrame } from '#features/web/PageFrame';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/press/TapGuard';
import { RedDot } from '#ui/tell/badges';
import { sourceName } from './ground/sources';
import type { Room } from './room';
import { SeatColumn } from './seats/SeatColumn';

/** The address of the room's game, which is told where it is played and whether by the owner. */
function addressIn({ id, info, source }: Room, page: string): string {
  // A page without a question mark gets an empty query, and parameters it already has are kept.
  // For room 7 and a person who doesn't own it, "/g?a=1" becomes
  // "/g?a=1&web_game_channel_id=7&is_channel_owner=false" when there is no source.
  const [path, query = ''] = page.split('?', 2);
  const parameters = new URLSearchParams(query);
  parameters.set('web_game_channel_id', String(id));
  // Read with peek, so a change of the user alone doesn't draw the room anew and give the running
  // game another address.
  parameters.set('is_channel_owner', String(info.ownerUid === currentUserId.peek()));
  // Joins the source to what the page already says: from=home and a source named list give
  // from=home_list. Without a from of its own, filter drops the null and list stands alone.
  // Without a source, the parameter stays as the page has it.
  if (source) parameters.set('from', [parameters.get('from'), sourceName(source)].filter(Boolean).join('_'));
  return `${path}?${parameters}`;
}

/** A room around a web page on which all play: the seats make way for it. */
export default function WebGame({ room }: { room: Room }) {
  // Undefined until the room has a web game; then the frame is left out, while the seats stay.
  const page = room.info.webGame.value?.gameUrl;
  // Part of the key below: each retry raises it, so Preact throws the old frame away and mounts a
  // new one, even though the address is the same. A new game page changes the key in the same way.
  const tries = useSignal(0);
  return (
    <div class="flex min-h-0 flex-1">
      <div class="flex min-w-0 flex-1 flex-col">
        <Entrances room={room} />
        {page && (
          <PageFrame
            key={`${page} ${tries.value}`}
            address={addressIn(room, page)}
            onRetry={() => tries.value++}
            class="min-h-0 w-full flex-1"
          />
        )}
      </div>
      <SeatColumn room={room} />
    </div>
  );
}

const pill = 'flex h-6 items-center gap-1 rounded-full px-2 font-semibold text-xs';

/** How lucky the room has been today; and for its owner, the ground around the game and what playing brings. */
function Entrances({ room: { info } }: { room: Room }) {
  // Every step falls back to an empty object, so a room without a web game, labels, theme or task
  // simply has nothing to show. Somebody who doesn't own the room and has neither label gets no
  // row, and no empty padding stands above the game.
  const { gameLabels, gameTheme, gameTask } = info.webGame.value ?? {};
  const { roomWinRate: rate, roomWinAmount: amount } = gameLabels ?? {};
  const isOwner = info.ownerUid === currentUserId.value;
  if (!rate && !amount && !(isOwner && (gameTheme?.enable || gameTask?.redDot))) return null;
  // Draws nothing for a label that is missing. One without a link is still worth reading: it is
  // disabled, but keeps its full opacity so that it doesn't look switched off.
  const label = (told: typeof rate, name: PlainMessageKey, picture: PictureName, colour: string) =>
    told && (
      <TapGuard
        disabled={!told.link}
        label={`${lookupMessage(name)}: ${told.labelText}`}
        class={`${pill} bg-black/30 disabled:opacity-100 ${colour}`}
        onTap={() => void pushRouteLink(told.link)}
      >
        <Picture name={picture} class="size-5" />
        <bdi class="tabular-nums">{told.labelText}</bdi>
      </TapGuard>
    );
  // The entrances keep their width and the row scrolls sideways, so long translations aren't
  // squeezed on a narrow screen.
  return (
    <div class="scrollbar-none flex shrink-0 gap-1.5 overflow-x-auto px-2 py-2 *:shrink-0">
      {label(rate, 'game_card_win_rate', 'assets/channel/channel_web_rate_ic.png', 'text-gift')}
      {label(amount, 'web_game_won_today', 'assets/channel/channel_web_coin_ic.png', 'text-[#FFF3A0]')}
      {isOwner && gameTheme?.enable && (
        <TapGuard class={`touch-target ${pill} bg-black/30 text-[#FFB3D1]`} onTap={() => void openPage('mySettingBackground')}>
          <Picture name="assets/channel/channel_web_skin_ic.png" class="size-5" />
          {lookupMessage('web_gam_entrance_func_theme')}
        </TapGuard>
      )}
      {isOwner && gameTask?.enable && (
        <TapGuard
          class={`touch-target relative ${pill} border border-white/40 bg-link text-white`}
          onTap={() => void (gameTask.link && pushRouteLink(gameTask.link))}
        >
          <Picture name="assets/channel/channel_web_task_ic.png" class="size-5" />
          {lookupMessage('web_gam_entrance_func_benefit')}
          {gameTask.redDot && <RedDot class="absolute -inset-e-0.5 -top-0.5" />}
        </TapGuard>
      )}
    </div>
  );
}
