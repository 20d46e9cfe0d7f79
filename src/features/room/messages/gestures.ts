import { lookupMessage } from '#l10n';
import { GameType } from '#proto/channel/joining_pb';
import { copyToClipboard } from '#ui/copyToClipboard';
import { showActionSheet } from '#ui/overlay';
import { openUserCard } from '../card/openUserCard';
import { recommendBall } from '../guides/ball';
import type { Room } from '../room';

const LONG_PRESS_MS = 500;
/** How that game numbers its players */
const PLAYER_NUMBER = /^\d{5,12}$/;

/** Marks what stands for a person: a tap shows who it is, a long press mentions them. */
export const personMark = (uid: bigint, name: string) => ({ 'data-uid': String(uid), 'data-name': name });

/**
 * What fingers do in the chat, heard once for all its lines: hundreds come and go, and each would need ears of its own.
 * A long press on what is marked with `data-copy` offers its text to be copied.
 */
export function createGestures(room: Room) {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let wasLong = false;
  const find = ({ target }: Event, mark: string) => (target as Element).closest<HTMLElement>(`[data-${mark}]`);
  const stop = () => clearTimeout(timer);

  async function copy(text: string) {
    const isPlayer = PLAYER_NUMBER.test(text.trim()) && room.info.game.peek() === GameType.GAME_MLBB;
    if ((await copyToClipboard(text)) && isPlayer) await recommendBall(room);
  }

  function press(event: Event) {
    const person = find(event, 'uid');
    if (person) return room.input.mention(BigInt(person.dataset.uid!), person.dataset.name!);
    // biome-ignore lint/performance/useDomNodeTextContent: copied as it is read, with its line breaks
    const text = find(event, 'copy')?.innerText;
    if (text) void showActionSheet([{ label: lookupMessage('channel_msg_clip'), action: () => copy(text) }], { inRoom: true });
  }

  return {
    onPointerDown(event: Event) {
      stop();
      wasLong = false;
      timer = setTimeout(() => {
        wasLong = true;
        press(event);
      }, LONG_PRESS_MS);
    },
    onPointerUp: stop,
    onPointerCancel: stop,
    onPointerMove: (event: PointerEvent) => (event.movementX || event.movementY) && stop(),
    onContextMenu: (event: Event) => event.preventDefault(),
    onClick(event: Event) {
      const person = find(event, 'uid');
      if (person && !wasLong) void openUserCard(room, BigInt(person.dataset.uid!));
    },
  };
}
