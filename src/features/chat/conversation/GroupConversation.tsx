/*
 * Draws the page of a group and starts what belongs to opening it. The group's model is made once
 * and refreshed in the background, while the page already shows its title and messages. What is
 * drawn besides depends on the model's info: as long as that is undefined, neither the members'
 * parts nor the outsiders' appear, and they come by themselves once it is set. After the refresh
 * an outsider gets a preview of the messages, and a member gets the pending news one after the
 * other.
 */
import { useState } from 'preact/hooks';
import { postEvent } from '#core/events';
import { logWarn } from '#core/log';
import { whenHeardAgain } from '#core/push';
import type { Scope } from '#core/scope';
import { GroupActions } from '#features/groups/GroupActions';
import { createGroupModel } from '#features/groups/group';
import { Introduction } from '#features/groups/info/Introduction';
import { AnnouncementBar, showAnnouncement } from '#features/groups/info/showAnnouncement';
import { TopicBanner } from '#features/groups/info/TopicBanner';
import { JoinBar } from '#features/groups/joining/JoinBar';
import { OnlineStrip } from '#features/groups/members/OnlineStrip';
import { offerSilence } from '#features/groups/members/offerSilence';
import { tellAboutFamily } from '#features/groups/tellAboutFamily';
import { tellAboutVideos } from '#features/groups/tellAboutVideos';
import { GroupSourceType } from '#proto/group/enums_pb';
import { GroupStatus } from '#proto/group/group_info_pb';
import { showInTurn } from '#ui/overlay';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { ChatInput } from '../input/ChatInput';
import type { ChatMessage } from '../store/message';
import { previewGroupMessages } from '../syncing/groupPreview';
import { ChatTitle } from './ChatTitle';
import type { ConversationProps } from './ConversationPage';
import type { Conversation } from './conversation';
import { MentionRequest } from './draft';
import { Besides, Frame, Middle } from './Frame';
import { GroupGreeting } from './GroupGreeting';
import { GroupTopics } from './GroupTopics';
import { MessageList } from './MessageList';

/** What a group's members talk about. Whoever doesn't belong to it sees what it is, and how to join. */
export function GroupConversation({ chat, title, parameters, scope, page }: ConversationProps) {
  // The initialiser runs only on the first render. Calling openGroup in the body would make a new
  // model and refresh it with each redraw. A chat or invitation that changes later on the same
  // instance isn't taken up.
  const [group] = useState(() => openGroup(chat, scope, parameters.invite_id));
  const info = group.info.value;
  // Keeps the introduction from a group that no longer exists. The bar for joining below doesn't
  // depend on this and is still drawn for outsiders.
  const isOver = info?.groupStatus === GroupStatus.GROUP_STATUS_DELETED;
  // Such a group has its own banner, for members as well as outsiders, which takes the place of
  // the introduction.
  const isOfTopic = info?.sourceType === GroupSourceType.SOURCE_TAB;
  return (
    <Frame chat={chat} scope={scope}>
      <ThemedTopBar title={<ChatTitle name={title} group={group} />} actions={<GroupActions group={group} />} />
      <Besides>
        {info?.isInGroup && (
          <OnlineStrip groupId={group.groupId} scope={scope} onMention={(uid, name) => postEvent(MentionRequest, { uid, name })} />
        )}
        {isOfTopic && <TopicBanner info={info} />}
      </Besides>
      {info && !info.isInGroup && !isOfTopic && !isOver && <Introduction info={info} />}
      <Middle>
        <MessageList conversation={chat} page={page} />
        {info?.isInGroup && <AnnouncementBar info={info} />}
      </Middle>
      {info?.isInGroup && (
        <>
          {group.mayWrite.value && (
            <Besides>
              <GroupGreeting chat={chat} group={group} />
              <GroupTopics chat={chat} />
            </Besides>
          )}
          <ChatInput chat={chat} page={page} group={group} />
        </>
      )}
      {info && !info.isInGroup && <JoinBar group={group} way={parameters} />}
    </Frame>
  );
}

/**
 * Goes by the link alone: a link message counts as soon as its longLink isn't empty, whatever it
 * leads to.
 */
const showsVideoFromElsewhere = ({ payload: { content } }: ChatMessage): boolean =>
  content.case === 'linkContentMessage' && content.value.longLink !== '';

/**
 * Returns the model at once, before the refresh has ended, so callers must cope with an undefined
 * info.
 */
function openGroup(chat: Conversation, scope: Scope, invitation?: bigint) {
  const groupId = chat.peer.id;
  const group = createGroupModel(groupId, scope, invitation);
  async function open() {
    // Has to be awaited first: the assertion on the next line relies on a finished refresh having
    // set the info.
    await group.refresh();
    const info = group.info.peek()!;
    if (!info.isInGroup) return previewGroupMessages(groupId);
    // Asks the scope at the moment it is called, so news still waiting its turn can tell that the
    // page has gone.
    const when = () => !scope.ended;
    // Awaiting inside the loop keeps the order: announcement, family, silence. If one of them
    // fails, the later ones are skipped and the error ends in the catch below.
    for (const tell of [showAnnouncement, tellAboutFamily, offerSilence]) await showInTurn(() => tell(info), { kind: 'news', when });
    // Looks at the messages only now, after the other news, so those loaded in the meantime count
    // as well.
    if (chat.messages.peek().some(showsVideoFromElsewhere)) await showInTurn(() => tellAboutVideos(info), { kind: 'news', when });
  }
  void open().catch((error) => logWarn('group_im', 'the group is not known', error));
  // Nothing of a group that one isn't in is on the device: who came without a network sees it once there is one.
  whenHeardAgain(() => group.info.peek()?.isInGroup || open(), scope);
  return group;
}
