import { lookupMessage } from '#l10n';
import { Picture } from '#ui/pictures/Picture';
import { sendMessage } from '../sending/sending';
import type { ChatPeer } from '../store/session';

const games = [
  { id: '1', results: 6, name: 'channel_gif_emoji_title1', picture: 'assets/channel/Dice.webp' },
  { id: '2', results: 3, name: 'channel_gif_emoji_title2', picture: 'assets/channel/rockpaperscissors.webp' },
] as const;

/** Two games of chance: a throw is a message that everybody sees fall. */
export default function ThrowPanel({ peer, onDone }: { peer: ChatPeer; onDone: () => void }) {
  function play({ id: imageId, results }: (typeof games)[number]) {
    const randomValue = Math.floor(Math.random() * results);
    void sendMessage(peer, { content: { case: 'gifEmojiMessage', value: { imageId, randomValue, needPlay: true } } });
    onDone();
  }
  return (
    <div class="grid h-45 grid-cols-4 content-start px-2 py-3">
      {games.map((game) => (
        <button
          key={game.id}
          type="button"
          class="pressable flex flex-col items-center gap-1 p-2 text-center font-semibold text-2xs"
          onClick={() => play(game)}
        >
          <Picture name={game.picture} class="size-12" />
          {lookupMessage(game.name)}
        </button>
      ))}
    </div>
  );
}
