/*
 * Draws the notices between messages: news from the app, from clubs, couples and new friends, and
 * what happened in a group. Most end in TextNotice or MarkupNotice, which share one look; some
 * official ones add a button from the offers table, and newcomers to a group get a card. For the
 * other group events perspectiveOf chooses the wording by the viewer's part in them, so the same
 * message reads differently for different people.
 */
import { unaryCall } from '#core/rpc';
import { currentUserId } from '#core/session';
import { chooseCall } from '#features/calls/chooseCall';
import { openCloseness } from '#features/contacts/closeness';
import { openCoupleSpace } from '#features/contacts/coupleSpace';
import { groupRoleOf } from '#features/groups';
import { NewMemberCard } from '#features/groups/joining/NewMemberCard';
import { openWallet } from '#features/wallet/openWallet';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { formatIgnoringPound } from '#l10n/serverText';
import { CloseFriend } from '#proto/closefriend/closefriend_pb';
import type { LocalizableString } from '#proto/core/text_pb';
import { MemberRole } from '#proto/group/enums_pb';
import {
  GroupSystemMessageGroupMessageType as GroupNotice,
  type GroupSystemMessage,
  OfficialChatMessageOfficialType as Official,
} from '#proto/messenger/notices_pb';
import { MarkupView } from '#ui/markup/MarkupView';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { peerOfSession } from '../store/session';
import type { CardProps } from './card';
import { openLink } from './MessageText';

export const noticeLook = 'mx-6 my-1 px-2.5 py-1 text-center text-2xs text-ink-quiet';

/**
 * An empty text draws nothing, so no blank gap is left in the chat.
 */
const TextNotice = ({ text }: { text: string }) => (text ? <p class={`whitespace-pre-wrap ${noticeLook}`}>{text}</p> : null);

/**
 * With a groupId of 7, an address that contains myHome is opened with &groupId=7 added; other
 * addresses, and those in notices without a group, are opened as they are.
 */
const MarkupNotice = ({ text, groupId }: { text: LocalizableString | undefined; groupId?: bigint }) => (
  <MarkupView
    html={formatIgnoringPound(text)}
    class={noticeLook}
    // The page of a member shows what they are in this group.
    onLinkTap={(address) => void openLink(groupId && address.includes('myHome') ? `${address}&groupId=${groupId}` : address)}
  />
);

interface Offer {
  icon: PictureName;
  label: PlainMessageKey;
  /**
   * Receives the id of the other person in the chat. An action that concerns only the viewer, such
   * as opening the wallet, ignores it.
   */
  run: (uid: bigint) => unknown;
}
/** What some notices offer to do about it */
const offers: { readonly [Type in Official]?: Offer } = {
  [Official.TYPE_INTIMACY]: { icon: 'assets/im/im_cp_title_anim_high.webp', label: 'relationship_btn_check', run: openCloseness },
  [Official.TYPE_SEND_CLOSE_FRIEND_INVITATION]: {
    icon: 'assets/close_friend/ico_im_newplaymate.webp',
    label: 'send',
    run: (receiverUid) => unaryCall(CloseFriend.method.sendInvitation, { receiverUid }),
  },
  [Official.TYPE_PAY_CALL_BALANCE_NOT_ENOUGH]: {
    icon: 'assets/im/ico_im_error.webp',
    label: 'present_recharge',
    run: () => openWallet({ currency: 'goldCoin', from: 'pay_call_im_msg', source: 'pay_call_im_msg', half: true }),
  },
  [Official.TYPE_PAY_CALL_ERROR]: {
    icon: 'assets/im/ico_im_error.webp',
    label: 'voice_match_calling_failed_button_again',
    run: chooseCall,
  },
};

/** What companions are told about somebody who is new here */
const aboutNewcomers: readonly Official[] = [
  Official.TYPE_CLOSE_FRIEND_NEW_USER_IM_SHOW_MARK,
  Official.TYPE_CLOSE_FRIEND_NEW_USER_IM_HIDE_MARK,
  Official.TYPE_CLOSE_FRIEND_NEW_USER_IM_TIPS,
];

/**
 * Bodies with markup are settled first and never get a button; within them the type only decides
 * whether the coloured box for newcomers is drawn around the text.
 */
export function OfficialNotice({ message, value: { body, officialType } }: CardProps<'officialChatMessage'>) {
  if (body.case === 'htmlText')
    return aboutNewcomers.includes(officialType) ? (
      <div class="mx-auto my-2 w-fit max-w-68.75 rounded-card-small bg-[#DAE6FF] p-2 text-deep/70 *:m-0 *:p-0 *:text-inherit">
        <MarkupNotice text={body.value} />
      </div>
    ) : (
      <MarkupNotice text={body.value} />
    );
  const text = formatIgnoringPound(body.value);
  // The table covers only some types, so the result may be undefined, and the notice then stays
  // plain text.
  const offer = offers[officialType];
  if (!offer) return <TextNotice text={text} />;
  const { icon, label, run } = offer;
  return (
    <div class="mx-auto my-2 flex w-fit max-w-70 items-center gap-2 rounded-card-small bg-[#DAE6FF] p-2 text-deep text-xs">
      <Picture name={icon} class="size-6 shrink-0" />
      <span class="flex-1">{text}</span>
      <CapsuleButton size="small" onPress={() => run(peerOfSession(message.sessionId).id)}>
        {lookupMessage(label)}
      </CapsuleButton>
    </div>
  );
}

/**
 * The group is the message's receiver, and its id goes along so that links to members open with
 * it.
 */
export const ClubNotice = ({ message, value }: CardProps<'groupClubMessage'>) => (
  <MarkupNotice text={value.allPerspective} groupId={message.receiver.id} />
);

/** Two people follow each other now. */
export const FriendsNotice = ({ value }: CardProps<'newFollowerMessage'>) => (
  <TextNotice text={formatIgnoringPound(value.localizableContent)} />
);

/** A couple has reached another level. */
export const CoupleNotice = ({ value: { LocalizableMessage } }: CardProps<'coupleMessage'>) => (
  <button
    type="button"
    class="pressable mx-auto my-3 flex w-fit max-w-60 items-center gap-1 rounded-card-small bg-[#FF34CD]/10 p-2 text-start text-[#B90097] text-xs in-room:text-[#FF9CEB]"
    onClick={() => void openCoupleSpace(currentUserId.peek(), 'im_cp_level_up_msg')}
  >
    <Picture name="assets/im/im_cp_level_up_msg_ic.png" class="size-9 shrink-0" />
    <span class="line-clamp-5">{formatIgnoringPound(LocalizableMessage)}</span>
  </button>
);

export function GroupSystemNotice({ message, value }: CardProps<'groupSystemMessage'>) {
  const { groupId, groupMessageType, operatorUserInfo, targetUserInfo } = value;
  const isInvited = groupMessageType === GroupNotice.MESSAGE_INVITE;
  // The card needs the newcomer's details. Without them a join or an invitation goes on to the
  // plain text below, where perspectiveOf has wordings for both.
  if ((isInvited || groupMessageType === GroupNotice.MESSAGE_JOIN) && targetUserInfo) {
    const text = formatIgnoringPound(value.otherMembersPerspective);
    const { serverId: messageId, time } = message;
    // Only an invitation has an inviter; for somebody who joined by themselves the operator isn't
    // passed on.
    const inviter = isInvited ? operatorUserInfo : undefined;
    return <NewMemberCard {...{ groupId, newcomer: targetUserInfo, tags: value.tags, inviter, text, messageId, time }} />;
  }
  // Counts every role other than the ordinary one, so the owner reads what managers read.
  const isManager = groupRoleOf(groupId, currentUserId.value).value !== MemberRole.ROLE_NORMAL;
  return <TextNotice text={formatIgnoringPound(perspectiveOf(value, isManager))} />;
}

/** What happened in a group, told to who did it, whom it was done to, and to the others. */
function perspectiveOf(notice: GroupSystemMessage, isManager: boolean): LocalizableString | undefined {
  const { operatorPerspective, targetPerspective, otherMembersPerspective, otherManagerPerspective } = notice;
  const me = currentUserId.value;
  const isOperator = notice.operator === me;
  // An event can concern one person or several, so both fields are searched.
  const isTarget = notice.target === me || notice.multiTarget.includes(me);
  switch (notice.groupMessageType) {
    case GroupNotice.MESSAGE_CREATE:
    case GroupNotice.MESSAGE_JOIN:
    case GroupNotice.MESSAGE_MODIFY:
    case GroupNotice.MESSAGE_DELETE:
      // These events have a single wording for the whole group, the one who caused them included.
      return otherMembersPerspective;
    case GroupNotice.MESSAGE_INVITE:
    case GroupNotice.MESSAGE_GROUP_DELETE_MESSAGE:
      return isOperator ? operatorPerspective : otherMembersPerspective;
    case GroupNotice.MESSAGE_GROUP_SET_MANAGER:
      // Appointing a manager is told to everybody, whereas the removal below reaches only the two
      // people concerned.
      return isOperator ? operatorPerspective : isTarget ? targetPerspective : otherMembersPerspective;
    case GroupNotice.MESSAGE_GROUP_UNSET_MANAGER:
      return isOperator ? operatorPerspective : isTarget ? targetPerspective : undefined;
    case GroupNotice.MESSAGE_KICKED_OUT:
    case GroupNotice.MESSAGE_EXIT:
      // An ordinary member who merely looks on gets undefined here: if A removes B, then A, B and
      // the other managers each have a text, and member C has none.
      return isOperator ? operatorPerspective : isTarget ? targetPerspective : isManager ? otherManagerPerspective : undefined;
    case GroupNotice.MESSAGE_GROUP_MUTE:
    case GroupNotice.MESSAGE_GROUP_MUTE_CANCEL:
      if (isOperator) return operatorPerspective;
      // Unlike a departure, muting the group concerns everyone, so ordinary members get a wording
      // too.
      return isTarget ? targetPerspective : isManager ? otherManagerPerspective : otherMembersPerspective;
    case GroupNotice.MESSAGE_GROUP_MEMBER_MUTE:
    case GroupNotice.MESSAGE_GROUP_MEMBER_MUTE_CANCEL:
      // Muting a single member is told to that member alone; even the operator gets no text unless
      // they are among the targets.
      return isTarget ? targetPerspective : undefined;
    default:
      // An event type without a case here has no wording for anybody, so a new one needs its own
      // case to be told.
      return undefined;
  }
}
