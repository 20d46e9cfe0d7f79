/*
 * Holds a proposed match back until the person is free, then shows it as a banner with a
 * countdown. Two scopes follow each other: the first waits for a free moment and gives up when too
 * little time is left, the second lives as long as the banner. Everything the banner needs, such
 * as its sound, timer and watch, hangs on that second scope, so ending it by any way clears them
 * together. Ending it also completes the promise given to showInTurn.
 */
import { logWarn } from '#core/log';
import { currentPageName } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { setScopedTimeout, watch } from '#core/scope';
import { onThisClock } from '#core/serverClock';
import { sessionScope } from '#core/session';
import { FollowButton } from '#features/contacts/FollowButton';
import { UserAvatar } from '#features/people/UserAvatar';
import { currentRoomId } from '#features/room';
import { lookupMessage } from '#l10n';
import { OvoRecommend, type OvoRecommendMatch } from '#proto/messenger/ovorecommend/ovorecommend_pb';
import { showInTurn, showLocalizedToast } from '#ui/overlay';
import { showBanner } from '#ui/overlay/banner';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { useSecondsLeft } from '#ui/tell/secondsLeft';
import { startCall } from './calling';
import { currentCall } from './currentCall';
import { PersonFacts } from './PersonFacts';
import { chime } from './ringing';

/** For so long the proposal stays. */
const PATIENCE_MS = 15_000;

/** Who talks with somebody, pays for something or is in a room wants nobody else proposed: only who looks about at home does. */
const isFree = () => currentPageName.value === 'main' && !currentCall.value && !currentRoomId.value;

/** Proposes somebody for a video call, as soon as the person has their hands free. */
export function showRecommendedUser(match: OvoRecommendMatch): void {
  const waiting = sessionScope().child('recommended user waits');
  // The last moment at which the card can still have its full patience before the match ends. The
  // end time comes in seconds and is turned to this device's clock: a match that ends at 12:00:40
  // must be shown before 12:00:25.
  const latest = onThisClock(Number(match.endTime) * 1000) - PATIENCE_MS;
  // With less than 15 seconds left the difference is negative. It is raised to 0, so the waiting
  // ends almost at once.
  setScopedTimeout(waiting, waiting.end, Math.max(0, latest - Date.now()));
  const show = () => {
    // Ends the waiting before the banner appears. Otherwise the watch would run again when the
    // person becomes free after a call, and queue the same match a second time.
    waiting.end();
    return propose(match);
  };
  // Whose turn comes while they talk with somebody is asked when they are back.
  watch(waiting, () => {
    // A phone that sleeps stops the timer above.
    const when = () => !waiting.ended && Date.now() < latest && isFree();
    // Reading isFree here subscribes the watch to page, call and room, so each return to a free
    // state queues the match anew. The condition is passed along too, because things may have
    // changed by the time its turn comes.
    if (isFree()) void showInTurn(show, { as: 'call', when });
  });
}

/** Completes when the proposal has gone: answered, too late, or left behind for a room or another call. */
function propose(match: OvoRecommendMatch): Promise<void> {
  const scope = sessionScope().child('recommended user');
  const until = Date.now() + PATIENCE_MS;
  return new Promise((done) => {
    // Completion is tied to the end of the scope and not to one button, so an answer, the timeout
    // and leaving for a room all complete the promise.
    scope.own(done);
    chime(scope);
    scope.own(showBanner(() => <RecommendedUserCard key="call" match={match} until={until} close={scope.end} />));
    // Just the timeout says something. When the person goes elsewhere, the watch below ends the
    // scope without a toast.
    const giveUp = () => {
      showLocalizedToast('am_fix_translation_276');
      scope.end();
    };
    setScopedTimeout(scope, giveUp, PATIENCE_MS);
    watch(scope, () => {
      if (!isFree()) scope.end();
    });
  });
}

interface RecommendedUserCardProps {
  match: OvoRecommendMatch;
  /** When it goes by itself */
  until: number;
  close: () => void;
}

function RecommendedUserCard({ match: { user, recordId, reward }, until, close }: RecommendedUserCardProps) {
  const seconds = useSecondsLeft(until);
  if (!user) return null;
  const { uid, nickname } = user;
  function ignore() {
    // The card goes first and the service is told afterwards. A refusal that fails to arrive is
    // logged, and the person is not bothered with it.
    close();
    unaryCall(OvoRecommend.method.rejectOvoChatRecommend, { recordId, targetUid: uid }, { silent: true }).catch((error) =>
      logWarn('call', 'the service could not be told', error),
    );
  }
  return (
    <section
      aria-label={lookupMessage('call_video')}
      class="relative flex animate-pop-in flex-wrap items-center gap-3 rounded-sheet bg-gradient-play deepened p-4 text-white shadow-float motion-reduce:animate-none"
    >
      <UserAvatar uid={uid} size={64} class="rounded-full border-2 border-white" />
      <div class="flex min-w-0 flex-1 flex-col gap-1">
        <bdi class="truncate font-bold text-base">{nickname}</bdi>
        <PersonFacts person={user} />
      </div>
      <button
        type="button"
        class="pressable relative flex min-h-11 items-center gap-2 rounded-full bg-white px-4 font-semibold text-deep text-sm"
        onClick={() => {
          // Closing ends the scope and with it the timer, so the toast for a missed proposal
          // cannot appear after the person has accepted. The recordId goes along to tie the call
          // to this proposal.
          close();
          void startCall(uid, 'video', 0, recordId);
        }}
      >
        <Picture name="assets/play_wall/ic_12_video.png" class="size-5" />
        {lookupMessage('call_video')}
        <span class="absolute -inset-e-1 -top-2 flex items-center gap-0.5 rounded-full bg-linear-to-r from-[#FFAB73] to-[#FF3774] px-1.5 text-2xs text-white">
          {reward ? (
            <>
              <NetworkImageView address={reward.img} class="size-3" />x{String(reward.amount)}
            </>
          ) : (
            lookupMessage('am_fix_translation_307')
          )}
        </span>
      </button>
      <div class="flex w-full items-center gap-3 text-white/80 text-xs">
        <p class="min-w-0 flex-1">{reward && lookupMessage('call_promised_gift')}</p>
        <FollowButton uid={uid} source="video_1v1" onlyToFollow />
        <button type="button" class="pressable touch-target whitespace-nowrap tabular-nums" onClick={ignore}>
          {lookupMessage('am_fix_translation_119')} ({lookupMessage('share_dialog_button_cd', { cd: seconds })})
        </button>
      </div>
    </section>
  );
}
