import { GameThrow } from '#ui/tell/GameThrow';
import type { CardProps } from './MessageCard';
import { MessageRow } from './MessageRow';

/** A thrown die, or a hand of rock, paper, scissors. */
export const GameCard = ({ room, line, value: { imageId, randomValue, needPlay } }: CardProps<'gifEmoji'>) => (
  <MessageRow room={room} sender={line.sender} role={line.role}>
    <GameThrow
      id={`${room.joinedAt} ${line.key}`}
      game={imageId === '2' ? 'hands' : 'dice'}
      result={randomValue}
      playing={needPlay}
      class="size-15"
    />
  </MessageRow>
);
