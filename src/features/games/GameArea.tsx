/*
 * Shows the game of a room and the result of each match. GameArea turns the room's game info into
 * a page address, or into a notice when there is none to play, and hands it to Game. Game makes a
 * scope and a host, puts the page in an iframe and passes the frame to the host once it has
 * loaded. From then on the host's state and progress decide whether the frame, a waiting notice or
 * a failure with a retry button is seen.
 */
import { useComputed, useSignalEffect } from '@preact/signals';
import { useEffect, useMemo, useRef, useState } from 'preact/hooks';
import type { OpenPage } from '#core/pages';
import { serviceUrl } from '#core/rpc/serviceUrl';
import { createScope } from '#core/scope';
import { pageOf } from '#features/room/ground/gameProperties';
import type { Room } from '#features/room/room';
import { openWebPage } from '#features/web';
import { lookupMessage } from '#l10n';
import { isForeground } from '#platform/foreground';
import { frameRights } from '#platform/webFrame';
import { LoadingMark } from '#ui/lists/LoadingMark';
import { showInTurn } from '#ui/overlay/showInTurn';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { showGameResult } from './GameResult';
import { createGameHost } from './gameHost';
import { inviteFriends } from './invitations/inviteFriends';
import { TextFieldBar } from './TextFieldBar';

interface Props {
  room: Room;
  /** The page of the room; none while it is minimised and the match goes on. */
  page?: OpenPage;
}

/** The place of the game in the room's screen. */
export default function GameArea({ room, page }: Props) {
  const [attempt, setAttempt] = useState(0);
  const { set, result, properties } = room.game;
  useSignalEffect(() => {
    const ended = result.value;
    // Clearing the result below runs this effect once more, and that run ends here.
    if (!ended) return;
    queueMicrotask(() => {
      result.value = undefined; // the game is told of it as well, also one that was loaded anew and hears after this
    });
    // With the room on screen the result shows at once; while it is minimised the result goes
    // through showInTurn as news.
    if (page) void showGameResult(ended);
    else void showInTurn(() => showGameResult(ended), { kind: 'news' });
  });
  const info = set.value?.baseInfo;
  if (!info || properties.value.isOld) return null;
  const choice = pageOf(info);
  if ('failure' in choice) return <Notice>{lookupMessage(choice.failure)}</Notice>;
  const address = new URL(choice.page, serviceUrl('/')).href;
  // A new address or a retry changes the key, so Preact drops the old Game, whose scope ends, and
  // mounts one with a fresh scope, host and frame. Game relies on this: its host keeps the address
  // it was made with.
  return <Game key={`${address} ${attempt}`} room={room} page={page} address={address} onRetry={() => setAttempt(attempt + 1)} />;
}

const Notice = ({ children }: { children: preact.ComponentChildren }) => (
  <div class="absolute inset-0 grid place-content-center justify-items-center gap-4 px-10 text-center text-ink-quiet text-sm">
    {children}
  </div>
);

function Game({ room, page, address, onRetry }: Props & { address: string; onRetry: () => void }) {
  const scope = useMemo(() => createScope('game'), []);
  useEffect(() => () => scope.end(), [scope]);
  // A minimised room has no page, which counts as not visible even while the app is in the
  // foreground.
  const isVisible = useComputed(() => page?.isOnTop.value === true && isForeground.value);
  const host = useMemo(() => createGameHost(room, { address, isVisible, scope }), [scope]);
  const frame = useRef<HTMLIFrameElement>(null);
  const { isFullScreen, properties, set } = room.game;
  // Runs after the render that changed the layout, so the frame is measured at its new size.
  // Before there is a frame it does nothing; the host tells the first size itself when the page
  // has loaded.
  useEffect(() => {
    if (frame.current) host.tellSize(frame.current);
  }, [isFullScreen.value]);
  const state = host.state.value;
  const progress = host.progress.value;
  // A game that is already playing can still report progress: at 40 the notice lies over the
  // frame, at 0 or 100 it is gone. The frame stays mounted beneath it, as taking it out would load
  // the page anew.
  const isWaiting = state === 'asking' || state === 'loading' || (state === 'playing' && progress > 0 && progress < 100);
  return (
    <section class="relative flex min-h-[30cqh] flex-1 flex-col">
      {!isFullScreen.value && (
        <div class={`flex items-center justify-end gap-3 px-3 pt-1 sideways:hidden ${state === 'playing' ? '' : 'invisible'}`}>
          {properties.value.ranking && (
            <CompactIconButton
              label={lookupMessage('channel_ranking_list_title')}
              onPress={() => void openWebPage(properties.peek().ranking, { halfScreen: true })}
            >
              <Picture name="assets/channel/ic_minigame_ranking.webp" class="size-6" />
            </CompactIconButton>
          )}
          <CapsuleButton look="quiet" size="small" onPress={() => inviteFriends(room.id)}>
            {lookupMessage('channel_game_invite_button')}
          </CapsuleButton>
        </div>
      )}
      {(state === 'loading' || state === 'playing') && (
        <iframe
          ref={frame}
          src={address}
          title={set.value?.baseInfo?.localizedName}
          sandbox={frameRights(address)}
          class="min-h-0 w-full flex-1 border-0"
          onLoad={() => frame.current && host.loaded(frame.current)}
        />
      )}
      <TextFieldBar field={host.field} />
      {isWaiting && (
        <Notice>
          <LoadingMark size={32} />
          {progress > 0 && <p>{lookupMessage('game_loading', { progress })}</p>}
          {properties.value.rules && <p>{properties.value.rules}</p>}
        </Notice>
      )}
      {!isWaiting && state !== 'playing' && (
        <Notice>
          <p>{lookupMessage(state)}</p>
          <CapsuleButton size="medium" onPress={onRetry}>
            {lookupMessage('game_reload')}
          </CapsuleButton>
        </Notice>
      )}
    </section>
  );
}
