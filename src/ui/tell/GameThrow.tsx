import { useEffect, useState } from 'preact/hooks';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';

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

const MOVE_MS = 50;
const MOVES = 20;
/** What has been played once stands still afterwards, also when it is drawn anew. */
const played = new Set<string>();

interface GameThrowProps {
  /** Tells one throw from all others. */
  id: string;
  game: 'dice' | 'hands';
  /** From 0 */
  result: number;
  /** Whether it is still to be played */
  playing: boolean;
  /** It has come to rest. */
  onPlayed?: () => void;
  class?: string;
}

/** A thrown die, or a hand of rock, paper, scissors. */
export function GameThrow({ id, game, result, playing, onPlayed, class: className }: GameThrowProps) {
  const { moves, results } = game === 'hands' ? hands : dice;
  const [move, setMove] = useState(playing && !played.has(id) ? 0 : MOVES);
  useEffect(() => {
    played.add(id);
    if (move >= MOVES) return undefined;
    const timer = setTimeout(() => {
      setMove(move + 1);
      if (move + 1 === MOVES) onPlayed?.();
    }, MOVE_MS);
    return () => clearTimeout(timer);
  }, [move, id]);
  return <Picture name={move < MOVES ? moves[move % moves.length]! : (results[result] ?? results.at(-1)!)} class={className} />;
}
