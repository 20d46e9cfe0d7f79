/*
 * Draws the bar for writing while room.input.open holds a panel name, and sends what was written
 * through room.chat. The text, the open panel and the person to mention live in room.input, so
 * other parts of the room can set them and the text outlasts the bar. The panel and the focus
 * steer each other: choosing 'keyboard' focuses the field, and focusing the field chooses
 * 'keyboard'.
 */
import { useSignal, useSignalEffect } from '@preact/signals';
import { useEffect, useLayoutEffect, useRef, useState } from 'preact/hooks';
import { mentionTag, parseMentions } from '#core/mentions';
import { mayAsVip } from '#features/people/vip';
import { lookupMessage } from '#l10n';
import { showLocalizedToast, showRequestError } from '#ui/overlay';
import { partOnDemand } from '#ui/partOnDemand';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { BubbleBox } from '#ui/tell/BubbleBox';
import { RichTextField, type RichTextHandle } from '#ui/write/RichTextField';
import type { Room } from '../room';
import { sendPictureTo } from './sendPicture';

const LONGEST = 200;
const EmojiPanel = partOnDemand(() => import('../emojis/EmojiPanel'), <div class="h-72" />);
const SeatEmojiPanel = partOnDemand(() => import('../emojis/SeatEmojiPanel'), <div class="h-70" />);

/** The bar for writing in the room's chat, over the bottom of the room while it is open. */
export const ChatInput = ({ room }: { room: Room }) => (room.input.open.value ? <OpenInput room={room} /> : null);

function OpenInput({ room }: { room: Room }) {
  const { chat, input } = room;
  const { text } = input;
  // Local to the open bar, unlike the text: closing the bar unmounts it, and the next one starts
  // with the costly mode off.
  const isFlying = useSignal(false);
  const field = useRef<RichTextHandle>(null);
  const bar = useRef<HTMLDivElement>(null);
  // The initializer runs in the first render, before the effect below moves the focus into the
  // field, so this is still the element that had it before the bar.
  const [opener] = useState(() => document.activeElement as HTMLElement | null);
  const panel = input.open.value;

  useLayoutEffect(() => {
    const { current: own } = bar;
    return () => {
      // Asked while the bar is still in the document, since removing a focused element drops the
      // focus to the body. If the focus has already gone elsewhere, it isn't pulled back.
      if (own?.contains(document.activeElement)) opener?.focus({ preventScroll: true });
    };
  }, []);
  // Focusing sets open to 'keyboard' again through onFocusIn, but an unchanged signal value tells
  // nobody, so this doesn't loop.
  useEffect(() => {
    if (panel === 'keyboard') field.current?.focus();
  }, [panel]);
  useSignalEffect(() => {
    // peek() keeps a change of panel from running this again. The seat emojis may stay open in a
    // closed chat, which is why send() asks isOpenToMe once more.
    if (!chat.isOpenToMe.value && input.open.peek() !== 'seatEmojis') input.close();
  });
  useSignalEffect(() => {
    const person = input.mentioned.value;
    if (!person) return;
    // Cleared at once, so that the same person can be mentioned twice in a row. The write runs the
    // effect again, and the check above ends that second run.
    input.mentioned.value = undefined;
    // What is written already stays, but for a name that the person thought better of.
    if (parseMentions(text.peek()).every((piece) => typeof piece !== 'string' || !piece.trim())) text.value = '';
    // "hi" ends in a visible character and gets a space before the tag; an empty text or "hi "
    // gets none. With peek() typing doesn't run the effect.
    const gap = /\S$/.test(text.peek()) ? ' ' : '';
    // Once the field shows that, so that the caret ends up behind the name.
    queueMicrotask(() => field.current?.insert(`${gap}${mentionTag(person.uid, person.name)} `));
  });

  async function send() {
    // Blanks alone count as nothing, and the field is left as it is.
    const written = text.value.trim();
    if (!written) return;
    if (!chat.isOpenToMe.peek()) {
      input.close();
      return showLocalizedToast('channel_forbid_send_msg_toast');
    }
    // Read before the reset below, as both the request and the way back after a failure need it.
    const flying = isFlying.value;
    const mentions = parseMentions(written).some((piece) => typeof piece !== 'string');
    // Refused before the text is cleared, so the person can take out the mention or turn the
    // flying mode off and send again.
    if (flying && mentions) return showLocalizedToast('channel_chat_message_at_not_send');
    // Ready for the next line, which costs nothing unless the person says so again.
    text.value = '';
    isFlying.value = false;
    // Focusing while the emojis are open would swap them for the keyboard through onFocusIn, so
    // the panel is asked first.
    if (input.open.peek() === 'keyboard') field.current?.focus();
    // The text is already cleared here, so a second Enter during the request finds nothing to send
    // and returns early. The failure is handled on the spot, because onEnter doesn't wait for the
    // promise.
    await chat.sendText(written, { flying }).catch((error) => {
      // Sent again as it is, it is said once, also where only the answer was lost.
      if (!text.value) {
        // Put back just where the field is still empty; a line begun meanwhile stays, and the
        // error alone is shown.
        text.value = written;
        isFlying.value = flying;
        if (input.open.peek() === 'keyboard') field.current?.focus();
      }
      showRequestError(error);
    });
  }

  async function sendPicture() {
    input.close();
    await sendPictureTo(room);
  }

  const isWorkRoom = room.info.has('gameRanks');
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: "Escape" is a second way beside a tap on the room
    <div ref={bar} class="absolute inset-0 flex flex-col" onKeyDown={({ key }) => key === 'Escape' && input.close()}>
      <button type="button" tabIndex={-1} aria-hidden class="flex-1" onClick={input.close} />
      {isFlying.value && (
        <div class="mx-2 w-fit">
          <BubbleBox arrowAt={17}>
            {lookupMessage('channel_send_fly_message_rules', { coins: mayAsVip('flyMessage') ? 50 : 100 })}
          </BubbleBox>
        </div>
      )}
      <div class="rounded-t-card bg-panel pb-[env(safe-area-inset-bottom)]">
        <div class="flex items-end gap-3 px-3 py-2">
          <CompactIconButton
            label={lookupMessage('bullet_screen')}
            pressed={isFlying.value}
            class="mb-2.5"
            onPress={() => {
              isFlying.value = !isFlying.value;
              if (panel === 'keyboard') field.current?.focus();
            }}
          >
            <Picture
              name={isFlying.value ? 'assets/channel/ic_fly_msg_logo_pressed.webp' : 'assets/channel/ic_fly_msg_logo_unpressed.webp'}
              class="size-6"
            />
          </CompactIconButton>
          <div class="min-w-0 flex-1" onFocusIn={() => (input.open.value = 'keyboard')}>
            <RichTextField
              value={text}
              parse={parseMentions}
              label={lookupMessage('channel_input_hit_text')}
              hint={lookupMessage('channel_input_hit_text')}
              maxLength={LONGEST}
              onLimit={() => showLocalizedToast('im_input_limit')}
              onEnter={() => void send()}
              handle={field}
              class={`max-h-20 text-sm ${isFlying.value ? 'caret-gift' : 'caret-violet'}`}
            />
          </div>
          <CompactIconButton
            label={lookupMessage('control_emoji')}
            class="mb-2.5"
            onPress={() => {
              // Going to 'keyboard' needs no focus call here, since the effect on panel makes it.
              // From 'seatEmojis' the button leads to 'emojis'.
              input.open.value = panel === 'emojis' ? 'keyboard' : 'emojis';
            }}
          >
            <Picture
              name={panel === 'emojis' ? 'assets/input/im_keyboard_selected_white.webp' : 'assets/input/im_expression_nor_white.webp'}
              class="size-6"
            />
          </CompactIconButton>
          <CompactIconButton label={lookupMessage('my_photo')} class="mb-2.5" onPress={sendPicture}>
            <Picture
              name={isWorkRoom ? 'assets/im/dark/im_picture_nor_white.webp' : 'assets/channel/ic_picture_noble.webp'}
              class="size-6"
            />
          </CompactIconButton>
          <CompactIconButton label={lookupMessage('send')} class="mb-2.5" disabled={!text.value} onPress={send}>
            <Picture
              name={text.value ? 'assets/input/channel_room_send_selected_blue.png' : 'assets/input/channel_room_send_selected_white.png'}
              class="size-6"
            />
          </CompactIconButton>
        </div>
        {panel === 'seatEmojis' && <SeatEmojiPanel room={room} onSent={input.close} />}
        {panel === 'emojis' && (
          <EmojiPanel
            room={room}
            onEmoji={(emoji) => field.current?.insert(emoji, 'beside')}
            onDelete={text.value ? () => field.current?.deleteBack() : undefined}
          />
        )}
      </div>
    </div>
  );
}
