/*
 * Shows one line with the number of players who look for a team and a few of their faces, and
 * leads to the page where they are found. The effect asks at first and after each new `round`; the
 * answer goes through `showLastVisitFirst` into one signal, from which the line is drawn.
 */
import { useSignal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import { openPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { RANKED_GAME } from '#features/people/rankedGame';
import { lookupMessage } from '#l10n';
import { WantedType } from '#proto/core/enums_pb';
import { Friendship } from '#proto/friendship/friendship_pb';
import { GetMiniWantedListRespSchema } from '#proto/friendship/wanted_posts_pb';
import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/press/TapGuard';
import { showLastVisitFirst } from '../lastVisit';
import { CyclingFaces } from '../rooms/CyclingFaces';

/** Who looks for a team in the game that most people play, and the way to meet them. `round` counts how often home was refreshed. */
export function TeammateEntrance({ round }: { round: number }) {
  // Faces and number share one signal, so they change in the same redraw and don't contradict each
  // other in between. The count of 0 keeps the line away until something is known.
  const found = useSignal<{ uids: readonly bigint[]; count: number }>({ uids: [], count: 0 });
  useEffect(() => {
    const ask = () => unaryCall(Friendship.method.getMiniWantedList, { wantedType: WantedType.WANTED_TYPE_MLBB }, { silent: true });
    showLastVisitFirst('teammates', GetMiniWantedListRespSchema, ask, ({ wantedList, playerNum }) => {
      found.value = { uids: wantedList.map(({ uid }) => uid), count: playerNum };
    }).catch(() => {}); // what the last visit saw stays
  }, [round]);
  const { uids, count } = found.value;
  // The number decides, not the faces: with a count of 12 and an empty list the line still
  // appears, just without faces, while a count of 0 hides it even if ids came along.
  if (!count) return null;
  return (
    <div class="px-4 pb-3">
      <TapGuard
        class="flex min-h-16 w-full items-center gap-3 rounded-card bg-gradient-play deepened px-3 py-2"
        onTap={() => openPage('home/teammateV2', { collectionId: RANKED_GAME })}
      >
        <Picture name="assets/teammate/im_hi.webp" class="size-8 shrink-0" />
        <span class="flex min-w-0 flex-1 flex-col">
          <b class="line-clamp-2 text-sm">{lookupMessage('home_teammates_sub_title')}</b>
          <span class="text-2xs text-white/80">{lookupMessage('championship_player_counts', { count })}</span>
        </span>
        <CyclingFaces uids={uids} size={28} step={20} most={4} />
        <Picture name="assets/home/ic_arrow_right_small.webp" class="size-4 shrink-0" />
      </TapGuard>
    </div>
  );
}
