/*
 * Shows the equipped quick chats as a grid of buttons, each of which sends its item into the room.
 * The list is a signal shared with the settings page, so a change made there redraws the grid too.
 * An item with a sound shows the sound's name, any other its picture.
 */
import { useEffect } from 'preact/hooks';
import { lookupMessage } from '#l10n';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { imageOf, keyOf, soundOf } from './catalogue';
import { equipped, loadToEquip } from './equipped';
import type { RoomQuickChats } from './quickChats';
import { SoundButton } from './SoundButton';

interface GridProps {
  quickChats: RoomQuickChats;
  fromBall?: boolean;
}

/** What the person has at hand, each sent into the room with one tap. */
export function QuickChatGrid({ quickChats, fromBall }: GridProps) {
  // An effect may return nothing but a cleanup function, so `void` drops the promise.
  useEffect(() => void loadToEquip(), []);
  // Reading the signal here subscribes the component, so the grid takes the place of this text
  // once items arrive.
  if (!equipped.value.length) return <p class="text-ink-quiet text-xs">{lookupMessage('quick_chat_no_equipped_tips')}</p>;
  return (
    <div class="grid grid-cols-3 gap-2">
      {equipped.value.map((item) => {
        const voice = soundOf(item);
        return (
          <SoundButton
            key={keyOf(item)}
            isPlaying={quickChats.playing.value === keyOf(item)}
            label={voice ? undefined : lookupMessage('my_photo')}
            onPress={() => quickChats.send(item, { fromBall })}
          >
            {voice ? (
              <span dir="auto" class="line-clamp-2">
                {voice.voiceName}
              </span>
            ) : (
              <NetworkImageView address={imageOf(item)} fit="contain" class="size-9" />
            )}
          </SoundButton>
        );
      })}
    </div>
  );
}
