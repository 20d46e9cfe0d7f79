/*
 * Draws one conversation for a session id: a title row, the messages, and an input, a join bar or
 * limits depending on whether the peer is a user, a group or the system. What it builds hangs on a
 * child scope of the sheet's scope, and that child ends on unmount. The peer, models and scope are
 * made on the first render and don't follow a changed sessionId, so the parent has to mount a
 * fresh instance for each session. For groups, the title row also offers to send an invitation
 * into the current room.
 */
import { useEffect, useState } from 'preact/hooks';
import type { OpenPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import type { Scope } from '#core/scope';
import { hasDeletedAccount } from '#features/contacts';
import { FollowBackCard } from '#features/contacts/FollowBackCard';
import { createGroupModel, type GroupModel } from '#features/groups/group';
import { JoinBar } from '#features/groups/joining/JoinBar';
import { WornMedals } from '#features/people/WornMedals';
import { currentRoomId } from '#features/room';
import { lookupMessage } from '#l10n';
import { Channel } from '#proto/channel/channel_pb';
import { GroupAttribute } from '#proto/group/enums_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import { showLocalizedToast } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { conversation } from '../conversation/conversation';
import { MessageList } from '../conversation/MessageList';
import { TopicCard } from '../conversation/TopicCard';
import { ChatInput } from '../input/ChatInput';
import { createChatLimit } from '../limits/chatLimit';
import { Limits } from '../limits/Limits';
import { titleOf } from '../list/chatList';
import { stopVoice } from '../media/voicePlayer';
import { getChatInfo } from '../store/chats';
import { peerOfSession } from '../store/session';
import { PanelTitle } from './panels';

interface ConversationPanelProps {
  sessionId: string;
  sheet: OpenPage<void>;
}

/** One conversation in the sheet over a room. */
export function ConversationPanel({ sessionId, sheet }: ConversationPanelProps) {
  const [page] = useState(() => pageWithin(sheet, sheet.scope.child(`conversation ${sessionId}`)));
  // Ends the child scope alone, so the sheet and its other contents live on when the person moves
  // to another conversation.
  useEffect(() => () => page.scope.end(), []);
  // The state value goes unused: useState serves here to hand stopVoice to the scope once, during
  // the first render.
  useState(() => page.scope.own(stopVoice));
  const [peer] = useState(() => peerOfSession(sessionId));
  const [chat] = useState(() => conversation(peer, page.scope));
  const [group] = useState(() => (peer.type === PeerType.GROUP ? createGroupModel(peer.id, page.scope) : undefined));
  // A failed refresh is swallowed. The group then keeps the info it had, and with none the person
  // still counts as a member below.
  useEffect(() => void group?.refresh().catch(() => {}), []);
  // Undefined for groups and the system, which switches off the medals, the follow-back card, the
  // topic card and the limits together.
  const person = peer.type === PeerType.USER ? peer.id : undefined;
  const [limit] = useState(() => (person ? createChatLimit(chat, page) : undefined));
  const isGone = person !== undefined && hasDeletedAccount(person);
  // Without info, membership is assumed, so a member doesn't see the join bar flash up while
  // loading. Once isInGroup arrives as false, the input gives way to the JoinBar.
  const isMember = !group || (group.info.value?.isInGroup ?? true);
  return (
    <div class="relative flex min-h-0 flex-1 flex-col">
      <PanelTitle action={group && <ShareWithRoom group={group} sheet={sheet} />}>
        {group && <Picture name="assets/group/img_60_my-group.webp" class="size-4.5 shrink-0 rounded-sm" />}
        <span dir="auto" class="truncate">
          {titleOf(getChatInfo(sessionId))}
        </span>
        {person && <WornMedals uid={person} />}
      </PanelTitle>
      <MessageList conversation={chat} page={page} />
      {person && !isGone && <FollowBackCard uid={person} />}
      {person && !isGone && <TopicCard chat={chat} uid={person} />}
      {isMember && !isGone && peer.type !== PeerType.SYSTEM && <ChatInput chat={chat} page={page} group={group} limit={limit} />}
      {group && !isMember && <JoinBar group={group} />}
      {person && limit && !isGone && <Limits chat={chat} uid={person} limit={limit} page={page} />}
    </div>
  );
}

/** The sheet as a page of its own for one conversation, which ends when the person turns to another. */
const pageWithin = (sheet: OpenPage<void>, scope: Scope): OpenPage => ({
  name: sheet.name,
  parameters: sheet.parameters,
  isOnTop: sheet.isOnTop,
  close: () => sheet.close(),
  closeWhenOnTop: () => sheet.closeWhenOnTop(),
  scope,
  get mayLeave() {
    return sheet.mayLeave!;
  },
  // The sheet has a single slot for this check, so the wrapper outlives the conversation that set
  // it. If conversation A sets a check and the person turns to B, A's scope has ended and its
  // wrapper answers true without calling decide.
  set mayLeave(decide) {
    // When the person has turned to another conversation, this one has no say any more.
    sheet.mayLeave = () => scope.ended || decide();
  },
});

/** Shows the way into a group to everybody in the room. */
function ShareWithRoom({ group, sheet }: { group: GroupModel; sheet: OpenPage<void> }) {
  const channelId = currentRoomId.value;
  const info = group.info.value;
  const isPrivate = info?.attribute === GroupAttribute.PRIVATE;
  // Nothing is drawn until both the room and the group's info are known. In a private group the
  // button is for managers.
  if (!info || !channelId || (isPrivate && !group.isManager.value)) return null;
  async function share() {
    if (isPrivate) return showLocalizedToast('group_invite_share_fail');
    const content = { case: 'groupInvite', value: { groupId: group.groupId } } as const;
    // The toast and the closing wait for the call. If it rejects, neither happens and the sheet
    // stays open.
    await unaryCall(Channel.method.sendImMessage, { channelId, message: { content } });
    showLocalizedToast('group_invite_share_success');
    sheet.close();
  }
  return (
    <CompactIconButton label={lookupMessage('share_dialog_title')} class="size-10" onPress={share}>
      <Picture name="assets/channel/ic_24_room_share.webp" class="size-6" />
    </CompactIconButton>
  );
}
