/*
 * Renders whichever panel the conversation's draft names in its panel signal, and nothing while
 * that is undefined. Each panel's code is loaded through partOnDemand. What is chosen there is
 * either sent to the peer or put into the text through the field's handle, and closing means
 * setting the signal back to undefined.
 */
import type { RefObject } from 'preact';
import { partOnDemand } from '#ui/partOnDemand';
import type { RichTextHandle } from '#ui/write/RichTextField';
import type { Conversation } from '../conversation/conversation';
import { sendSticker } from '../stickers/stickers';

/**
 * As high as the grid in ThrowPanel (h-45), so the messages above need not move when that panel
 * takes its place.
 */
const place = <div class="h-45" />;
const StickerPanel = partOnDemand(() => import('../stickers/StickerPanel'), place);
const ThrowPanel = partOnDemand(() => import('./ThrowPanel'), place);
const GamesPanel = partOnDemand(() => import('./GamesPanel'), place);
const GameCardPanel = partOnDemand(() => import('./GameCardPanel'), place);

/** What is open below the tools, if anything. */
export function InputPanel({ chat: { peer, draft }, field }: { chat: Conversation; field: RefObject<RichTextHandle | null> }) {
  const close = () => {
    draft.panel.value = undefined;
  };
  switch (draft.panel.value) {
    case 'emojis':
      // A sticker leaves the panel open for the next one, while a GIF closes it first. Deleting is
      // offered only while the draft has text; otherwise the panel gets undefined instead of a
      // function.
      return (
        <StickerPanel
          peer={peer}
          onSticker={(sticker) => void sendSticker(peer, sticker)}
          onGif={(gif, height) => {
            close();
            void sendSticker(peer, gif, height);
          }}
          onEmoji={(emoji) => field.current?.insert(emoji, 'beside')}
          onDelete={draft.text.value ? () => field.current?.deleteBack() : undefined}
        />
      );
    case 'throws':
      return <ThrowPanel peer={peer} onDone={close} />;
    case 'games':
      return <GamesPanel peer={peer} onDone={close} />;
    case 'cards':
      // Gets no onDone, so it stays open until something else changes the draft's panel.
      return <GameCardPanel peer={peer} />;
    default:
      return null;
  }
}
