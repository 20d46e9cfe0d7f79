/*
 * Decides what is drawn behind a room and how dark the black veil over it is. An enabled web game
 * theme comes first, then the championship picture, then the picture of the game, and last the
 * chosen address. The layers are hidden from screen readers, and veilOf serves the preview too, so
 * that a picture looks equally dark there.
 */
import { GameType } from '#proto/channel/joining_pb';
import { ChannelType } from '#proto/core/enums_pb';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import type { Room } from '../room';
import { BackgroundPicture } from './BackgroundPicture';

/**
 * Not every game needs an entry: a missing one gives undefined, and the room falls back to its
 * chosen picture.
 */
const gamePictures: { readonly [Game in GameType]?: PictureName } = {
  [GameType.GAME_MLBB]: 'assets/channel/bg_room_mobilelegends.webp',
  [GameType.GAME_STUMBLE_GUYS]: 'assets/channel/bg_stumble_guys.webp',
  [GameType.GAME_FREE_FIRE]: 'assets/channel/bg_room_freefire.webp',
  [GameType.GAME_PUBG]: 'assets/channel/bg_room_pubg.webp',
  [GameType.GAME_AMONG_US]: 'assets/channel/bg_room_amongus.webp',
  [GameType.GAME_SAUSAGE_MAN]: 'assets/channel/bg_room_sausageman.webp',
  [GameType.GAME_POKEMON_UNITE]: 'assets/channel/bg_room_pokemonunite.webp',
  [GameType.GAME_ROBLOX]: 'assets/channel/bg_room_roblox.webp',
  [GameType.GAME_COD]: 'assets/channel/bg_room_cod.webp',
  [GameType.GAME_LOL]: 'assets/channel/bg_room_lol.webp',
  [GameType.GAME_GENSHIN]: 'assets/channel/bg_room_genshin.webp',
};

/** What people have sent can be as bright as the names that stand on it. */
export const veilOf = (address: string): string => (/^(blob:|\/files\/)/.test(address) ? 'opacity-40' : 'opacity-12');

/** The lowest layer of the room: what belongs to its occasion or game, else the picture that was chosen for it. */
export function RoomBackground({ room: { info } }: { room: Room }) {
  const url = info.background.value;
  // A competition wins over the game, so its room shows the championship picture whatever is
  // played.
  const picture = info.type === ChannelType.COMPETITION ? 'assets/channel/bg_room_championship.webp' : gamePictures[info.game.value];
  const isLobby = info.kind.value === 'openStage';
  // Looked up only for web games, so a theme left in webGame has no effect on a room of another
  // kind.
  const theme = info.kind.value === 'webGame' ? info.webGame.value?.gameTheme : undefined;
  if (theme?.enable)
    return (
      <div aria-hidden class="absolute inset-0" style={{ background: theme.backgroundColor || '#253375' }}>
        {(theme.backgroundImg || url) && <NetworkImageView address={theme.backgroundImg || url} class="size-full opacity-40" />}
      </div>
    );
  // Without a built-in picture, an openStage room is veiled at 50 whatever its address. In other
  // rooms the address decides: "/files/a.png" gets 40 and an ordinary https address 12.
  return (
    <div aria-hidden class="absolute inset-0 bg-black">
      {picture ? <Picture name={picture} fit="cover" class="size-full" /> : url && <BackgroundPicture address={url} />}
      <div class={`absolute inset-0 bg-black ${isLobby && !picture ? 'opacity-50' : veilOf(picture ? '' : url)}`} />
    </div>
  );
}
