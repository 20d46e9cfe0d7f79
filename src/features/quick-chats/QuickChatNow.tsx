/*
 * Shows the quick chat that was just sent into the room, with its sender and the first three
 * people who answered it. The room's shown signal drives it, and nothing is drawn while that is
 * empty. A button with the fitting reply stands beside it for those who may still answer.
 */
import { currentUserId } from '#core/session';
import type { Room } from '#features/room/room';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { imageOf, soundOf } from './catalogue';
import { answerOf } from './shown';

/** What somebody has just let the room hear or see, with the answer that belongs to it. */
export function QuickChatNow({ room }: { room: Room }) {
  const { shown, answer } = room.quickChats;
  const now = shown.value;
  if (!now) return null;
  const { item, uid, answeredBy } = now;
  const voice = soundOf(item);
  // The name is looked up among the seats, so it is undefined for a sender who sits on none; the
  // avatar needs only the uid.
  const name = room.seats.all.value.find(({ micUid }) => micUid === uid)?.userInfo?.nickname;
  const reply = answerOf(item);
  const own = currentUserId.value;
  // An answer needs a reply that belongs to the item, a sender other than oneself, a seat of one's
  // own, and no earlier answer by the same person.
  const mayAnswer = reply && uid !== own && room.seats.mine.value && !answeredBy.includes(own);
  return (
    <div role="status" class="flex items-center gap-2 rounded-card bg-white/10 p-2 text-xs">
      <AvatarImage uid={uid} size={28} />
      <span class="min-w-0 flex-1">
        <bdi class="block truncate text-ink-quiet">{name}</bdi>
        {voice ? (
          <span dir="auto" class="block truncate font-semibold">
            {voice.voiceSubtitle || voice.voiceName}
          </span>
        ) : (
          <NetworkImageView address={imageOf(item)} fit="contain" class="size-12" />
        )}
      </span>
      <span class="flex -space-x-2">
        {answeredBy.slice(0, 3).map((other) => (
          <AvatarImage key={String(other)} uid={other} size={20} class="rounded-full ring-2 ring-surface" />
        ))}
      </span>
      {mayAnswer && (
        <CapsuleButton size="small" onPress={() => answer(now)}>
          {reply.soundReplyName}
        </CapsuleButton>
      )}
    </div>
  );
}
