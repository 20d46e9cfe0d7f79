/*
 * Offers the ways into the chat where it is small or has given its place to a game. ChatPill goes
 * straight to the bar for writing, while NewsPill and UnfoldChat open the sheet from
 * openChatSheet, which holds the full lines, pictures, the two games and a button that leads on to
 * that same bar. NewsPill also uses the promise of the sheet to know when to move its read mark.
 * What counts as read is kept in the pill itself, so it starts afresh whenever the pill is
 * mounted.
 */
import { useSignal } from '@preact/signals';
import { lookupMessage } from '#l10n';
import { showSheet } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { CountBadge } from '#ui/tell/badges';
import { SpokenNews } from '#ui/tell/SpokenNews';
import type { Room } from '../room';
import { ChatLines } from './ChatLines';
import { play } from './play';
import { spokenLine } from './spokenLine';

/**
 * Shared by both pills and the writing button in the sheet; each adds its own text colour and
 * overflow.
 */
const look = 'pressable h-9 min-w-11 flex-1 rounded-full bg-white/10 px-3 text-start text-sm';

/** Opens the bar for writing. */
export const ChatPill = ({ room }: { room: Room }) => (
  <button
    type="button"
    aria-label={`${lookupMessage('channel_input_say_hi')} ${lookupMessage('channel_input_hit_text')}`}
    class={`${look} overflow-hidden whitespace-nowrap text-white/80`}
    onClick={() => room.input.show()}
  >
    {lookupMessage('channel_input_say_hi')}
  </button>
);

/** Where a game has the place of the chat: how much was written since the person last read it, and the way there. */
export function NewsPill({ room }: { room: Room }) {
  const { lines } = room.chat;
  // Lines that are there when the pill appears count as read. An empty chat gives 0, so the mark
  // relies on keys above 0 that grow from line to line.
  const read = useSignal(lines.peek().at(-1)?.key ?? 0);
  // Runs from handlers and takes the newest key at that moment, not the one from the last drawing.
  const markRead = () => {
    read.value = lines.peek().at(-1)?.key ?? 0;
  };
  // Lines without a sender are left out, except for 'localizableHtmlString'. With the mark at 12
  // and keys 12, 13 and 14, where 13 is a senderless notice, the count is 1. Reading lines.value
  // here draws the pill again as lines arrive.
  const news = lines.value.filter(
    ({ key, sender, content }) => (sender || content.case === 'localizableHtmlString') && key > read.value,
  ).length;
  // Without news the label is undefined, so the visible words name the button.
  return (
    <button
      type="button"
      aria-label={news ? lookupMessage('room_new_messages', { n: news }) : undefined}
      class={`${look} flex items-center gap-1.5 text-white/80 @max-[340px]:gap-0.5 @max-[340px]:px-2`}
      onClick={() => {
        // Marked twice: now, so that the badge goes at once, and again when the sheet's promise
        // resolves, for the lines that came in between.
        markRead();
        void openChatSheet(room).then(markRead);
      }}
    >
      <span class="min-w-0 flex-1 overflow-hidden whitespace-nowrap">
        {news > 0 && <CountBadge count={news} class="me-1.5 bg-white/30" />}
        {lookupMessage('channel_input_say_hi')}
      </span>
      <span class="h-3 w-px bg-white/20 @max-[340px]:hidden" />
      <Picture name="assets/channel/channel_up_arrow_white.png" class="size-4" />
    </button>
  );
}

/** At the upper edge of a small chat, beside the place of the golden beans: opens the whole. */
export const UnfoldChat = ({ room }: { room: Room }) => (
  <CompactIconButton
    label={lookupMessage('channel_message')}
    class="absolute! inset-e-18 top-2 size-6 rounded-sm! bg-white/20"
    onPress={() => openChatSheet(room)}
  >
    <Picture name="assets/channel/channel_up_arrow_white.png" class="size-4" />
  </CompactIconButton>
);

/** The whole chat over the lower half of the room. */
export const openChatSheet = (room: Room): Promise<void> =>
  showSheet(
    (sheet) => (
      <div class="flex h-full flex-col gap-2 pb-3">
        <ChatLines room={room} class="flex-1" />
        {/* The room beneath says nothing as long as the sheet is open. */}
        <SpokenNews items={room.chat.lines} wordsOf={spokenLine} />
        <div class="flex items-center gap-2 px-4">
          <CompactIconButton label={lookupMessage('my_photo')} onPress={async () => (await import('./sendPicture')).sendPictureTo(room)}>
            <Picture name="assets/channel/ic_32_room_pic.webp" class="size-6" />
          </CompactIconButton>
          <button
            type="button"
            class={`${look} truncate text-white/80`}
            onClick={() => {
              // The bar for writing is drawn in the room and not in the sheet, so the sheet goes
              // first.
              sheet.close();
              room.input.show();
            }}
          >
            {lookupMessage('channel_input_say_hi')}
          </button>
          <CompactIconButton label={lookupMessage('channel_gif_emoji_title1')} onPress={() => play(room, 'dice')}>
            <Picture name="assets/channel/ic_32_room_dice.webp" class="size-6" />
          </CompactIconButton>
          <CompactIconButton label={lookupMessage('channel_gif_emoji_title2')} onPress={() => play(room, 'hands')}>
            <Picture name="assets/channel/ic_32_room_mora.webp" class="size-6" />
          </CompactIconButton>
        </div>
      </div>
    ),
    { label: 'tab_message', name: 'ChannelMsgListDialogWidget', inRoom: true, dimmed: false, height: Math.max(innerHeight / 2, 300) },
  );
