/*
 * Picks a picture for a room from its id alone, so nothing has to be stored and each call gives
 * the same address. The kind of room supplies the icons, the id chooses one of them and a ground,
 * and coverUrl turns both into an address.
 */
import { coverUrl } from '#server/pictures/pictures';
import { gradients } from '#ui/pictures/plugin/colours';
import type { RoomTab } from './tabs';

/** What is on the pictures of rooms whose owners have chosen none. */
const motifs: Readonly<Record<number, string>> = {
  101: 'hot-beverage crescent-moon couch-and-lamp glowing-star open-book teacup-without-handle potted-plant night-with-stars',
  102: 'two-hearts waving-hand handshake sunflower cat-face cherry-blossom sun-with-face rainbow',
  103: 'studio-microphone guitar musical-notes headphone musical-keyboard saxophone violin',
  104: 'clapper-board popcorn television soccer-ball film-projector',
  105: 'birthday-cake balloon party-popper wrapped-gift confetti-ball cupcake',
  201: 'crossed-swords shield trophy bow-and-arrow dragon-face',
  202: 'fire parachute collision',
  203: 'airplane parachute helicopter cooking compass',
  204: 'brick building-construction castle',
  205: 'detective rocket alien',
  206: 'person-running banana sports-medal',
  207: 'sparkles mountain wind-face gem-stone',
  208: 'egg hatching-chick confetti-ball',
  301: 'game-die chess-pawn bullseye',
  302: 'artist-palette paintbrush crayon pencil',
  303: 'ferris-wheel',
};
const { brand, play, party, warm } = gradients;
const grounds = [party, play, warm, ['00B8D9', '7A5CFF'], brand] as const;

/** The same room always gets the same picture. Who knows what a room is about can name the motif. */
export function roomPictureOf(roomId: bigint, tab: RoomTab, motif = ''): string {
  // 5040 can be divided by every number from 1 to 10, so the remainder picks the same place as the
  // whole id would in lists of up to ten. Room 5043 gives 3: in kind 104 that is "soccer-ball" on
  // the fourth ground.
  const choice = Number(roomId % 5040n);
  // A kind without a list, such as 106, shows the icon of its tab.
  const icons = motifs[tab.id]?.split(' ') ?? [tab.icon];
  return coverUrl(motif || icons[choice % icons.length]!, grounds[choice % grounds.length]!, 'square');
}
