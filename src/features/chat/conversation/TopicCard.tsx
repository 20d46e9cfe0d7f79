/*
 * Suggests a few opening lines while a conversation is still empty of anything said, and sends the
 * one that is tapped. An effect fetches the lines once they are wanted, and the signal first marks
 * where in that list the visible ones begin. The refresh button only moves this mark, so no new
 * request is made.
 */
import { useSignal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import { contactOf } from '#features/contacts';
import { lookupMessage } from '#l10n';
import { Gender } from '#proto/core/enums_pb';
import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/press/TapGuard';
import { sendText } from '../sending/sendText';
import { kinds } from '../store/kinds';
import type { Conversation } from './conversation';
import { findOpeners } from './openers';

/**
 * Both the number of lines on view and the step that refresh takes, so that each press moves on by
 * a full set.
 */
const SHOWN = 2;

/** Two things to begin with, where nobody has said anything yet. Else there is little room, and something to answer. */
export function TopicCard({ chat, uid }: { chat: Conversation; uid: bigint }) {
  const openers = useSignal<readonly string[]>([]);
  const first = useSignal(0);
  // isSilent looks only at one's own messages and waits until they are loaded; the second check
  // adds those of the other person. Kinds that don't count as said leave the card in place.
  const isWanted = chat.isSilent.value && !chat.messages.value.some(({ kind }) => kinds[kind].isSaid);
  useEffect(() => {
    if (!isWanted) return;
    // peek reads the contact without subscribing the effect to it. An unknown contact doesn't hold
    // the lines back: they are asked for with an undefined gender.
    void findOpeners(contactOf(uid).peek()?.gender ?? Gender.GENDER_UNDEFINED, []).then((lines) => {
      openers.value = lines;
    });
  }, [isWanted]);
  const { length } = openers.value;
  if (!isWanted || !length) return null;
  const topics = Array.from({ length: Math.min(SHOWN, length) }, (_, place) => openers.value[(first.value + place) % length]!);
  return (
    <section class="mx-3 mb-2 flex shrink-0 flex-col gap-2 rounded-card bg-linear-to-b from-violet/30 to-violet/10 p-3">
      <header class="flex items-center gap-2 text-xs">
        <h3 class="min-w-0 flex-1 truncate">{lookupMessage('im_float_select_message_title')}</h3>
        <button
          type="button"
          class="pressable touch-target flex items-center gap-1 text-ink-quiet"
          onClick={() => {
            first.value = (first.value + SHOWN) % length;
          }}
        >
          <Picture name="assets/im/ic_refresh.webp" class="size-4" />
          {lookupMessage('im_float_select_message_refresh_btn')}
        </button>
      </header>
      {topics.map((topic) => (
        <TapGuard
          key={topic}
          class="flex min-h-10 items-center gap-2 rounded-chip bg-surface px-3 font-semibold text-2xs"
          onTap={() => sendText(chat, topic)}
        >
          <span dir="auto" class="min-w-0 flex-1 truncate">
            {topic}
          </span>
          <Picture name="assets/input/channel_room_send_selected_blue.png" class="size-4 rtl:-scale-x-100" />
        </TapGuard>
      ))}
    </section>
  );
}
