import type { Film } from '#server/room/media/studio/projector';
import { gradients } from '#ui/pictures/plugin/colours';

/**
 * The films of the local cinema, drawn with emojis. Places are in hundredths of the picture, times in seconds from the
 * start of the scene.
 */
export const films: readonly Film[] = [
  {
    title: 'The Snail and the Last Bus',
    cover: ['snail', ...gradients.brand],
    music: 'Kopi di Beranda',
    scenes: [
      {
        seconds: 8,
        place: 'meadow',
        actors: [
          { icon: 'sun-with-face', size: 18, from: [15, 20], to: [30, 16], moves: 'floats' },
          { icon: 'tulip', size: 12, from: [22, 78], moves: 'sways' },
          { icon: 'bus-stop', size: 26, from: [84, 66] },
          { icon: 'snail', size: 20, from: [-10, 80], to: [52, 80], moves: 'hops', mirrored: true },
          { icon: 'tulip', size: 14, from: [66, 86], moves: 'sways' },
        ],
      },
      {
        seconds: 7,
        place: 'meadow',
        actors: [
          { icon: 'cloud', size: 24, from: [20, 18], to: [45, 18] },
          { icon: 'bus-stop', size: 26, from: [84, 66] },
          { icon: 'bus', size: 46, from: [130, 66], to: [-40, 66], begins: 1, ends: 4, moves: 'hops' },
          { icon: 'dashing-away', size: 16, from: [120, 74], to: [-20, 74], begins: 1.3, ends: 4.3 },
          { icon: 'snail', size: 20, from: [52, 80], to: [60, 80], begins: 4.5, moves: 'hops', mirrored: true },
        ],
      },
      {
        seconds: 8,
        place: 'night',
        actors: [
          { icon: 'full-moon-face', size: 22, from: [20, 60], to: [40, 20], moves: 'floats' },
          { icon: 'bus-stop', size: 26, from: [84, 66] },
          { icon: 'zzz', size: 12, from: [74, 60], to: [80, 34], moves: 'floats' },
          { icon: 'snail', size: 20, from: [70, 80], moves: 'breathes', mirrored: true },
        ],
      },
      {
        seconds: 9,
        place: 'morning',
        actors: [
          { icon: 'sun-with-face', size: 20, from: [20, 60], to: [26, 24], ends: 4, moves: 'floats' },
          { icon: 'bus-stop', size: 26, from: [84, 66] },
          { icon: 'snail', size: 20, from: [70, 80], to: [46, 62], begins: 3, ends: 4, goes: 4.2, moves: 'hops', mirrored: true },
          { icon: 'bus', size: 46, from: [130, 66], to: [44, 66], ends: 2.5, moves: 'hops', goes: 4.8 },
          { icon: 'bus', size: 46, from: [44, 66], to: [-40, 66], comes: 4.8, begins: 5, ends: 8.5, moves: 'hops' },
          { icon: 'red-heart', size: 14, from: [40, 44], to: [20, 10], comes: 4.8, begins: 5, moves: 'floats' },
        ],
      },
    ],
  },
  {
    title: 'Moon for Dinner',
    cover: ['crescent-moon', ...gradients.play],
    music: 'Lanterns on the River',
    scenes: [
      {
        seconds: 8,
        place: 'nightSea',
        actors: [
          { icon: 'full-moon-face', size: 24, from: [74, 20], moves: 'floats' },
          { icon: 'cat', size: 18, from: [-16, 56], to: [34, 56], moves: 'sways', mirrored: true },
          { icon: 'sailboat', size: 42, from: [-20, 64], to: [30, 64], moves: 'sways' },
        ],
      },
      {
        seconds: 8,
        place: 'nightSea',
        actors: [
          { icon: 'full-moon-face', size: 24, from: [74, 20], to: [60, 34], begins: 4, moves: 'floats' },
          { icon: 'fishing-pole', size: 26, from: [44, 46], moves: 'sways' },
          { icon: 'cat', size: 18, from: [34, 56], moves: 'sways', mirrored: true },
          { icon: 'sailboat', size: 42, from: [30, 64], moves: 'sways' },
          { icon: 'tropical-fish', size: 12, from: [110, 88], to: [-10, 82], moves: 'sways' },
        ],
      },
      {
        seconds: 8,
        place: 'nightSea',
        actors: [
          { icon: 'sweat-droplets', size: 20, from: [70, 40], comes: 2, goes: 4 },
          { icon: 'spouting-whale', size: 46, from: [80, 120], to: [74, 66], begins: 1, ends: 3, moves: 'floats' },
          { icon: 'cat', size: 18, from: [30, 56], moves: 'hops', mirrored: true },
          { icon: 'sailboat', size: 42, from: [26, 64], moves: 'sways' },
          { icon: 'full-moon-face', size: 20, from: [50, 30], to: [50, 60], moves: 'spins' },
        ],
      },
      {
        seconds: 8,
        place: 'nightSea',
        actors: [
          { icon: 'glowing-star', size: 12, from: [20, 20], moves: 'spins' },
          { icon: 'glowing-star', size: 9, from: [86, 14], moves: 'spins' },
          { icon: 'crescent-moon', size: 22, from: [50, 56], to: [50, 18], begins: 4, moves: 'breathes' },
          { icon: 'cheese-wedge', size: 14, from: [50, 58], goes: 4 },
          { icon: 'spouting-whale', size: 46, from: [76, 66], moves: 'hops' },
          { icon: 'cat', size: 18, from: [30, 56], moves: 'hops', mirrored: true },
          { icon: 'sailboat', size: 42, from: [26, 64], moves: 'sways' },
        ],
      },
    ],
  },
  {
    title: 'Hot Chocolate for a Snowman',
    cover: ['snowman', ...gradients.party],
    music: 'Последний трамвай',
    scenes: [
      {
        seconds: 8,
        place: 'snow',
        actors: [
          { icon: 'snowflake', size: 8, from: [20, -10], to: [28, 110], moves: 'spins' },
          { icon: 'snowflake', size: 6, from: [60, -20], to: [54, 110], moves: 'spins' },
          { icon: 'snowman', size: 36, from: [66, 62] },
          { icon: 'penguin', size: 24, from: [-10, 72], to: [36, 72], moves: 'hops' },
        ],
      },
      {
        seconds: 7,
        place: 'snow',
        actors: [
          { icon: 'snowman', size: 36, from: [66, 62], moves: 'breathes' },
          { icon: 'penguin', size: 24, from: [36, 72], moves: 'hops' },
          { icon: 'hot-beverage', size: 16, from: [42, 66], to: [60, 60], begins: 2, ends: 4, moves: 'floats' },
          { icon: 'red-heart', size: 12, from: [66, 36], to: [72, 6], comes: 4, begins: 4, moves: 'floats' },
        ],
      },
      {
        seconds: 8,
        place: 'morning',
        actors: [
          { icon: 'sun-with-face', size: 26, from: [20, 50], to: [24, 20], ends: 3, moves: 'spins' },
          { icon: 'snowman', size: 36, from: [66, 62], to: [66, 96], begins: 1, ends: 7, shrinks: true },
          { icon: 'droplet', size: 10, from: [60, 70], to: [58, 92], begins: 2, moves: 'floats' },
          { icon: 'penguin', size: 24, from: [36, 72], moves: 'sways' },
          { icon: 'umbrella', size: 24, from: [36, 54], to: [60, 44], begins: 3, ends: 5 },
        ],
      },
      {
        seconds: 9,
        place: 'snow',
        actors: [
          { icon: 'snowflake', size: 8, from: [30, -10], to: [20, 110], moves: 'spins' },
          { icon: 'snowflake', size: 7, from: [80, -10], to: [86, 110], moves: 'spins' },
          { icon: 'snowman', size: 36, from: [66, 130], to: [66, 62], ends: 2.5 },
          { icon: 'penguin', size: 24, from: [34, 72], moves: 'hops' },
          { icon: 'scarf', size: 16, from: [40, 66], to: [65, 60], begins: 3, ends: 5 },
          { icon: 'sparkles', size: 20, from: [66, 34], comes: 5, moves: 'breathes' },
        ],
      },
    ],
  },
  {
    title: 'The Octopus Opens a Café',
    cover: ['octopus', ...gradients.warm],
    music: 'Isa pa nga',
    scenes: [
      {
        seconds: 7,
        place: 'sea',
        actors: [
          { icon: 'coral', size: 22, from: [88, 80], moves: 'sways' },
          { icon: 'bubbles', size: 14, from: [20, 90], to: [24, -10], moves: 'floats' },
          { icon: 'octopus', size: 34, from: [50, -20], to: [50, 56], ends: 3, moves: 'breathes' },
          { icon: 'teacup-without-handle', size: 12, from: [30, 70], comes: 3.5, moves: 'hops' },
          { icon: 'teacup-without-handle', size: 12, from: [70, 70], comes: 4.2, moves: 'hops' },
          { icon: 'teapot', size: 16, from: [50, 82], comes: 5, moves: 'hops' },
        ],
      },
      {
        seconds: 8,
        place: 'sea',
        actors: [
          { icon: 'octopus', size: 34, from: [76, 54], moves: 'breathes' },
          { icon: 'tropical-fish', size: 16, from: [-20, 50], to: [48, 50], ends: 5, moves: 'sways', mirrored: true },
          { icon: 'blowfish', size: 18, from: [-44, 52], to: [28, 52], ends: 5.5, moves: 'sways', mirrored: true },
          { icon: 'crab', size: 18, from: [-20, 84], to: [40, 84], ends: 6, moves: 'hops' },
        ],
      },
      {
        seconds: 7,
        place: 'sea',
        actors: [
          { icon: 'octopus', size: 34, from: [76, 54], moves: 'hops' },
          { icon: 'hot-beverage', size: 12, from: [70, 50], to: [48, 40], begins: 1, ends: 2 },
          { icon: 'hot-beverage', size: 12, from: [70, 54], to: [28, 40], begins: 2, ends: 3 },
          { icon: 'hot-beverage', size: 12, from: [70, 60], to: [40, 74], begins: 3, ends: 4 },
          { icon: 'tropical-fish', size: 16, from: [48, 50], moves: 'sways', mirrored: true },
          { icon: 'blowfish', size: 18, from: [28, 52], moves: 'breathes', mirrored: true },
          { icon: 'crab', size: 18, from: [40, 84], moves: 'hops' },
        ],
      },
      {
        seconds: 9,
        place: 'sea',
        actors: [
          { icon: 'mirror-ball', size: 20, from: [50, -20], to: [50, 14], ends: 1.5, moves: 'spins' },
          { icon: 'musical-notes', size: 14, from: [20, 60], to: [10, 10], moves: 'floats' },
          { icon: 'musical-notes', size: 12, from: [84, 60], to: [92, 14], moves: 'floats' },
          { icon: 'octopus', size: 38, from: [50, 56], moves: 'spins' },
          { icon: 'tropical-fish', size: 16, from: [24, 46], to: [30, 56], moves: 'hops', mirrored: true },
          { icon: 'blowfish', size: 18, from: [78, 46], to: [72, 56], moves: 'hops' },
          { icon: 'crab', size: 18, from: [30, 84], to: [70, 84], moves: 'hops' },
        ],
      },
    ],
  },
  {
    title: 'The voice ball',
    cover: ['green-circle', ...gradients.brand],
    music: 'Kopi di Beranda',
    isGuide: true,
    scenes: [
      {
        // It lies over the game, and friends hear what it says.
        seconds: 8,
        place: 'stage',
        actors: [
          { icon: 'video-game', size: 44, from: [50, 70], moves: 'breathes' },
          { icon: 'green-circle', size: 16, from: [110, 20], to: [76, 44], ends: 1.5, moves: 'floats' },
          { icon: 'speech-balloon', size: 14, from: [74, 40], to: [24, 26], comes: 3, begins: 3, ends: 4.5 },
          { icon: 'speech-balloon', size: 14, from: [74, 40], to: [50, 18], comes: 4, begins: 4, ends: 5.5 },
          { icon: 'face-with-tears-of-joy', size: 16, from: [14, 34], comes: 4.6, moves: 'hops' },
          { icon: 'grinning-squinting-face', size: 16, from: [40, 26], comes: 5.6, moves: 'hops' },
        ],
      },
      {
        // A tap copies somebody's number, which finds them in the game.
        seconds: 8,
        place: 'stage',
        actors: [
          { icon: 'green-circle', size: 20, from: [22, 40], moves: 'floats' },
          { icon: 'id-button', size: 16, from: [26, 44], to: [72, 62], comes: 1.5, begins: 2.5, ends: 4.5 },
          { icon: 'video-game', size: 40, from: [74, 70] },
          { icon: 'waving-hand', size: 16, from: [62, 30], comes: 5, moves: 'sways' },
          { icon: 'waving-hand', size: 16, from: [86, 30], comes: 5.5, moves: 'sways', mirrored: true },
        ],
      },
      {
        // Room and microphone are set without leaving the game.
        seconds: 7,
        place: 'stage',
        actors: [
          { icon: 'green-circle', size: 20, from: [50, 30], moves: 'breathes' },
          { icon: 'speaker-high-volume', size: 18, from: [24, 66], comes: 1, moves: 'hops' },
          { icon: 'control-knobs', size: 18, from: [50, 72], comes: 2, moves: 'spins' },
          { icon: 'studio-microphone', size: 18, from: [76, 66], comes: 3, moves: 'hops' },
        ],
      },
      {
        seconds: 6,
        place: 'stage',
        actors: [
          { icon: 'trophy', size: 26, from: [50, 120], to: [50, 60], ends: 1.5, moves: 'hops' },
          { icon: 'green-circle', size: 16, from: [80, 30], moves: 'floats' },
          { icon: 'party-popper', size: 18, from: [18, 60], comes: 1.5, moves: 'sways' },
          { icon: 'musical-notes', size: 14, from: [30, 50], to: [16, 10], comes: 2, begins: 2, moves: 'floats' },
        ],
      },
    ],
  },
];
