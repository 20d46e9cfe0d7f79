/*
 * Shows the running search for a room and closes the dialog with what came of it. A countdown and
 * a request race inside one scope, and whichever settles first writes `ending`. An effect then
 * hands that to `dialog.close`, but only while the dialog is on top, so an ending that comes under
 * another page is kept until then.
 */
import { useSignal } from '@preact/signals';
import { useEffect, useState } from 'preact/hooks';
import { clockText } from '#core/clock';
import type { OpenPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { setScopedInterval, setScopedTimeout } from '#core/scope';
import { currentUserId } from '#core/session';
import { currentRoomId } from '#features/room';
import { lookupMessage } from '#l10n';
import { QuickMatchV2RespResult as Result } from '#proto/topic_channel/quick_match_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { Animation } from '#ui/animation/Animation';
import { showRequestError } from '#ui/overlay';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { findRoom, type Match, type MatchWish } from './findRoom';

const LONGEST_SECONDS = 15;
const PAUSE_MS = 1000;

/** Turns around the person's face until a room is found, the time is up, or they have changed their mind. */
export function MatchDialog({ wish, dialog }: { wish: MatchWish; dialog: OpenPage<Match> }) {
  const left = useSignal(LONGEST_SECONDS);
  /** How the search has ended; without a match when it failed */
  const ending = useSignal<{ match?: Match } | undefined>(undefined);
  // Read once at the first render, so that a room entered during the search can be told from the
  // one the person was in already.
  const [roomBefore] = useState(() => currentRoomId.peek());
  // A match with id 0 differs from no match at all: `quickMatch` goes on to the person's own room
  // (or a toast for `HOST_ORDERS`) after the former and stops after the latter.
  const none = { channelId: 0n, result: Result.GUIDE_CREATE };

  useEffect(() => {
    const search = dialog.scope.child('search');
    setScopedInterval(
      search,
      () => {
        // Fifteen ticks bring 15 down to 0, and the sixteenth sets the ending, so 0 stays readable
        // for a second. `??=` keeps a match that came first.
        if (left.value > 0) left.value--;
        else ending.value ??= { match: none };
      },
      1000,
    );
    setScopedTimeout(
      search,
      () =>
        findRoom(wish, search).then(
          (match) => {
            ending.value ??= { match };
          },
          (error) => {
            // A request that fails after the dialog has gone or the time is up must neither show
            // an error nor replace the ending.
            if (search.ended || ending.value) return;
            ending.value = {};
            showRequestError(error);
          },
        ),
      PAUSE_MS,
    );
    return search.end;
  }, []);
  // Whoever reads a message that came meanwhile is led on when they are back.
  const isOnTop = dialog.isOnTop.value;
  useEffect(() => {
    if (!isOnTop) return;
    const room = currentRoomId.peek();
    // With 0n before and 5n now, the person got into a room on their own. Closing without a match
    // keeps `quickMatch` from leading them elsewhere.
    const hasFoundOne = room > 0n && room !== roomBefore; // by themselves
    if (hasFoundOne) dialog.close();
    else if (ending.value) dialog.close(ending.value.match);
  }, [ending.value, isOnTop]);

  async function cancel() {
    dialog.close();
    await unaryCall(TopicChannel.method.cancelQuickMatchV2, {}, { silent: true });
  }

  return (
    <div class="mx-8 flex flex-col items-center rounded-sheet bg-surface px-6 pb-6.5 text-center">
      <div class="relative grid size-72.5 max-w-full place-items-center">
        <Animation name="assets/lottie/home/mission_quickmatch/data.json" class="absolute inset-0 size-full" />
        <AvatarImage uid={currentUserId.value} size={120} />
      </div>
      {wish.title && <h2 class="mt-5 mb-1 font-bold text-lg">{wish.title}</h2>}
      <p class="text-sm">{lookupMessage('quick_match_random_rooms_tips')}</p>
      <p role="timer" class="mt-1 text-ink-quiet text-sm tabular-nums">
        {clockText(left.value)}
      </p>
      <CapsuleButton look="quiet" class="mt-8" onPress={cancel}>
        {lookupMessage('cancel')}
      </CapsuleButton>
    </div>
  );
}
