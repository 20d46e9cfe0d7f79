import { untracked } from '@preact/signals';
import { logWarn } from '#core/log';
import { unaryCall } from '#core/rpc';
import { watch } from '#core/scope';
import { currentUserId } from '#core/session';
import { vipState } from '#features/people/vip';
import type { ChampionSendGameIDRemind } from '#proto/channel/activities_pb';
import { Channel } from '#proto/channel/channel_pb';
import type { ChannelImMessageNotify } from '#proto/channel/room_events_pb';
import { CloseToTalk } from '#proto/core/enums_pb';
import { showLocalizedToast } from '#ui/overlay/toast';
import { showNewAvatar } from '#ui/pictures/addresses';
import type { Ground } from './ground';
import { readHistory, saidIn } from './history';
import { type ChannelMessage, convertImMessage, type Notice } from './message';
import { createMessageList } from './messageList';
import { createSending } from './sending';
import { takeVipNotice } from './vipNotice';
import { createWritingRights } from './writingRights';

/** As many as the service keeps. */
const MOST_KEPT = 200;

/** Not for the list: the seats and the top of the room show these. */
const shownElsewhere = ['micEmoji', 'genericMicEmoji'];
function isLine({ message }: ChannelImMessageNotify): boolean {
  const { content } = message ?? {};
  if (content?.case === 'gangupBooking') return content.value.step.case !== 'invite';
  return !shownElsewhere.includes(content?.case ?? '');
}

type Needed = 'id' | 'beat' | 'game' | 'info' | 'joined' | 'on' | 'roles' | 'scope' | 'whenHeard';

/** The public chat of one room: what everybody writes, and what the room tells about itself. */
export function createChat(ground: Pick<Ground, Needed>) {
  const { id: channelId, beat, info, joined, on, roles, scope, whenHeard } = ground;
  const list = createMessageList(beat);
  const rights = createWritingRights(ground);
  const mayGreet = joined.peek().enterEvent?.enterWelcome?.welcomeUser ?? false;
  const notice = (value: Notice) => list.add({ content: { case: 'notice', value } });
  /** The numbers of what is known already, when it is fetched once more. */
  const heard = new Set<bigint>();
  function hear({ seq }: ChannelImMessageNotify) {
    if (seq) heard.add(seq);
    if (heard.size > MOST_KEPT) heard.delete(heard.values().next().value!);
  }

  function add(push: ChannelImMessageNotify) {
    // What was said in the moment in which the person came in is in the history, too. An own line waits for its push.
    if (heard.has(push.seq) && push.sender?.uid !== currentUserId.peek()) return;
    hear(push);
    const flies = push.message?.content.case === 'flyText';
    if (isLine(push) && !flies) list.add(convertImMessage(push, roles.roleOf));
  }
  on('channelImMessage', add);
  on('channelImMessageDeleted', ({ seqs }) => list.removeSaid(seqs));
  on('turnTableWinNotify', (value) => add(saidIn({ case: 'turnTableWinNotify', value })!));
  const isAsked = ({ sender }: ChampionSendGameIDRemind) =>
    list.lines.peek().some(({ content }) => content.case === 'idWanted' && content.value.sender?.uid === sender?.uid);
  on('championSendGameIdRemind', (value) => list.add({ content: { case: 'idWanted', value } }));
  on('channelGameCard', (value) => list.add({ content: { case: 'gameCard', value } }));
  on('censorRejectEvent', ({ cliMsgId, msgCheckSum }) => {
    list.markFailed(cliMsgId, msgCheckSum);
    showLocalizedToast('channel_send_msg_fail_by_censor');
  });
  on('channelOperateAdmin', ({ operation }) => {
    if (operation.case !== 'addAdmin' && operation.case !== 'addSuperAdmin') return;
    const about = operation.case === 'addAdmin' ? 'admin' : 'superAdmin';
    const { targetUid, targetName: nickname } = operation.value;
    if (targetUid === currentUserId.peek()) notice({ about });
    else if (roles.isOwner.peek()) notice({ about, nickname });
  });
  function tellTopic(topic: string) {
    if (topic && info.kind.peek() !== 'game') list.add({ content: { case: 'topic', value: topic } });
  }
  on('channelOnlineEvent', ({ event }) => {
    const isMe = (uid: bigint) => uid === currentUserId.peek();
    if (event.case === 'enter' && !isMe(event.value.uid)) {
      list.add({ content: event });
      const { uid, username: nickname, enterWelcome } = event.value;
      // Whoever heard of their coming a moment ago has seen the face they had before their own picture arrived.
      if (enterWelcome?.firstEnter) showNewAvatar('user', uid, 'first');
      if (enterWelcome?.firstEnter && mayGreet) list.add({ content: { case: 'newcomer', value: { uid, nickname } } });
    }
    if (event.case === 'kick' && !isMe(event.value.uid)) list.add({ content: event });
    if (event.case === 'updateTopic') tellTopic(event.value.topic || event.value.topicContent);
    if (event.case === 'closeToTalk') {
      const isClosed = event.value.closeToTalk === CloseToTalk.NOT_ALLOWED;
      if (isClosed) list.clear();
      notice({ about: isClosed ? 'chatClosed' : 'chatOpened' });
    }
    if (event.case === 'prohibitionOfFigure') {
      notice({ about: event.value.prohibitionOfFigure ? 'picturesForbidden' : 'picturesAllowed' });
    }
  });

  /** The room greets whoever comes in, below what was said before. */
  function greet() {
    list.putWelcome();
    tellTopic(info.topic.peek());
  }

  /** Asks for what was said while nothing could be pushed: before the person came, or while the connection was lost. */
  async function fetchMissed(): Promise<ChannelMessage[]> {
    const history = await readHistory(channelId, scope.signal);
    const deleted = history.flatMap(({ deleted }) => deleted ?? []);
    if (deleted.length) list.removeSaid(deleted);
    return history.flatMap(({ said, idWanted }): ChannelMessage[] => {
      if (idWanted) return isAsked(idWanted) ? [] : [{ content: { case: 'idWanted', value: idWanted } }];
      if (!said || !isLine(said) || heard.has(said.seq)) return [];
      hear(said);
      const { content } = said.message ?? {};
      if (content?.case === 'gifEmoji') content.value.needPlay = false;
      return [convertImMessage(said, roles.roleOf)];
    });
  }

  async function start() {
    try {
      list.addEarlier(await fetchMissed());
    } catch (error) {
      logWarn('channel_live_manager', 'no earlier messages', error);
    }
    if (scope.ended) return;
    greet();
    let wasSilenced = false;
    watch(scope, () => {
      if (rights.isSilenced.value === wasSilenced) return;
      wasSilenced = rights.isSilenced.value;
      untracked(() => notice({ about: wasSilenced ? 'silenced' : 'unsilenced' }));
    });
    watch(scope, () => {
      // Known a moment after the start of the app.
      if (vipState.value.enabled && takeVipNotice()) untracked(() => list.add({ content: { case: 'vipNotice' } }));
    });
  }
  const started = start();
  whenHeard(async () => {
    await started;
    for (const message of await fetchMissed()) list.add(message);
  });

  return {
    ...list,
    ...createSending(ground, list),
    ...rights,
    notice,
    /** Deletes what somebody has said for everybody, or all that they have said. */
    async deleteSaid(seq: bigint, allOfSender = false): Promise<void> {
      await unaryCall(Channel.method.deleteImMessage, { channelId, seq, allOfSender });
    },
    /** Puts a line there as if somebody had just said it. */
    hear: add,
  };
}

export type Chat = ReturnType<typeof createChat>;
