import type { Music } from '#server/room/media/studio/score';

/** Tunes that people sing in all languages. They belong to nobody any more. */

export const birthday: Music = {
  style: 'waltz',
  tempo: 116,
  key: 65,
  verse: [
    ['1 5', '5,5,|6,-5,-1- 7,---..'],
    ['5 1', '5,5,|6,-5,-2- 1---..'],
    ['1 4', '5,5,|5-3-1- 7,-6,-..'],
    ['1 1', '44|3-1-2- 1---..'],
  ],
  chorus: [],
};

/** For languages whose wish is a syllable longer */
export const longerBirthday: Music = {
  ...birthday,
  verse: [
    ['1 5', '5,5,|6,-5,5,1- 7,---..'],
    ['5 1', '5,5,|6,-5,5,2- 1---..'],
    ['1 4', '5,5,|5-3-11 7,-6,-..'],
    ['1 1', '44|3-112- 1---..'],
  ],
};

export const littleStar: Music = {
  style: 'ballad',
  tempo: 104,
  key: 65,
  verse: [
    ['1 4', '1-1-5-5- 6-6-5---'],
    ['4 1', '4-4-3-3- 2-2-1---'],
    ['1 5', '5-5-4-4- 3-3-2---'],
    ['1 5', '5-5-4-4- 3-3-2---'],
    ['1 4', '1-1-5-5- 6-6-5---'],
    ['4 1', '4-4-3-3- 2-2-1---'],
  ],
  chorus: [],
};

export const brotherJohn: Music = {
  style: 'folk',
  tempo: 126,
  key: 65,
  verse: [
    ['1 1', '1-2-3-1- 1-2-3-1-'],
    ['1 1', '3-4-5--- 3-4-5---'],
    ['1 1', '56543-1- 56543-1-'],
    ['1 1', '1-5,-1--- 1-5,-1---'],
  ],
  chorus: [],
};

export const joy: Music = {
  style: 'folk',
  tempo: 120,
  key: 65,
  verse: [
    ['1 5', '3-3-4-5- 5-4-3-2-'],
    ['1 5', '1-1-2-3- 3--22---'],
    ['1 5', '3-3-4-5- 5-4-3-2-'],
    ['1 1', '1-1-2-3- 2--11---'],
  ],
  chorus: [],
};

export const oldFriends: Music = {
  style: 'ballad',
  tempo: 100,
  key: 65,
  verse: [
    ['1 5', '5,-|1--11-3- 2--12-..'],
    ['1 4', '3-|1--13-5- 6-----..'],
    ['1 5', '6-|5--33-1- 2--12-..'],
    ['4 1', '3-|1--6,6,-5,- 1-----..'],
  ],
  chorus: [],
};

export const silentNight: Music = {
  style: 'waltz',
  tempo: 104,
  key: 58,
  verse: [
    ['1 1 1 1', '5--65- 3----- 5--65- 3-----'],
    ['5 5 1 1', "2'---2'- 7----- 1'---1'- 5-----"],
    ['4 4 1 1', "6---6- 1'--76- 5--65- 3-----"],
    ['4 4 1 1', "6---6- 1'--76- 5--65- 3-----"],
    ['5 5 1 1', "2'---2'- 4'--2'7- 1'----- _3'-----"],
    ['1 5 1 1', "1'-5-3- 5--_42- 1----- -----."],
  ],
  chorus: [],
};
