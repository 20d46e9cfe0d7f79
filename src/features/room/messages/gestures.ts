import { currentUserId } from '#core/session';
import { lookupMessage } from '#l10n';
import { GameType } from '#proto/channel/joining_pb';
import { type SheetAction, showActionSheet, showRequestError } from '#ui/overlay';
import { copyToClipboard } from '#ui/tell/copyToClipboard';
import { openUserCard } from '../card/openUserCard';
import { recommendBall } from '../guides/ball';
import type { Room } from '../room';

const LONG_PRESS_MS = 500;
/** How that game numbers its players */
const PLAYER_NUMBER = /^\d{5,12}$/;

/** Marks what stands for a person: a tap shows who it is, a long press mentions them. */
export const personMark = (uid: bigint, name: string) => ({ 'data-uid': String(uid), 'data-name': name });

/** Marks a line that somebody has said: who looks after the room can delete it. */
export const saidMark = (seq: bigint, { uid, nickname }: { uid: bigint; nickname: string }) => ({
  'data-said': String(seq),
  'data-by': String(uid),
  'data-by-name': nickname,
});

/**
 * What fingers do in the chat, heard once for all its lines: hundreds come and go, and each would need ears of its own.
 * A long press on what is marked with `data-copy` offers its text to be copied, and one on any line to delete it, to those
 * who may.
 */
export function createGestures(room: Room) {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let wasLong = false;
  /** How the finger came that still lies where it was */
  let held: Event | undefined;
  const find = ({ target }: Event, mark: string) => (target as Element).closest<HTMLElement>(`[data-${mark}]`);
  function stop() {
    clearTimeout(timer);
    held = undefined;
  }
  function hold() {
    const event = held;
    stop();
    if (!event) return;
    wasLong = true;
    press(event);
  }

  async function copy(text: string) {
    const isPlayer = PLAYER_NUMBER.test(text.trim()) && room.info.game.peek() === GameType.GAME_MLBB;
    if ((await copyToClipboard(text)) && isPlayer) await recommendBall(room);
  }

  function press(event: Event) {
    const person = find(event, 'uid');
    if (person) return room.input.mention(BigInt(person.dataset.uid!), person.dataset.name!);
    // biome-ignore lint/performance/useDomNodeTextContent: copied as it is read, with its line breaks
    const text = find(event, 'copy')?.innerText;
    const actions = text ? [{ label: lookupMessage('channel_msg_clip'), action: () => copy(text) }] : [];
    const all = [...actions, ...deletions(find(event, 'said')?.dataset)];
    if (all.length) void showActionSheet(all, { label: 'channel_msg_long_click_dialog_title', inRoom: true });
  }

  function deletions({ said, by, byName: nickname = '' }: DOMStringMap = {}): SheetAction[] {
    if (!said || !by || !room.roles.isManager.peek()) return [];
    const isOwn = BigInt(by) === currentUserId.peek();
    if (!isOwn && !room.roles.ranksOver(BigInt(by))) return [];
    const remove = (all?: boolean) => () => room.chat.deleteSaid(BigInt(said), all).catch(showRequestError);
    return [
      { label: lookupMessage('my_delete'), danger: true, action: remove() },
      ...(isOwn ? [] : [{ label: lookupMessage('room_delete_all_said', { nickname }), danger: true, action: remove(true) }]),
    ];
  }

  return {
    onPointerDown(event: Event) {
      stop();
      wasLong = false;
      held = event;
      timer = setTimeout(hold, LONG_PRESS_MS);
    },
    /** A busy phone may hear of the finger only when it has gone. */
    onPointerUp({ timeStamp }: Event) {
      if (held && timeStamp - held.timeStamp >= LONG_PRESS_MS) hold();
      else stop();
    },
    onPointerCancel: stop,
    onPointerMove: (event: PointerEvent) => (event.movementX || event.movementY) && stop(),
    /** What a long press has opened isn't also tapped by letting go. The keyboard counts no clicks. */
    onClickCapture(event: MouseEvent) {
      if (!wasLong || !event.detail) return;
      event.preventDefault();
      event.stopPropagation();
    },
    onContextMenu: (event: Event) => event.preventDefault(),
    onClick(event: Event) {
      const isLink = (event.target as Element).closest('a') !== null;
      const uid = find(event, 'uid')?.dataset.uid ?? (isLink ? undefined : find(event, 'about')?.dataset.about);
      if (uid) void openUserCard(room, BigInt(uid));
    },
  };
}
