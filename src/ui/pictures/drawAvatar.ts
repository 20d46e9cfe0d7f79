import { createAvatar } from '@dicebear/core';
import * as micah from '@dicebear/micah';

const drawn = new Map<string, string>();

/** A friendly face that is always the same for the same person. */
export function drawAvatar(seed: string): string {
  const known = drawn.get(seed);
  if (known) return known;
  const face = createAvatar(micah, {
    // Numbers that follow each other would give faces that look alike.
    seed: [...seed].reverse().join(' face '),
    mouth: ['laughing', 'smile', 'smirk'],
    eyebrows: ['up', 'eyelashesUp'],
    facialHairProbability: 12,
    glassesProbability: 20,
    earringsProbability: 25,
    baseColor: ['f9c9b6', 'f1b99a', 'dd9a72', 'ac6651', '8a4f3a', '77311d'],
    hairColor: ['000000', '2c1b18', '4a312c', '724133', 'a55728', 'd08b5b', '9287ff', 'f88c9f'],
    shirtColor: ['19e59d', '4d88ff', '9770ff', 'ff9900', 'ff3c8c', '1d2d46', 'ffffff'],
  }).toDataUri();
  if (drawn.size > 500) drawn.clear();
  drawn.set(seed, face);
  return face;
}
