/**
 * Cuts one string into single emojis and draws each as a button that hands its emoji to the
 * caller. Cutting by grapheme keeps ❤️, two code points, whole; repeats such as 😌 are dropped
 * because each emoji is its button's key.
 */
const emojis = Array.from(
  new Intl.Segmenter().segment(
    '😀😄😁😆😅😂🤣😊😇🙂🙃😉😌😍🥰😘😗😋😛😜🤪😝🤑🤗🤭🤫🤔😐😏😒🙄😬😌😔😪😴😷🤒🤢🤮🤧🥵🥶🥴🤯🤠🥳😎🤓🧐😕😟🙁😮😲😳🥺😨😥😢😭😱😖😣😞😤😡🤬😈💀💩🤡👻👽🤖' +
      '😺😹😻🙈🙉🙊👋🤚✋🖖👌🤏✌️🤞🤟🤘🤙👈👉👆👇👍👎✊👊👏🙌🤲🤝🙏💪💋❤️🧡💛💚💙💜🖤💔💕💯💢💥💫💦🔥✨🌟⭐🌈☀️🌙🌸🌹🌻🍀🐶🐱🐼🐸🐥🦄' +
      '🍎🍉🍓🍕🍔🍟🍜🍣🍰🎂🍫🍿☕🍵🧋🍻🥂🎉🎊🎁🎈🏆🥇⚽🏀🎮🎯🎲🎤🎧🎸🎵🎶📷📞⏰✅❌❓❗💤👑💎💰🚀🚗🏠',
  ),
  ({ segment }) => segment,
).filter((emoji, index, all) => all.indexOf(emoji) === index);

/** The emojis that can stand in any text. */
export const EmojiGrid = ({ onEmoji, class: className = '' }: { onEmoji: (emoji: string) => void; class?: string }) => (
  <div class={`grid grid-cols-7 ${className}`}>
    {emojis.map((emoji) => (
      <button key={emoji} type="button" class="pressable grid h-11 place-items-center text-2xl" onClick={() => onEmoji(emoji)}>
        {emoji}
      </button>
    ))}
  </div>
);
