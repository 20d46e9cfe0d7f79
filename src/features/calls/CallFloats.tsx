import { clockText } from '#core/clock';
import { currentPageName } from '#core/pages';
import { isReading, toChatByUid, userPeer } from '#features/chat';
import { lookupMessage } from '#l10n';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { Picture } from '#ui/pictures/Picture';
import { CallPanel } from './CallPanel';
import type { Call } from './call';
import { openVideoCall } from './calling';
import { currentCall } from './currentCall';
import { IncomingCallCard } from './IncomingCallCard';
import { VideoView } from './VideoView';

/** What a call shows over every page: that it rings, or the way back to it. */
export function CallFloats() {
  const call = currentCall.value;
  if (!call) return null;
  if (call.state.value === 'isInvited') return call.kind === 'video' ? <IncomingCallCard call={call} /> : <IncomingVoice call={call} />;
  return isInSight(call) ? null : <CallPill call={call} />;
}

/** A call that rings lies over all else: it can't wait until some news has gone. */
const IncomingVoice = ({ call }: { call: Call }) => (
  <div role="alert" class="absolute inset-x-4 z-20 top-[calc(env(safe-area-inset-top)+12px)] animate-pop-in motion-reduce:animate-none">
    <CallPanel call={call} />
  </div>
);

/** The page that the person looks at shows the call. */
const isInSight = ({ kind, peer }: Call): boolean =>
  kind === 'video' ? currentPageName.value === 'channel_video_1v1' : isReading(userPeer(peer.uid));

/** The way back into a call that goes on. Whoever can be seen is. */
function CallPill({ call }: { call: Call }) {
  const { kind, peer } = call;
  const isTalking = call.state.value === 'calling';
  const picture = isTalking && call.media.picture.value;
  if (picture) {
    return (
      <button
        type="button"
        aria-label={lookupMessage('channel_1v1_system_title', { name: peer.name })}
        class="pressable absolute inset-e-3 top-28 h-40 w-28 overflow-hidden rounded-card border-2 border-surface bg-deep shadow-float"
        onClick={() => void openVideoCall(call.id, peer.uid)}
      >
        <VideoView track={picture} class="size-full" />
      </button>
    );
  }
  return (
    <button
      type="button"
      aria-label={lookupMessage('channel_1v1_system_title', { name: peer.name })}
      class="pressable absolute inset-e-2 bottom-28 flex min-h-11 items-center gap-1 rounded-full bg-linear-to-r from-[#B85FFF] to-[#FF619A] px-2 font-semibold text-white text-xs shadow-float"
      onClick={() => void (kind === 'video' ? openVideoCall(call.id, peer.uid) : toChatByUid(peer.uid, { name: peer.name }))}
    >
      <AvatarImage uid={peer.uid} size={24} class="rounded-full" />
      {kind === 'video' && <Picture name="assets/channel/channel_newer_item_video_call.webp" class="size-5" />}
      <span class="px-1 tabular-nums">{isTalking ? clockText(call.seconds.value) : lookupMessage('pay_call_calling')}</span>
    </button>
  );
}
