import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { gamePictureUrl } from './gamePictures';

/** What lies behind pages about a game; nothing while none is chosen. */
export const GameGround = ({ game }: { game: string }) =>
  game ? (
    <NetworkImageView address={gamePictureUrl(game, 'bg_game_edit')} class="pointer-events-none absolute inset-0 -z-10 size-full" />
  ) : null;
