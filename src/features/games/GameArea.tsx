import { useEffect, useMemo, useRef, useState } from 'preact/hooks';
import { serviceUrl } from '#core/rpc/endpoints';
import { createScope } from '#core/scope';
import type { Room } from '#features/room/room';
import { lookupMessage } from '#l10n';
import { frameRights } from '#platform/webFrame';
import { CapsuleButton } from '#ui/CapsuleButton';
import { LoadingMark } from '#ui/LoadingMark';
import { createGameHost } from './gameHost';
import { inviteFriends } from './invitations/inviteFriends';
import { showGameResult } from './showGameResult';

/** The place of the game in the room's screen. */
export default function GameArea({ room }: { room: Room }) {
  const [attempt, setAttempt] = useState(0);
  const { set, result } = room.game;
  const ended = result.value;
  useEffect(() => {
    if (!ended) return;
    result.value = undefined;
    void showGameResult(ended);
  }, [ended]);
  const url = set.value?.baseInfo?.gameMain?.url;
  if (!url) return null;
  const address = new URL(url, serviceUrl('/')).href;
  return <Game key={`${address} ${attempt}`} room={room} address={address} onRetry={() => setAttempt(attempt + 1)} />;
}

function Game({ room, address, onRetry }: { room: Room; address: string; onRetry: () => void }) {
  const scope = useMemo(() => createScope('game'), []);
  useEffect(() => () => scope.end(), [scope]);
  const host = useMemo(() => createGameHost(room, address, scope), [scope]);
  const frame = useRef<HTMLIFrameElement>(null);
  const state = host.state.value;
  const isWaiting = state === 'asking' || state === 'loading';
  return (
    <section class="relative min-h-0 flex-1">
      {(state === 'loading' || state === 'playing') && (
        <iframe
          ref={frame}
          src={address}
          title={room.game.set.value?.baseInfo?.localizedName}
          sandbox={frameRights(address)}
          class="size-full border-0"
          onLoad={() => frame.current && host.loaded(frame.current)}
        />
      )}
      {state === 'playing' && (
        <div class="absolute end-3 top-2">
          <CapsuleButton look="quiet" size="medium" onPress={() => inviteFriends(room.id)}>
            <span class="text-sm">{lookupMessage('channel_game_invite_button')}</span>
          </CapsuleButton>
        </div>
      )}
      {state !== 'playing' && (
        <div class="absolute inset-0 grid place-content-center justify-items-center gap-4 px-10 text-center text-ink-quiet text-sm">
          {isWaiting ? (
            <LoadingMark size={32} />
          ) : (
            <>
              <p>{lookupMessage(state)}</p>
              <CapsuleButton size="medium" onPress={onRetry}>
                {lookupMessage('game_reload')}
              </CapsuleButton>
            </>
          )}
        </div>
      )}
    </section>
  );
}
