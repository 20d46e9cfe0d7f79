import { useSignal } from '@preact/signals';
import { useState } from 'preact/hooks';
import { postEvent } from '#core/events';
import { logWarn } from '#core/log';
import { openPage, type PageProps } from '#core/pages';
import { type Scope, setScopedTimeout } from '#core/scope';
import { nameWhere } from '#core/tracking/track';
import { CallBar } from '#features/calls/CallBar';
import { contactOf, hasDeletedAccount, isReservedUid, presenceOf, roomIdOf } from '#features/contacts';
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
import { lookupMessage } from '#l10n';
import { GroupSourceType } from '#proto/group/enums_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import { CompactIconButton } from '#ui/CompactIconButton';
import { showInTurn } from '#ui/overlay';
import { partOnDemand } from '#ui/partOnDemand';
import { Picture } from '#ui/pictures/Picture';
import { ThemedTopBar } from '#ui/ThemedTopBar';
import { ChatInput } from '../input/ChatInput';
import { createChatLimit } from '../limits/chatLimit';
import { Limits } from '../limits/Limits';
import { titleOf } from '../list/chatList';
import { NoticePrompt } from '../notices/NoticePrompt';
import { getChatInfo } from '../store/chats';
import { peerOfPage, sessionIdOf } from '../store/session';
import { previewGroupMessages } from '../syncing/groupPreview';
import { Background } from './Background';
import { ChatTitle } from './ChatTitle';
import { conversation } from './conversation';
import { MentionRequest } from './draft';
import { GettingCloser } from './GettingCloser';
import { GroupGreeting } from './GroupGreeting';
import { GroupTopics } from './GroupTopics';
import { InRoomRow } from './InRoomRow';
import { MessageList } from './MessageList';

const SparkBadge = partOnDemand(() => import('../spark/SparkBadge'));
const OpenOrders = partOnDemand(() => import('#features/companions/orders/OpenOrders'));

/** Couples come with this from their space, to give each other something. */
const TO_GIVE = 'no_hight_light_cp_gift';
/** How long, in milliseconds, the page waits for its messages before it shows itself without them */
const PATIENCE = 100;

/** One conversation: with a person, an account of the app, or a group. */
export default function ConversationPage({ parameters, scope, page }: PageProps<'chat'>) {
  const { name, server_id: at } = parameters;
  const [peer] = useState(() => peerOfPage(parameters));
  const [model] = useState(() => conversation(peer, scope, { at, keyword: parameters.search_sub_keywords }));
  useState(
    () =>
      parameters.from_function === TO_GIVE &&
      setScopedTimeout(scope, () => void openPage('chat/present', { present: String(peer.id) }), 1000),
  );
  const [group] = useState(() => (peer.type === PeerType.GROUP ? openGroup(peer.id, scope, parameters.invite_id) : undefined));
  const person = peer.type === PeerType.USER ? peer.id : undefined;
  useState(() => nameWhere(person ? { peer_id: String(person) } : group ? { group_id: String(peer.id) } : {}, scope));
  const [limit] = useState(() => (person && !isReservedUid(person) ? createChatLimit(model, page) : undefined));
  const title = titleOf(getChatInfo(sessionIdOf(peer))) || name || (person && contactOf(person).value?.nickname) || '';
  const isGone = person !== undefined && hasDeletedAccount(person);
  const isMember = !group || group.info.value?.isInGroup;
  const isSlow = useSignal(false);
  useState(() => setScopedTimeout(scope, () => (isSlow.value = true), PATIENCE));
  // Drawn once, with its messages: laying it out without them first takes as long again.
  if (!model.isLoaded.value && !isSlow.value) return <div class="size-full bg-fill" />;
  return (
    <div class="relative flex size-full flex-col bg-fill">
      <ThemedTopBar
        title={<ChatTitle name={title} uid={person} group={group} />}
        actions={
          group ? (
            <GroupActions group={group} />
          ) : person && !isGone ? (
            <CompactIconButton
              label={lookupMessage('more')}
              onPress={() => void openPage('visitUserSetting', { uid: person, name: title })}
            >
              <Picture name="assets/my/ico_me_bar_options_up_blank.webp" class="size-6" />
            </CompactIconButton>
          ) : undefined
        }
      />
      {group && isMember && (
        <OnlineStrip groupId={group.groupId} scope={scope} onMention={(uid, name) => postEvent(MentionRequest, { uid, name })} />
      )}
      {group?.info.value?.sourceType === GroupSourceType.SOURCE_TAB && <TopicBanner info={group.info.value} />}
      {group?.info.value && !isMember && group.info.value.sourceType !== GroupSourceType.SOURCE_TAB && (
        <Introduction info={group.info.value} />
      )}
      {person && <CallBar uid={person} />}
      {person && !isGone && !isReservedUid(person) && <InRoomRow uid={person} />}
      {person && !isGone && !isReservedUid(person) && <OpenOrders uid={person} scope={scope} />}
      {!group && !(person && roomIdOf(presenceOf(person).value)) && <NoticePrompt place="chat" />}
      <div class="relative isolate flex min-h-0 flex-1 flex-col">
        {person && <Background uid={person} />}
        <MessageList conversation={model} page={page} />
        {person && !isGone && parameters.is_spark_user === 1 && <SparkBadge uid={person} name={title} scope={scope} />}
        {group?.info.value && isMember && <AnnouncementBar info={group.info.value} />}
      </div>
      {group && isMember && <GroupGreeting chat={model} group={group} />}
      {group && isMember && <GroupTopics chat={model} />}
      {person && !isGone && <GettingCloser chat={model} uid={person} />}
      {isGone && (
        <p class="bg-surface px-6 pt-4 pb-[calc(env(safe-area-inset-bottom)+16px)] text-center text-ink-quiet text-sm">
          {lookupMessage('account_deleted_no_messages')}
        </p>
      )}
      {isMember && !isGone && peer.type !== PeerType.SYSTEM && <ChatInput chat={model} page={page} group={group} limit={limit} />}
      {group?.info.value && !isMember && <JoinBar group={group} way={parameters} />}
      {person && limit && !isGone && <Limits chat={model} uid={person} limit={limit} page={page} />}
    </div>
  );
}

function openGroup(groupId: bigint, scope: Scope, invitation?: bigint) {
  const group = createGroupModel(groupId, scope, invitation);
  void group
    .refresh()
    .then(async () => {
      const info = group.info.peek()!;
      if (!info.isInGroup) return previewGroupMessages(groupId);
      const when = () => !scope.ended;
      for (const tell of [showAnnouncement, tellAboutFamily, offerSilence, tellAboutVideos])
        await showInTurn(() => tell(info), { kind: 'news', when });
    })
    .catch((error) => logWarn('group_im', 'the group is not known', error));
  return group;
}
