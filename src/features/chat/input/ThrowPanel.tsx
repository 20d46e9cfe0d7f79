import { lookupMessage, type PlainMessageKey } from '#l10n';
import { PeerType } from '#proto/messenger/peer_pb';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { sendMessage } from '../sending/sending';
import type { ChatPeer } from '../store/session';

const games = [
  { id: '1', name: 'channel_gif_emoji_title1', picture: 'assets/channel/Dice.webp' },
  { id: '2', name: 'channel_gif_emoji_title2', picture: 'assets/channel/rockpaperscissors.webp' },
] as const;

/** Two games of chance, where a throw is a message that everybody sees fall, and for two people a question to get to know each other. */
export default function ThrowPanel({ peer, onDone }: { peer: ChatPeer; onDone: () => void }) {
  // The service decides how it falls.
  function play(imageId: string) {
    void sendMessage(peer, { content: { case: 'gifEmojiMessage', value: { imageId, needPlay: true } } });
    onDone();
  }
  // The service thinks of one.
  function ask() {
    void sendMessage(peer, { content: { case: 'question', value: {} } });
    onDone();
  }
  return (
    <div class="grid h-45 grid-cols-4 content-start px-2 py-3">
      {games.map((game) => (
        <Way key={game.id} name={game.name} picture={game.picture} onPress={() => play(game.id)} />
      ))}
      {peer.type === PeerType.USER && <Way name="im_interaction_message" picture="assets/im/ic_question.webp" onPress={ask} />}
    </div>
  );
}

const Way = ({ name, picture, onPress }: { name: PlainMessageKey; picture: PictureName; onPress: () => void }) => (
  <button type="button" class="pressable flex flex-col items-center gap-1 p-2 text-center font-semibold text-2xs" onClick={onPress}>
    <Picture name={picture} class="size-12" />
    {lookupMessage(name)}
  </button>
);
