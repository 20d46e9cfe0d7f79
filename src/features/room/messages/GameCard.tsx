import { useEffect, useState } from 'preact/hooks';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import type { CardProps } from './MessageCard';
import { MessageRow } from './MessageRow';

interface Frames {
  moves: readonly PictureName[];
  results: readonly PictureName[];
}

const dice: Frames = {
  moves: [1, 2, 3, 4, 5].map((n) => `assets/gif_emj/gif1/frames/ico_emoji_tool_dice_move${n as 1}.webp` as const),
  results: [1, 2, 3, 4, 5, 6].map((n) => `assets/gif_emj/gif1/results/ico_emoji_tool_dice_${n as 1}.webp` as const),
};
const hands: Frames = {
  moves: [1, 2, 3].map((n) => `assets/gif_emj/gif2/frames/ico_emoji_tool_${n as 1}.webp` as const),
  results: [1, 2, 3].map((n) => `assets/gif_emj/gif2/results/ico_emoji_tool_${n as 1}.webp` as const),
};

const MOVE_MS = 100;
const MOVES = 15;
/** What has been played once stands still afterwards, also when its line is drawn anew. */
const played = new WeakSet<object>();

/** A thrown die, or a hand of rock, paper, scissors. */
export function GameCard({ room, line, value }: CardProps<'gifEmoji'>) {
  const { moves, results } = value.imageId === '2' ? hands : dice;
  const [move, setMove] = useState(value.needPlay && !played.has(value) ? 0 : MOVES);
  useEffect(() => {
    played.add(value);
    if (move >= MOVES) return undefined;
    const timer = setTimeout(() => setMove(move + 1), MOVE_MS);
    return () => clearTimeout(timer);
  }, [move, value]);
  const result = results[value.randomValue] ?? results.at(-1)!;
  return (
    <MessageRow room={room} sender={line.sender} role={line.role}>
      <Picture name={move < MOVES ? moves[move % moves.length]! : result} class="size-15" />
    </MessageRow>
  );
}
