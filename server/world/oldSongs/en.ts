/*
 * Holds the English songs as plain data, with words cut into syllables by hyphens. Some take their
 * melody from a shared tune, while the others spell it out here with style, tempo and key. Lines
 * of words and lines of melody belong together by position: verses go with verse, and refrain goes
 * with chorus. Changing the words of a line therefore means counting its syllables against the
 * notes.
 */
import type { Song } from '#server/room/media/studio/score';
import { birthday, oldFriends } from './tunes';

/**
 * Leaves out refrain, so each song here has to bring its own, even if it is empty. Where a song
 * also spreads a tune, what it lists after that wins, as the chorus of "Auld Lang Syne" does.
 */
const own = { language: 'en', kind: 'classic' } as const;

/**
 * A melody line pairs chords with notes, one chord for each bar. Digits, dashes and dots each take
 * one step, while commas, apostrophes and underscores take none. In "Amazing Grace" a bar has 6
 * steps: "1---3_1" fills the first, and four such bars match "1 1 4 1". Notes before the bar sign
 * lead in, and the dots that end the line before leave room for them: "5,-" needs two. Digits
 * joined by an underscore share a syllable, so the 9 notes of that line carry the 8 syllables of
 * "A-maz-ing grace, how sweet the sound".
 */
export const english: readonly Song[] = [
  {
    ...own,
    ...oldFriends,
    title: 'Auld Lang Syne',
    voice: 'low',
    chorus: [
      ['1 5', '6-|5--_33-_1- 2--12-..'],
      ['1 4', '6-|5--_33-_5- 6-----..'],
      ['1 5', "1'-|5--33-1- 2--12-.."],
      ['4 1', '3-|1--_6,6,-_5,- 1-----..'],
    ],
    verses: [
      [
        'Should auld ac-quain-tance be for-got',
        'and nev-er brought to mind?',
        'Should auld ac-quain-tance be for-got',
        'and days of auld lang syne?',
      ],
      [
        'And there’s a hand, my trust-y friend',
        'and give a hand of thine',
        'we’ll take a right good will-ing draught',
        'for days of auld lang syne',
      ],
    ],
    refrain: ['For auld lang syne, my dear', 'for auld lang syne', 'we’ll take a cup of kind-ness yet', 'for auld lang syne'],
  },
  {
    ...own,
    title: 'Amazing Grace',
    voice: 'high',
    style: 'waltz',
    tempo: 96,
    key: 65,
    verse: [
      ['1 1 4 1', '5,-|1---3_1 3---2- 1---6,- 5,---..'],
      ['1 1 5 5', '5,-|1---3_1 3---2- 5----- ----..'],
      ['1 1 4 1', '3-|5---3_1 3---2- 1---6,- 5,---..'],
      ['1 5 1 1', '5,-|1---3_1 3---2- 1----- ----..'],
    ],
    chorus: [],
    verses: [
      [
        'A-maz-ing grace, how sweet the sound',
        'that saved a wretch like me',
        'I once was lost, but now am found',
        'was blind, but now I see',
      ],
      [
        'Through ma-ny dan-gers, toils and snares',
        'I have al-read-y come',
        'it’s grace has brought me safe thus far',
        'and grace will lead me home',
      ],
    ],
    refrain: [],
  },
  {
    ...own,
    title: 'My Bonnie',
    voice: 'low',
    style: 'waltz',
    tempo: 138,
    key: 67,
    verse: [
      ['1 4 1 1', '5,-|3-2-1- 2-1-6,- 5,---3,- ----..'],
      ['1 1 5 5', '5,-|3-2-1- 1-7,-1- 2----- ----..'],
      ['1 4 1 1', '5,-|3-2-1- 2-1-6,- 5,---3,- ----..'],
      ['4 5 1 1', '5,-|6,-2-1- 7,-6,-7,- 1----- -----.'],
    ],
    chorus: [
      ['1 1 4 5', '5,----- 1----- 6,----- 2---..'],
      ['5 5 1 1', '1-|7,-7,-7,- 7,-6,-7,- 1---2- 3-----'],
      ['1 1 4 5', '5,----- 1----- 6,----- 2---..'],
      ['5 5 1 1', '1-|7,-7,-7,- 7,-6,-7,- 1----- ----..'],
    ],
    verses: [
      [
        'My Bon-nie lies o-ver the o-cean',
        'my Bon-nie lies o-ver the sea',
        'my Bon-nie lies o-ver the o-cean',
        'O bring back my Bon-nie to me',
      ],
      [
        'O blow, ye winds, o-ver the o-cean',
        'and blow, ye winds, o-ver the sea',
        'O blow, ye winds, o-ver the o-cean',
        'and bring back my Bon-nie to me',
      ],
    ],
    refrain: ['Bring back, bring back', 'O bring back my Bon-nie to me, to me', 'bring back, bring back', 'O bring back my Bon-nie to me'],
  },
  {
    ...own,
    ...birthday,
    title: 'Happy Birthday',
    voice: 'high',
    verses: [
      ['Hap-py birth-day to you', 'hap-py birth-day to you', 'hap-py birth-day, our dear friend', 'hap-py birth-day to you'],
      ['Ma-ny hap-py re-turns', 'of the day from us all', 'may your year be full of songs', 'hap-py birth-day to you'],
    ],
    refrain: [],
  },
  {
    ...own,
    title: 'When the Saints Go Marching In',
    voice: 'low',
    style: 'dance',
    tempo: 152,
    key: 65,
    verse: [
      ['1 1', '1-3-4-|5------- --......'],
      ['1 1', '1-3-4-|5------- --......'],
      ['1 1 5 5', '1-3-4-|5---3--- 1---3--- 2------- --......'],
      ['1 1 4 4', '3-3-2-|1-----1- 3---5-5- 4------- ----....'],
      ['1 5 1 1', '3-4-|5---3--- 1---2--- 1------- --......'],
    ],
    chorus: [],
    verses: [
      [
        'Oh, when the saints',
        'go march-ing in',
        'oh, when the saints go march-ing in',
        'Lord, I want to be in that num-ber',
        'when the saints go march-ing in',
      ],
      [
        'Oh, when the sun',
        'be-gins to shine',
        'oh, when the sun be-gins to shine',
        'Lord, I want to be in that num-ber',
        'when the sun be-gins to shine',
      ],
      [
        'Oh, when the drums',
        'be-gin to bang',
        'oh, when the drums be-gin to bang',
        'Lord, I want to be in that num-ber',
        'when the drums be-gin to bang',
      ],
    ],
    refrain: [],
  },
];
