import StickerPanel from '#features/chat/stickers/StickerPanel';
import type { Sticker } from '#proto/emoji/emoji_pb';
import { tellUnsent } from '../messages/tellUnsent';
import type { Room } from '../room';

interface EmojiPanelProps {
  room: Room;
  onEmoji: (emoji: string) => void;
  onDelete?: () => void;
}

/** Below the bar for writing: emojis for the text, and stickers that are sent at once. */
export default function EmojiPanel({ room: { chat, input }, onEmoji, onDelete }: EmojiPanelProps) {
  function send(sticker: Sticker, height?: number) {
    input.close();
    chat.sendSticker(sticker, height).catch(tellUnsent);
  }
  return <StickerPanel mayShowPictures={chat.mayShowPictures.value} onSticker={send} onEmoji={onEmoji} onDelete={onDelete} />;
}
