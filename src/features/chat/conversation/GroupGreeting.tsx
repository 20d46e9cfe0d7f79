import { DAY_MS } from '#core/clock';
import { logWarn } from '#core/log';
import { unaryCall } from '#core/rpc';
import { correctedNow } from '#core/serverClock';
import { currentUserId } from '#core/session';
import { createNewMark } from '#core/store/newMark';
import { myProfile } from '#features/account';
import { GAME } from '#features/groups/approval/conditions';
import type { GroupModel } from '#features/groups/group';
import { lookupMessage } from '#l10n';
import { Friendship } from '#proto/friendship/friendship_pb';
import type { GroupInfo } from '#proto/group/group_info_pb';
import { Picture } from '#ui/pictures/Picture';
import { sendText } from '../sending/sendText';
import type { Conversation } from './conversation';

const NEW_FOR_MS = DAY_MS;

const playsHere = (info: GroupInfo | undefined) => info?.groupTags.some(({ gameId }) => gameId === GAME);

/** One of the service's lines with which players look for others */
async function readyLine(): Promise<string | undefined> {
  const { defaultTemplateList } = await unaryCall(Friendship.method.getPlaymateWantedDefaultMessageV2, { collectionId: GAME });
  const lines = defaultTemplateList.flatMap(({ messageList }) => messageList);
  return lines[Math.floor(Math.random() * lines.length)];
}

/** Lets who has just come into a group greet everybody with a tap. Among players they get a line to find a team, to be sent as it is or changed. */
export function GroupGreeting({ chat, group }: { chat: Conversation; group: GroupModel }) {
  const mark = createNewMark(`showed_group_chatting_guild_${group.groupId}`);
  const { joinAt = 0n, owner } = group.info.value ?? {};
  if (!mark.isDue() || !chat.isSilent.value || owner === currentUserId.value || correctedNow() - Number(joinAt) > NEW_FOR_MS) return null;
  const mayTeamUp = playsHere(group.info.value) && myProfile.value?.gameTags.some(({ id }) => id === GAME);
  async function greet() {
    mark.clear();
    const line = mayTeamUp && (await readyLine().catch((error) => logWarn('group_im', 'there are no ready lines', error)));
    // What the person has begun to write stays.
    if (line && !chat.draft.text.peek()) chat.draft.text.value = line;
    else void sendText(chat, `${lookupMessage('channel_input_say_hi')} 👋`);
  }
  return (
    <button
      type="button"
      class="pressable touch-target mx-4 mb-2 flex min-h-9 shrink-0 items-center self-end gap-1 rounded-full bg-[#FF9900] px-3 text-deep text-xs shadow-float"
      onClick={() => void greet()}
    >
      <Picture name="assets/im/ico_im_hi.webp" class="size-4" />
      {lookupMessage('first_join_group_guild')}
    </button>
  );
}
