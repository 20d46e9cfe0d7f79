/*
 * Offers a video call as a row in the layout, where VideoBubble floats above it. Both ask the same
 * server method and follow the same conditions. Until the terms arrive nothing is drawn, and the
 * row gives way as soon as a call begins, because currentCall is read while rendering.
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

/** Offers two friends who are both here to see each other. Closed, it stays away until tomorrow. */
export default function VideoOffer({ uid }: { uid: bigint }) {
  // This key and interval must stay equal to those in VideoBubble. With a different key, somebody
  // who had closed one would still be shown the other.
  const howOften: HowOften = { key: `video_bubble_${uid}`, nights: 1 };
  const isOpen = useSignal(isDue(howOften));
  // The hooks stand above the early return, since they have to run in the same order at every
  // render.
  const terms = useFetched(() => unaryCall(OvoRecommend.method.ovoChatImEnter, { targetUid: uid }, { silent: true }), [uid]);
  // What costs something is chosen where its price stands.
  if (!isOpen.value || !terms?.showEnter || terms.price || currentCall.value) return null;
  // Only closing is noted. Starting a call leaves the store as it is, so the row can come back
  // once that call is over.
  function close() {
    noteShown(howOften);
    isOpen.value = false;
  }
  return (
    <aside class="mx-4 my-1.5 flex min-h-11 shrink-0 items-center gap-3 rounded-card bg-linear-to-r from-[#FFE3F1] to-[#E9DDFF] ps-3 pe-1">
      <span class="flex flex-1 items-center">
        <AvatarImage uid={currentUserId.value} size={32} class="rounded-full ring-1 ring-white" />
        <span class="-mx-1 z-10 text-xs">💗</span>
        <AvatarImage uid={uid} size={32} class="rounded-full ring-1 ring-white" />
      </span>
      <CapsuleButton size="small" onPress={() => startCall(uid, 'video', 0)}>
        {lookupMessage('call_video')}
      </CapsuleButton>
      <CompactIconButton label={lookupMessage('close')} class="size-9" onPress={close}>
        <Picture name="assets/common/ic_general_close_1.webp" class="size-4 text-deep/60" />
      </CompactIconButton>
    </aside>
  );
}
