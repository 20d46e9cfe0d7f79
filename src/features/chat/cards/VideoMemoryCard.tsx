/*
 * Draws a keepsake of a video call: the two portraits side by side, a line of text from the
 * message and a button that offers another call. The other person is worked out from the session,
 * and the same id serves both the portrait and the call.
 */
import { currentUserId } from '#core/session';
import { chooseCall } from '#features/calls/chooseCall';
import { lookupMessage } from '#l10n';
import { formatIgnoringPound } from '#l10n/serverText';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/press/TapGuard';
import { peerOfSession } from '../store/session';
import type { CardProps } from './card';

/**
 * Shared by both portraits so their rings match.
 */
const face = 'rounded-full border border-white';

/** Remembers that the two saw each other in a call, and leads to another one. */
export function VideoMemoryCard({ message, value: { text } }: CardProps<'ovoChat'>) {
  // Without a text there is nothing to remember, so the whole card is left out, button included.
  if (!text) return null;
  // Taken from the session and not from the sender, so the card doesn't depend on who sent the
  // message.
  const { id: uid } = peerOfSession(message.sessionId);
  return (
    <section class="relative isolate mx-auto my-4 flex min-h-40 w-62.75 flex-col items-center justify-center gap-3 overflow-hidden rounded-card p-4 text-center text-white">
      <Picture name="assets/video_1v1/chat_msg_video_1v1_history_bg.webp" fit="cover" class="absolute inset-0 -z-10 size-full" />
      <span class="relative flex">
        <AvatarImage uid={currentUserId.value} size={48} class={`${face} z-1`} />
        <AvatarImage uid={uid} size={48} class={`${face} -ms-2.5`} />
        <Picture name="assets/video_1v1/video_1v1_chat_history_love.webp" class="absolute inset-x-0 -bottom-2 z-1 mx-auto size-5" />
      </span>
      <p class="line-clamp-2 text-xs">{formatIgnoringPound(text)}</p>
      <TapGuard
        onTap={() => chooseCall(uid)}
        class="touch-target rounded-full bg-linear-to-r from-[#CA65FF] to-[#759FFF] px-4 py-2 text-center! font-semibold text-2xs"
      >
        {lookupMessage('am_fix_translation_126')}
      </TapGuard>
    </section>
  );
}
