/*
 * Draws the buttons of a room's bottom bar: chats, gifts, sound and microphone. All four share
 * `BarButton`, which lays a dot or a number over the picture. Each reads its state from signals
 * while rendering, so it redraws when the room changes, and its handler acts on the room or opens
 * something over it. Two of them also hand their place on the screen to a hint that points at
 * them.
 */
import { useSignalEffect } from '@preact/signals';
import type { ComponentChildren } from 'preact';
import { useEffect, useRef } from 'preact/hooks';
import { performanceTier } from '#core/performance';
import { openChatsInRoom } from '#features/chat';
import { greetingEntrance, hintAtNewcomers } from '#features/chat/greetings/greetings';
import { peerIdOf, receivedGreetings, unreadTotal } from '#features/chat/list/chatList';
import { hintAtBackpack, openGifts } from '#features/gifts/offers/backpackHint';
import { lookupMessage } from '#l10n';
import { lacksSound } from '#platform/audio-room/lacksSound';
import { showLocalizedToast } from '#ui/overlay';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { CountBadge, RedDot } from '#ui/tell/badges';
import type { Room } from '../room';
import { giftMark } from './newMarks';

interface BarButtonProps {
  label: string;
  picture: PictureName;
  pressed?: boolean;
  /** Draws the person's eye to what they haven't opened yet. */
  isNew?: boolean;
  /** How much waits there */
  count?: number;
  onPress: () => unknown;
  /** Instead of the picture */
  children?: ComponentChildren;
}

/**
 * Without `children` the picture is shown. The number lies outside the button and over its corner;
 * with pointer events off, a tap on it still reaches the button. A count of 0 shows no badge.
 */
export const BarButton = ({ label, picture, pressed, isNew, count = 0, onPress, children }: BarButtonProps) => (
  <span class="relative flex">
    <CompactIconButton label={label} pressed={pressed} onPress={onPress}>
      {children ?? <Picture name={picture} class="size-9" />}
      {isNew && <RedDot size={8} class="absolute inset-e-0 top-0" />}
    </CompactIconButton>
    {count > 0 && (
      <span class="pointer-events-none absolute inset-e-0 -top-1 flex">
        <CountBadge count={count} class="text-2xs!" />
      </span>
    )}
  </span>
);

/** Private chats, over the room. When a stranger has said hello, their face stands there. */
export function ChatsButton() {
  const place = useRef<HTMLSpanElement>(null);
  useSignalEffect(() => {
    // The place is passed as a function, so the element is looked up when the hint needs it. The
    // effect runs again whenever `greetingEntrance` changes.
    if (greetingEntrance.value?.showEnter) void hintAtNewcomers(() => place.current);
  });
  // Takes the first greeting with something unread. Without one it is undefined, and so are the
  // button's children. That matters: `children ??` falls back to the picture for undefined, but
  // not for `false`.
  const [greeting] = receivedGreetings.value.filter(({ unreadCount }) => unreadCount > 0);
  return (
    <span ref={place} class="flex">
      <BarButton
        label={lookupMessage('message_sub_tab_title_message')}
        picture="assets/channel/ic_36_room_message_new.png"
        count={unreadTotal.value}
        onPress={() => void openChatsInRoom()}
      >
        {greeting && (
          <span class="relative">
            <AvatarImage uid={peerIdOf(greeting)} size={36} class="block rounded-full" />
            <Picture name="assets/channel/channel_say_hi_new_msg_tips.webp" class="absolute inset-e-0 bottom-0 size-4" />
          </span>
        )}
      </BarButton>
    </span>
  );
}

/** The way to the gifts. It draws the eye until the person has found it. */
export function GiftButton({ room }: { room: Room }) {
  const place = useRef<HTMLSpanElement>(null);
  // What `hintAtBackpack` returns becomes the clean-up of the effect, which runs when the room
  // changes or the button goes.
  useEffect(() => hintAtBackpack(room, () => place.current), [room]);
  // Devices of the low performance tier get the dot but keep the still picture.
  const isNew = giftMark.isDue();
  return (
    <span ref={place} class="flex">
      <BarButton
        label={lookupMessage('present_tab_gift')}
        picture={isNew && performanceTier.value !== 'low' ? 'assets/present/send_gif.gif' : 'assets/channel/ic_36_room_gift.webp'}
        isNew={isNew}
        onPress={() => {
          giftMark.clear();
          openGifts(room);
        }}
      />
    </span>
  );
}

/** Silences the room on this device alone. */
export function SoundButton({ room: { isSoundOff } }: { room: Room }) {
  // On a device that lacks sound the button looks switched off whatever the room's own signal
  // says.
  const isOff = isSoundOff.value || lacksSound;
  return (
    <BarButton
      label={lookupMessage('channel_voice_setting_dialog_speaker')}
      pressed={!isOff}
      picture={isOff ? 'assets/channel/channel_live_bottom_voice_off_new.png' : 'assets/channel/channel_live_bottom_voice_on_new.png'}
      onPress={() => {
        // Returns before the switch, so the signal isn't changed on a device that couldn't follow
        // it.
        if (lacksSound) return showLocalizedToast('live_sound_missing');
        // `isOff` is the state at the last render, so its opposite is the new one: if it was true,
        // the signal becomes false and the toast says 'room_sound_on'.
        isSoundOff.value = !isOff;
        showLocalizedToast(isOff ? 'room_sound_on' : 'room_sound_off');
      }}
    />
  );
}

/** Only for those who sit on a seat. */
export function MicrophoneButton({ room: { seats, microphone, roles } }: { room: Room }) {
  // The handler below relies on this: it takes the seat with `!` because the button exists for
  // seated people alone.
  if (!seats.mine.value) return null;
  const isOff = !microphone.isOpen.value;
  return (
    <BarButton
      label={lookupMessage('channel_voice_setting_microphone_volume')}
      pressed={!isOff}
      picture={isOff ? 'assets/channel/channel_live_bottom_mic_off_new.png' : 'assets/channel/channel_live_bottom_mic_on_new.png'}
      onPress={async () => {
        const { micId } = seats.mine.peek()!;
        // Nobody stands above the owner to open a muted seat for them.
        if (microphone.isSeatMuted.peek() && roles.isOwner.peek()) await seats.restore(micId);
        // Asked anew, because `restore` may just have opened the owner's seat. Anybody else on a
        // muted seat stops here.
        if (microphone.isSeatMuted.peek()) return showLocalizedToast('channel_mute_mic_success_toast');
        // The argument says whether to mute: with an open microphone `isOff` is false and `true`
        // is passed. If the change isn't accepted, no toast claims it.
        if (!microphone.setSelfMute(!isOff)) return;
        showLocalizedToast(isOff ? 'self_microphone_on' : 'self_microphone_off');
      }}
    />
  );
}
