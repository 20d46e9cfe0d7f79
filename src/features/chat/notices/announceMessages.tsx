import { subscribeEvent } from '#core/events';
import { mentionPlainText } from '#core/mentions';
import { currentPageName, openPage, openPages, pushRouteLink, routeStackContains } from '#core/pages';
import { currentHomeTab } from '#core/pages/home';
import { type Scope, setScopedTimeout } from '#core/scope';
import { onThisClock } from '#core/serverClock';
import { contactOf, isFollowing } from '#features/contacts';
import { loadContacts } from '#features/contacts/contacts';
import { soundNews } from '#features/notices/sound';
import { type Kind, keepWantedKinds, wantsBanner, wantsKind } from '#features/notices/wanted';
import { apart, lookupMessage } from '#l10n';
import { isForeground } from '#platform/foreground';
import { onNoticeTap, showSystemNotice } from '#platform/systemNotice';
import { PeerType } from '#proto/messenger/peer_pb';
import { showNotice } from '#ui/overlay/banner';
import { avatarUrl } from '#ui/pictures/addresses';
import { isGreeting, isMuted, kindOf, peerIdOf, titleOf } from '../list/chatList';
import { latestOf, previewOf } from '../list/preview';
import { isReading, openChatsInRoom } from '../openChat';
import { sparkFlag } from '../spark/missions';
import { type ChatInfo, getChatInfo } from '../store/chats';
import { type ChatMessage, isMine } from '../store/message';
import { messagesChanged } from '../store/messageStore';
import { peerOfSession } from '../store/session';
import { countsAsUnread } from '../store/visibility';

/** What is older came while the app was closed or without a network: the list of chats tells of it. */
const NEWS_MS = 60_000;
/** Whoever calls somebody into their room waits for them: it isn't left out, however much has come before. */
const CALL = { kind: 'news', ms: 10_000, patience: 60_000 } as const;
/** A conversation that is open takes a message as read within this time. */
const SETTLE_MS = 800;

/** A call to play has its own banner, over whatever somebody does in the app. */
function isNews(message: ChatMessage, startedAt: number): boolean {
  const at = onThisClock(message.time);
  const isFresh = at > startedAt && Date.now() - at < NEWS_MS;
  const isForHere = message.kind !== 'gameInviteMessage' || (!isForeground.peek() && wantsKind('gameInvitations'));
  return isFresh && !isMine(message) && countsAsUnread(message) && isForHere;
}

/** Whether the person has this conversation, or all of them, before them. */
function isInSight(sessionId: string): boolean {
  if (openPages.peek().some(({ name }) => name === 'floatChat')) return true;
  return currentPageName.peek() === 'main' ? currentHomeTab.peek() === 'message' : isReading(peerOfSession(sessionId));
}

/** What kind of news a message is, by who wrote it */
async function newsOf(chat: ChatInfo): Promise<Kind> {
  if (kindOf(chat) !== PeerType.USER) return 'all';
  await loadContacts([peerIdOf(chat)]);
  if (isGreeting(chat)) return 'greetings';
  return isFollowing(contactOf(peerIdOf(chat)).peek()?.relation ?? 0) ? 'all' : 'strangers';
}

/** Tells of new messages over whatever the person is doing, and among the notices of the device when they look elsewhere. */
export function announceMessages(session: Scope): void {
  const startedAt = Date.now();
  /** What changes later, such as a request that has been answered, is no news again. */
  const heard = new Set<bigint>();
  const isFirst = ({ serverId }: ChatMessage) => !heard.has(serverId) && heard.add(serverId);
  /** The notice that is shown, or waits until the person has their hands free: the latest */
  let latest = session.child('no notice');
  keepWantedKinds(session);
  session.own(onNoticeTap((link) => void pushRouteLink(link)));

  async function tell(sessionId: string) {
    const chat = getChatInfo(sessionId);
    const isGroup = kindOf(chat) === PeerType.GROUP;
    // In a group people talk all the time: only what calls the person counts.
    if (!chat.unreadCount || isMuted(chat) || (isGroup && !chat.atUnreadCount) || !wantsKind(await newsOf(chat))) return;
    if (!isForeground.peek()) {
      const { icon: mark, tag = '', sender, text = mark === 'gift' ? lookupMessage('present_tab_gift') : '' } = previewOf(latestOf(chat));
      const icon = avatarUrl(isGroup ? 'group' : 'user', peerIdOf(chat), '');
      const link = `chat?session=${sessionId}`;
      return showSystemNotice({
        title: titleOf(chat),
        body: `${sender ? `${apart(sender, text)}: ` : ''}${tag} ${mentionPlainText(text)}`.trim(),
        icon,
        tag: sessionId,
        link,
      });
    }
    // Whoever is here finds greetings in their box, when they have time for them.
    if (isInSight(sessionId) || isGreeting(chat) || routeStackContains('channel_video_1v1')) return;
    soundNews();
    if (!wantsBanner()) return;
    const { MessageBanner } = await import('./MessageBanner');
    latest.end();
    const about = session.child('notice of a message');
    latest = about;
    for (const place of [currentHomeTab, openPages])
      about.own(place.subscribe(() => void (isInSight(sessionId) && queueMicrotask(about.end)))); // the list tells it, too
    const open = () => {
      about.end();
      return currentPageName.peek() === 'channel_live'
        ? openChatsInRoom(sessionId)
        : openPage('chat', { session: sessionId, is_spark_user: sparkFlag(peerOfSession(sessionId).id) });
    };
    // Whoever is in the conversation meanwhile needn't be told of it any more.
    void showNotice((close) => <MessageBanner key={sessionId} sessionId={sessionId} onOpen={open} onDismiss={close} />, {
      about,
      when: () => !isInSight(sessionId),
      ...(!isGroup && chat.payload?.content.case === 'channelShareMessage' && CALL),
    });
  }

  subscribeEvent(
    messagesChanged,
    ({ sessionId, saved }) =>
      saved?.filter((message) => isNews(message, startedAt) && isFirst(message)).length &&
      setScopedTimeout(session, () => void tell(sessionId), SETTLE_MS),
    session,
  );
}
