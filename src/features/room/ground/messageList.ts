import { type ReadonlySignal, signal } from '@preact/signals';
import { countLoad, noteQueue } from '#core/roomLoad';
import { currentUserId } from '#core/session';
import type { Beat } from './beat';
import type { ChannelMessage, ChatLine, LuckyGift, MessageContent } from './message';

const LONGEST = 300;

/** So many new lines push all others out of sight. Within this time no more are shown, for nobody could read them. */
const SCREENFUL = 6;
const READING_MS = 800;

const isSameText = (one: Uint8Array = new Uint8Array(), other: Uint8Array = new Uint8Array()) =>
  one.length === other.length && one.every((byte, index) => byte === other[index]);

const isSameGift = (one: LuckyGift, other: LuckyGift) =>
  one.batch === other.batch &&
  one.sender.uid === other.sender.uid &&
  one.receiver.uid === other.receiver.uid &&
  one.gift.id === other.gift.id;

/** The lines of a room's chat, oldest first. However many come at once, the screen is told in the room's beat. */
export function createMessageList(beat: Beat) {
  const lines = signal<readonly ChatLine[]>([]);
  const deleted = signal<ReadonlySet<bigint>>(new Set());
  let newest: ChatLine[] = [];
  let lastKey = 0;
  let toldKey = 0;
  /** When the present time for reading began, and the last line before it */
  let reading = { since: Number.NEGATIVE_INFINITY, after: 0 };
  let later: ReturnType<typeof setTimeout> | undefined;

  function tell() {
    const now = performance.now();
    const rest = reading.since + READING_MS - now;
    clearTimeout(later);
    if (rest <= 0) reading = { since: now, after: toldKey };
    else if (lastKey - reading.after > SCREENFUL) {
      later = setTimeout(show, rest);
      return;
    }
    toldKey = lastKey;
    lines.value = newest;
  }
  const show = () => beat(tell);
  /** For what the person does or has come for, not for what rushes by */
  function showAtOnce() {
    reading.since = Number.NEGATIVE_INFINITY;
    show();
  }

  /** What was missed at first can come after lines that were said later: it stands above them. */
  function placeFor({ seq }: ChannelMessage): number {
    const latest = newest.findLast((line) => line.seq)?.seq ?? 0n;
    return seq && seq < latest ? newest.findIndex((line) => line.seq && line.seq > seq) : newest.length;
  }

  function put(message: ChannelMessage): void {
    const all = newest.toSpliced(placeFor(message), 0, { ...message, key: ++lastKey });
    const surplus = Math.max(0, all.length - LONGEST);
    newest = all.slice(surplus);
    countLoad('msgTrim', surplus);
    noteQueue('msgList', newest.length);
  }

  function replace(line: ChatLine, changes: Partial<ChannelMessage>) {
    newest = newest.map((one) => (one === line ? { ...one, ...changes } : one));
  }

  /** The service sends an own message back with all others: it takes the place of the one that waits. */
  function confirm({ clientId, checksum, sender }: ChannelMessage): void {
    if (!clientId || sender?.uid !== currentUserId.peek()) return;
    newest = newest.filter((line) => !(line.state && line.clientId === clientId && isSameText(line.checksum, checksum)));
  }

  function mergeLuckyGift({ content }: ChannelMessage): boolean {
    if (content.case !== 'luckyGift') return false;
    const { value: gift } = content;
    const earlier = newest.findLast((line) => line.content.case === 'luckyGift' && isSameGift(line.content.value, gift));
    if (earlier?.content.case !== 'luckyGift') return false;
    const { count, rewardTimes } = earlier.content.value;
    const value = { ...gift, count: count + gift.count, rewardTimes: rewardTimes + gift.rewardTimes };
    if (lines.peek() !== newest) countLoad('luckyNotifyFlush');
    replace(earlier, { content: { case: 'luckyGift', value } });
    return true;
  }

  function add(message: ChannelMessage): void {
    if (!message.state) confirm(message);
    if (!mergeLuckyGift(message)) put(message);
    if (message.state) showAtOnce();
    else show();
  }

  return {
    lines,
    /** The numbers of what has been deleted since the person came: it goes from all that still shows it. */
    deleted: deleted as ReadonlySignal<ReadonlySet<bigint>>,
    add,
    /** Puts what was said before the person came in above all that is there. */
    addEarlier(messages: readonly ChannelMessage[]) {
      // What was said in the very moment in which the person came in is heard, too.
      const isHere = ({ clientId, sender }: ChannelMessage) =>
        Boolean(clientId) && newest.some((line) => !line.state && line.clientId === clientId && line.sender?.uid === sender?.uid);
      const earlier = messages.filter((message) => !isHere(message)).map((message) => ({ ...message, key: ++lastKey }));
      newest = [...earlier, ...newest].slice(-LONGEST);
      showAtOnce();
    },
    /** Takes everything away. What waits to be confirmed comes back with its confirmation. */
    clear() {
      newest = [];
      showAtOnce();
    },
    /** Takes away all lines of one kind. */
    remove(kind: MessageContent['case']) {
      newest = newest.filter(({ content }) => content.case !== kind);
      show();
    },
    /** Takes away what was deleted for everybody. */
    removeSaid(seqs: readonly bigint[]) {
      deleted.value = new Set([...deleted.peek(), ...seqs]);
      newest = newest.filter(({ seq }) => !seq || !seqs.includes(seq));
      showAtOnce();
    },
    /** There is one welcome at most: a later one takes its place. */
    putWelcome() {
      if (newest.some(({ content }) => content.case === 'welcome')) return;
      put({ content: { case: 'welcome' } });
      show();
    },
    /** The own message could not be sent, or was refused later. */
    markFailed(clientId: bigint, checksum?: Uint8Array): void {
      const line = newest.find((one) => one.state && one.clientId === clientId);
      if (!line || (checksum && !isSameText(line.checksum, checksum))) return;
      replace(line, { state: 'failed' });
      show();
    },
  };
}

export type MessageList = ReturnType<typeof createMessageList>;
