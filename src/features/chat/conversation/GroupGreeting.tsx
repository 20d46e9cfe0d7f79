import { useComputed } from '@preact/signals';
import { currentUserId } from '#core/session';
import { createNewMark } from '#core/store/newMark';
import type { GroupModel } from '#features/groups/group';
import { lookupMessage } from '#l10n';
import { Picture } from '#ui/pictures/Picture';
import { sendText } from '../sending/sendText';
import { kinds } from '../store/kinds';
import { isMine } from '../store/message';
import type { Conversation } from './conversation';

const NEW_FOR_MS = 86_400_000;

/** Lets who has just come into a group greet everybody with a tap. */
export function GroupGreeting({ chat, group }: { chat: Conversation; group: GroupModel }) {
  const mark = createNewMark(`showed_group_chatting_guild_${group.groupId}`);
  const hasWritten = useComputed(
    () => !chat.isLoaded.value || chat.messages.value.some((message) => isMine(message) && kinds[message.kind].isSaid),
  );
  const { joinAt = 0n, owner } = group.info.value ?? {};
  if (!mark.isDue() || hasWritten.value || owner === currentUserId.value || Date.now() - Number(joinAt) > NEW_FOR_MS) return null;
  function greet() {
    mark.clear();
    void sendText(chat, `${lookupMessage('channel_input_say_hi')} 👋`);
  }
  return (
    <button
      type="button"
      class="pressable touch-target mx-4 mb-2 flex min-h-9 shrink-0 items-center self-end gap-1 rounded-full bg-[#FF9900] px-3 text-deep text-xs shadow-float"
      onClick={greet}
    >
      <Picture name="assets/im/ico_im_hi.webp" class="size-4" />
      {lookupMessage('first_join_group_guild')}
    </button>
  );
}
