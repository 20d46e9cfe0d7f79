/*
 * Floats an offer of a video call over the conversation, with both avatars, a call button and a
 * button to close it. It appears only when several things agree: it is due for this person, the
 * server's terms allow it without a price, and no call is going on. Closing it writes that down in
 * the store and hides it at once.
 */
import { useSignal } from '@preact/signals';
import { unaryCall } from '#core/rpc';
import { currentUserId } from '#core/session';
import { type HowOften, isDue, noteShown } from '#core/store/howOften';
import { startCall } from '#features/calls/calling';
import { currentCall } from '#features/calls/currentCall';
import { lookupMessage } from '#l10n';
import { OvoRecommend } from '#proto/messenger/ovorecommend/ovorecommend_pb';
import { useFetched } from '#ui/lists/useFetched';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { CompactIconButton } from '#ui/press/CompactIconButton';

/** Floats over a conversation while both are here, and offers to see each other. Closed, it stays away until tomorrow. */
export default function VideoBubble({ uid }: { uid: bigint }) {
  // The key holds the uid, as in video_bubble_7 for 7n, so each person has a count of their own.
  // VideoOffer uses the same key, and closing either one counts for both.
  const howOften: HowOften = { key: `video_bubble_${uid}`, nights: 1 };
  // isDue gives only the starting value; later renders keep what the signal holds.
  const isOpen = useSignal(isDue(howOften));
  const terms = useFetched(() => unaryCall(OvoRecommend.method.ovoChatImEnter, { targetUid: uid }, { silent: true }), [uid]);
  // What costs something is chosen where its price stands.
  if (!isOpen.value || !terms?.showEnter || terms.price || currentCall.value) return null;
  // Both steps are needed: noteShown keeps the bubble away on later visits, and the signal removes
  // it now.
  function close() {
    noteShown(howOften);
    isOpen.value = false;
  }
  return (
    <aside class="absolute inset-e-3 top-36 z-10 flex w-24 flex-col items-center gap-2 rounded-card bg-linear-to-b from-[#FFE3F1] to-[#E9DDFF] px-2 pt-3 pb-2 shadow-float">
      <CompactIconButton label={lookupMessage('close')} class="absolute! -inset-e-2 -top-2 size-7 bg-surface" onPress={close}>
        <Picture name="assets/common/ic_general_close.webp" class="size-3.5" />
      </CompactIconButton>
      <span class="flex items-center">
        <AvatarImage uid={currentUserId.value} size={34} class="rounded-full ring-1 ring-white" />
        <span class="-mx-1 z-10 text-xs">💗</span>
        <AvatarImage uid={uid} size={34} class="rounded-full ring-1 ring-white" />
      </span>
      <CapsuleButton size="small" class="px-2! text-2xs!" onPress={() => startCall(uid, 'video', 0)}>
        {lookupMessage('call_video')}
      </CapsuleButton>
    </aside>
  );
}
