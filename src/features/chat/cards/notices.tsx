import { currentUserId } from '#core/session';
import { openCoupleSpace } from '#features/contacts/coupleSpace';
import { groupRoleOf } from '#features/groups';
import { formatIgnoringPound } from '#l10n/serverText';
import type { LocalizableString } from '#proto/core/text_pb';
import { MemberRole } from '#proto/group/enums_pb';
import { GroupSystemMessageGroupMessageType as GroupNotice, type GroupSystemMessage } from '#proto/messenger/notices_pb';
import { MarkupView } from '#ui/markup/MarkupView';
import { Picture } from '#ui/pictures/Picture';
import type { CardProps } from './card';
import { openLink } from './MessageText';

const noticeLook = 'mx-6 my-1 px-2.5 py-1 text-center text-2xs text-ink-quiet';

const TextNotice = ({ text }: { text: string }) => (text ? <p class={`whitespace-pre-wrap ${noticeLook}`}>{text}</p> : null);

const MarkupNotice = ({ text, groupId }: { text: LocalizableString | undefined; groupId?: bigint }) => (
  <MarkupView
    html={formatIgnoringPound(text)}
    class={noticeLook}
    // The page of a member shows what they are in this group.
    onLinkTap={(address) => void openLink(groupId && address.includes('myHome') ? `${address}&groupId=${groupId}` : address)}
  />
);

export const OfficialNotice = ({ value: { body } }: CardProps<'officialChatMessage'>) =>
  body.case === 'htmlText' ? <MarkupNotice text={body.value} /> : <TextNotice text={formatIgnoringPound(body.value)} />;

export const ClubNotice = ({ message, value }: CardProps<'groupClubMessage'>) => (
  <MarkupNotice text={value.allPerspective} groupId={message.receiver.id} />
);

export const FollowerNotice = ({ value }: CardProps<'newFollowerMessage'>) => (
  <TextNotice text={formatIgnoringPound(value.localizableContent)} />
);

/** A couple has reached another level. */
export const CoupleNotice = ({ value: { LocalizableMessage } }: CardProps<'coupleMessage'>) => (
  <button
    type="button"
    class="pressable mx-auto my-3 flex w-fit max-w-60 items-center gap-1 rounded-card-small bg-[#FF34CD]/10 p-2 text-start text-[#B90097] text-xs"
    onClick={() => void openCoupleSpace(currentUserId.peek(), 'im_cp_level_up_msg')}
  >
    <Picture name="assets/im/im_cp_level_up_msg_ic.png" class="size-9 shrink-0" />
    <span class="line-clamp-5">{formatIgnoringPound(LocalizableMessage)}</span>
  </button>
);

export function GroupSystemNotice({ value }: CardProps<'groupSystemMessage'>) {
  const isManager = groupRoleOf(value.groupId, currentUserId.value).value !== MemberRole.ROLE_NORMAL;
  return <TextNotice text={formatIgnoringPound(perspectiveOf(value, isManager))} />;
}

/** What happened in a group, told to who did it, whom it was done to, and to the others. */
function perspectiveOf(notice: GroupSystemMessage, isManager: boolean): LocalizableString | undefined {
  const { operatorPerspective, targetPerspective, otherMembersPerspective, otherManagerPerspective } = notice;
  const me = currentUserId.value;
  const isOperator = notice.operator === me;
  const isTarget = notice.target === me || notice.multiTarget.includes(me);
  switch (notice.groupMessageType) {
    case GroupNotice.MESSAGE_CREATE:
    case GroupNotice.MESSAGE_JOIN:
    case GroupNotice.MESSAGE_MODIFY:
    case GroupNotice.MESSAGE_DELETE:
      return otherMembersPerspective;
    case GroupNotice.MESSAGE_INVITE:
    case GroupNotice.MESSAGE_GROUP_DELETE_MESSAGE:
      return isOperator ? operatorPerspective : otherMembersPerspective;
    case GroupNotice.MESSAGE_GROUP_SET_MANAGER:
      return isOperator ? operatorPerspective : isTarget ? targetPerspective : otherMembersPerspective;
    case GroupNotice.MESSAGE_KICKED_OUT:
    case GroupNotice.MESSAGE_EXIT:
      return isOperator ? operatorPerspective : isTarget ? targetPerspective : isManager ? otherManagerPerspective : undefined;
    case GroupNotice.MESSAGE_GROUP_MUTE:
    case GroupNotice.MESSAGE_GROUP_MUTE_CANCEL:
      if (isOperator) return operatorPerspective;
      return isTarget ? targetPerspective : isManager ? otherManagerPerspective : otherMembersPerspective;
    case GroupNotice.MESSAGE_GROUP_MEMBER_MUTE:
    case GroupNotice.MESSAGE_GROUP_MEMBER_MUTE_CANCEL:
      return isTarget ? targetPerspective : undefined;
    default:
      return undefined;
  }
}
