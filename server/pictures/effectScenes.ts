/*
 * Turns an icon's name into a short choreography for a gift animation. `sceneOf` picks the entry,
 * `composeEffect` hands its `play` a stage, and the actors that come back hold Lottie values,
 * which become one picture layer each. An actor refers to its drawing only by name, so a scene's
 * `companions` have to supply every `companion0`, `companion1` and so on that its play uses. The
 * plays keep no state: the same stage gives the same actors.
 */
import { fixed, moving, shown } from './lottie';

type Value = ReturnType<typeof fixed> | ReturnType<typeof moving>;

/** Where a scene plays: its size, the place of its hero, and how long it takes. */
export interface Stage {
  width: number;
  height: number;
  x: number;
  y: number;
  /**
   * Late steps count back from here, but earlier ones are plain frame numbers: the race has one at
   * frame 108. A much shorter stage would put keyframes out of order.
   */
  frames: number;
}

interface Actor {
  /** "present" is the gift itself, "companion0" the first drawing beside it. */
  of: string;
  /**
   * In percent, as is `size`, where 100 shows a drawing at its own 64 units.
   */
  opacity: Value;
  size: Value;
  turn: Value;
  /**
   * Where the middle of the drawing goes, since `picture` anchors it at 32, 32. The third number
   * is depth and stays 0.
   */
  at: Value;
}
/**
 * The order of the actors is the order of the layers: the first lies on top, and the sky comes
 * behind them all.
 */
type Play = (stage: Stage) => Actor[];

export interface SceneOfGift {
  play: Play;
  /**
   * The position counts: the first icon is drawn as `companion0`, the second as `companion1`.
   */
  companions: readonly string[];
  /** Two colours that darken the room. */
  sky?: readonly [string, string];
}

/** Spread evenly, but without an order that one could see. */
const spread = (index: number, turns = 0.618) => (index * turns + 0.13) % 1;
const times = (count: number, make: (index: number) => Actor) => Array.from({ length: count }, (_, index) => make(index));
/**
 * The third number scales depth, which a flat picture leaves at 100.
 */
const square = (percent: number) => [percent, percent, 100] as const;

/** Rays behind the gift: bright over the room, faint before a sky of its own. */
const light = (stage: Stage, size = stage.width, strength = 40): Actor => ({
  of: 'rays',
  opacity: moving([0, 0], [12, strength], [stage.frames - 14, strength], [stage.frames - 1, 0]),
  size: fixed(square((size / 64) * 100)),
  turn: moving([0, 0], [stage.frames, 90]),
  at: fixed([stage.x, stage.y, 0]),
});

/** Things that come up somewhere, shine and go again. */
const twinkles = ({ width, height, frames }: Stage, of: string, count: number, size = 50) =>
  times(count, (index) => {
    // Leaves room for the whole twinkle: `spread` stays below 1, so with 120 frames the latest
    // begins at 69 and is gone at 115. The first begins at 9, from 0.13 * 70.
    const begin = Math.floor(spread(index, 0.37) * (frames - 50));
    return {
      of,
      opacity: moving([begin, 0], [begin + 12, 100], [begin + 30, 100], [begin + 46, 0]),
      size: moving([begin, ...square(0)], [begin + 16, ...square(size * (0.7 + spread(index)))], [begin + 46, ...square(size * 0.4)]),
      turn: moving([begin, -20], [begin + 46, 20]),
      at: fixed([width * (0.06 + 0.88 * spread(index)), height * (0.06 + 0.6 * spread(index, 0.277)), 0]),
    };
  });

/** The gift in the middle, turning a little, with others like it or its companions flying off. */
const burst: Play = (stage) => {
  const { width, x, y, frames } = stage;
  // Percent of a drawing 64 wide, so that the gift fills half the width: 375 gives about 293
  // percent, which is 187.5 across. The other plays reckon their sizes the same way.
  const size = (width * 50) / 64;
  const flying = times(12, (index) => {
    // Twelve directions, 30 degrees apart. As y grows downwards, index 3 flies straight down.
    const turn = (index * Math.PI) / 6;
    const reach = width * (index % 2 ? 0.46 : 0.36);
    // Three waves, at frames 10, 16 and 22, so that the ring doesn't open all at once.
    const begin = 10 + (index % 3) * 6;
    return {
      of: 'companion0',
      opacity: moving([begin, 0], [begin + 5, 100], [begin + 28, 100], [begin + 50, 0]),
      size: fixed(square(index % 2 ? 40 : 55)),
      turn: moving([begin, 0], [begin + 50, index % 2 ? 90 : -90]),
      at: moving([begin, x, y, 0], [begin + 50, x + reach * Math.cos(turn), y + reach * Math.sin(turn), 0]),
    };
  });
  const hero: Actor = {
    of: 'present',
    opacity: shown,
    at: moving([0, x, y + 40, 0], [18, x, y, 0], [60, x, y - 10, 0], [frames, x, y, 0]),
    turn: moving([0, -25], [18, 0], [45, 6], [70, -6], [frames, 0]),
    size: moving([0, ...square(0)], [14, ...square(size * 1.18)], [24, ...square(size)]),
  };
  // The gift comes first to lie over what flies off, and the rays last to stay behind both.
  return [hero, ...flying, light(stage, stage.width, 100)];
};

/** It shoots up out of a fire, and the sky answers. */
const launch: Play = (stage) => {
  const { width, height, x, y, frames } = stage;
  // One path for the gift and its flames: `below` moves every step by the same amount, so the
  // flames keep their distance. It ends far above the upper edge, which is why nothing has to
  // fade.
  const way = (below: number) =>
    moving(
      [0, x, height * 0.72 + below, 0],
      [34, x, height * 0.66 + below, 0],
      [62, x, y + below, 0],
      [96, x, y + below, 0],
      [frames, x, -width + below, 0],
    );
  const size = (width * 52) / 64;
  // The flames' sizes switch between 0.62 and 0.42 every five frames, from 20 to 115, and that
  // makes them flicker. Each flame is a fifth of the first one's size smaller than the one before.
  return [
    {
      of: 'present',
      opacity: fixed(100),
      size: moving([0, ...square(0)], [14, ...square(size)]),
      turn: moving([0, -45], [1, -45]),
      at: way(0),
    },
    ...times(3, (index) => ({
      of: 'companion0',
      opacity: moving([20, 0], [26, 100], [frames - 10, 100]),
      size: moving(
        ...Array.from({ length: 20 }, (_, step): [number, ...number[]] => [
          20 + step * 5,
          ...square(size * (step % 2 ? 0.42 : 0.62) * (1 - index * 0.2)),
        ]),
      ),
      turn: fixed(180),
      at: way(width * (0.3 + index * 0.12)),
    })),
    ...twinkles(stage, 'companion1', 22, 45),
    ...twinkles({ ...stage, height: height * 0.8 }, 'companion2', 3, 150),
  ];
};

/** It comes in at full speed, stops for a look and is gone. */
const race: Play = (stage) => {
  const { width, x, y, frames } = stage;
  const size = (width * 62) / 64;
  // It drives from right to left, so a positive `behind` lies to the right, at its back. Between
  // frames 28 and 94 it creeps only 12 units: that is the stop.
  const way = (behind: number, lower: number) =>
    moving(
      [0, width * 1.6 + behind, y + lower, 0],
      [28, x + behind, y + lower, 0],
      [94, x - 12 + behind, y + lower, 0],
      [frames, -width + behind, y + lower, 0],
    );
  // The puffs show only while it drives: the first fades by frame 48 and comes back from 96, when
  // the gift sets off again.
  return [
    {
      of: 'present',
      opacity: fixed(100),
      size: fixed(square(size)),
      turn: moving([0, 0], [24, 0], [30, -5], [38, 2], [44, 0], [84, 0], [92, 4]),
      at: way(0, 0),
    },
    ...times(4, (index) => ({
      of: 'companion0',
      opacity: moving(
        [16 + index * 4, 0],
        [22 + index * 4, 90],
        [48 + index * 4, 0],
        [96 + index * 2, 0],
        [102 + index * 2, 90],
        [frames, 0],
      ),
      size: fixed(square(size * (0.3 - index * 0.05))),
      turn: fixed(0),
      at: way(width * (0.36 + index * 0.1), width * 0.14),
    })),
    ...twinkles(stage, 'companion1', 14, 55),
    light(stage, width * 1.4),
  ];
};

/** It rises out of the ground, and fireworks go up around it. */
const rise: Play = (stage) => {
  const { width, height, x, y } = stage;
  const size = (width * 78) / 64;
  // Odd clouds come from the left and even ones from the right. They end at 0.9, 0.4, 0.5, 0.8 and
  // 0.1 of the width, and so cover the ground from side to side.
  return [
    {
      of: 'present',
      opacity: shown,
      size: moving([0, ...square(size * 0.5)], [40, ...square(size)], [50, ...square(size * 0.97)]),
      turn: fixed(0),
      at: moving([0, x, height * 0.8, 0], [40, x, y, 0]),
    },
    ...times(5, (index) => ({
      of: 'companion0',
      opacity: shown,
      size: fixed(square(90 + 70 * spread(index))),
      turn: fixed(0),
      at: moving(
        [0, width * (index % 2 ? -0.3 : 1.3), y + width * 0.32 + index * 9, 0],
        [stage.frames, width * (index % 2 ? 0.2 + 0.2 * index : 0.9 - 0.2 * index), y + width * 0.32 + index * 9, 0],
      ),
    })),
    ...twinkles({ ...stage, height: height * 0.7 }, 'companion1', 14, 170),
    light(stage, width * 1.5),
  ];
};

/** It flies a wide curve towards us and leaves a trail behind. */
const soar: Play = (stage) => {
  const { width, height, x, y, frames } = stage;
  const size = (width * 66) / 64;
  // The same flight, begun `late` frames later: that alone makes the trail. The last step may lie
  // beyond the end of the animation, which simply stops before it.
  const way = (late: number) =>
    moving(
      [late, width * 1.35, height * 0.12, 0],
      [22 + late, width * 0.2, height * 0.2, 0],
      [46 + late, x, y, 0],
      [98 + late, x, y - 14, 0],
      [frames + late, -width * 0.6, -height * 0.1, 0],
    );
  // Each copy in the trail fades out seven frames after it reaches the middle, or all nine would
  // pile up behind the waiting gift. Later ones are smaller and fainter, down to 31 percent.
  return [
    {
      of: 'present',
      opacity: fixed(100),
      size: moving(
        [0, ...square(size * 0.25)],
        [22, ...square(size * 0.5)],
        [46, ...square(size)],
        [98, ...square(size)],
        [frames, ...square(size * 0.6)],
      ),
      turn: moving([0, 14], [22, -10], [46, 0], [66, 4], [98, 0], [frames, 12]),
      at: way(0),
    },
    ...times(9, (index) => ({
      of: 'companion0',
      opacity: moving([4 + index * 2, 0], [8 + index * 2, 95 - index * 8], [44 + index * 2, 60 - index * 5], [56 + index * 2, 0]),
      size: fixed(square(95 - index * 8)),
      turn: moving([0, index * 40], [60, index * 40 + 90]),
      at: way(3 + index * 2),
    })),
    ...twinkles(stage, 'companion1', 20, 55),
    light(stage, width * 1.5),
  ];
};

/**
 * Upper colour first, then the lower, without the "#" that `skyOf` puts before them.
 */
const night = ['120a3a', '3b1a6e'] as const;
const dusk = ['2a0f4a', 'a8326e'] as const;
const ember = ['2a0620', 'a3184f'] as const;

/**
 * `burst` needs one companion, `race`, `rise` and `soar` need two, and `launch` needs three.
 */
const scenes: Readonly<Record<string, SceneOfGift>> = {
  'birthday-cake': { play: burst, companions: ['balloon'] },
  'studio-microphone': { play: burst, companions: ['musical-notes'] },
  crown: { play: burst, companions: ['gem-stone'] },
  firework: { play: burst, companions: ['firework'] },
  ring: { play: burst, companions: ['red-heart'] },
  'crystal-ball': { play: burst, companions: ['glowing-star'] },
  'slot-machine': { play: burst, companions: ['coin'], sky: dusk },
  sailboat: { play: burst, companions: ['dolphin'] },
  'racing-car': { play: race, companions: ['dashing-away', 'chequered-flag'], sky: dusk },
  unicorn: { play: soar, companions: ['sparkling-heart', 'sparkles'], sky: dusk },
  castle: { play: rise, companions: ['cloud', 'firework'], sky: night },
  dragon: { play: soar, companions: ['fire', 'glowing-star'], sky: ember },
  'gem-stone': { play: burst, companions: ['sparkles'] },
  peacock: { play: rise, companions: ['hibiscus', 'glowing-star'], sky: dusk },
  'ringed-planet': { play: soar, companions: ['glowing-star', 'star'], sky: night },
  rocket: { play: launch, companions: ['fire', 'glowing-star', 'ringed-planet'], sky: night },
};

/**
 * The icon comes from the address of a request. A plain lookup would find inherited members for a
 * name such as "constructor", so only own keys count, and any other name gets a burst with
 * sparkles.
 */
export const sceneOf = (icon: string): SceneOfGift =>
  Object.hasOwn(scenes, icon) ? scenes[icon]! : { play: burst, companions: ['sparkles'] };
