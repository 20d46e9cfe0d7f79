/*
 * Splits one string of emojis into a list when the module loads, and draws a button for each that
 * hands its emoji to the caller. The delete button appears only with `onDelete`; its row sticks to
 * the bottom and lets taps through to the emojis beneath, except on the button itself.
 */
import { lookupMessage } from '#l10n';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';

/**
 * Segments keep an emoji of several code points whole, such as ❤️ with its variation selector. The
 * filter drops repeats like the second 😌, because each emoji is also its button's key.
 */
const emojis = Array.from(
  new Intl.Segmenter().segment(
    '😀😄😁😆😅😂🤣😊😇🙂🙃😉😌😍🥰😘😗😋😛😜🤪😝🤑🤗🤭🤫🤔😐😏😒🙄😬😌😔😪😴😷🤒🤢🤮🤧🥵🥶🥴🤯🤠🥳😎🤓🧐😕😟🙁😮😲😳🥺😨😥😢😭😱😖😣😞😤😡🤬😈💀💩🤡👻👽🤖' +
      '😺😹😻🙈🙉🙊👋🤚✋🖖👌🤏✌️🤞🤟🤘🤙👈👉👆👇👍👎✊👊👏🙌🤲🤝🙏💪💋❤️🧡💛💚💙💜🖤💔💕💯💢💥💫💦🔥✨🌟⭐🌈☀️🌙🌸🌹🌻🍀🐶🐱🐼🐸🐥🦄' +
      '🍎🍉🍓🍕🍔🍟🍜🍣🍰🎂🍫🍿☕🍵🧋🍻🥂🎉🎊🎁🎈🏆🥇⚽🏀🎮🎯🎲🎤🎧🎸🎵🎶📷📞⏰✅❌❓❗💤👑💎💰🚀🚗🏠',
  ),
  ({ segment }) => segment,
).filter((emoji, index, all) => all.indexOf(emoji) === index);

interface EmojiGridProps {
  onEmoji: (emoji: string) => void;
  /** Takes back the last letter, where no keyboard does. */
  onDelete?: (() => void) | undefined;
  class?: string;
}

/** The emojis that can stand in any text. */
export const EmojiGrid = ({ onEmoji, onDelete, class: className = '' }: EmojiGridProps) => (
  <div class={`grid grid-cols-7 ${className}`}>
    {emojis.map((emoji) => (
      <button key={emoji} type="button" class="pressable grid h-11 place-items-center text-2xl" onClick={() => onEmoji(emoji)}>
        {emoji}
      </button>
    ))}
    {onDelete && (
      <div class="pointer-events-none sticky bottom-2 col-span-full flex justify-end pe-3">
        <CompactIconButton
          label={lookupMessage('my_delete')}
          class="pointer-events-auto size-11 bg-surface shadow-float"
          onPress={onDelete}
        >
          <Picture name="assets/im/ico_emoj_cancel.webp" class="size-6 rtl:-scale-x-100" />
        </CompactIconButton>
      </div>
    )}
  </div>
);
