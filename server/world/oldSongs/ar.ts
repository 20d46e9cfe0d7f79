/*
 * Holds the Arabic songs as plain data: each takes its melody from a shared tune and adds a title,
 * a voice and words to sing.
 */
import type { Song } from '#server/room/media/studio/score';
import { brotherJohn, joy, littleStar, longerBirthday, oldFriends } from './tunes';

/**
 * Spread first in each song, so a tune or the song itself can still override these values. None of
 * these songs has words for a refrain.
 */
const own = { language: 'ar', kind: 'classic', refrain: [] } as const;

/**
 * Hyphens cut words into sung parts, and their number has to fit the tune. The last song shares
 * oldFriends with "Auld Lang Syne": both have 8, 6, 8 and 6 parts in their lines, which is why its
 * last word is cut into three there but into two in the first line.
 */
export const arabic: readonly Song[] = [
  {
    ...own,
    ...longerBirthday,
    title: 'سنة حلوة يا جميل',
    voice: 'high',
    verses: [
      ['س-نة حل-وة يا ج-ميل', 'س-نة حل-وة يا ج-ميل', 'س-نة حل-وة يا ص-دي-قي', 'س-نة حل-وة يا ج-ميل'],
      ['س-نة حل-وة يا ج-ميل', 'س-نة حل-وة يا ج-ميل', 'س-نة حل-وة يا ص-دي-قي', 'س-نة حل-وة يا ج-ميل'],
    ],
  },
  {
    ...own,
    ...littleStar,
    title: 'يا نجمة يا صغيرة',
    voice: 'high',
    verses: [
      [
        'يا نج-مة يا ص-غي-رة',
        'فين أن-ت يا م-ني-رة',
        'فوق ال-دن-يا ال-عا-لية',
        'زي ال-ما-سة ال-غا-لية',
        'يا نج-مة يا ص-غي-رة',
        'فين أن-ت يا م-ني-رة',
      ],
    ],
  },
  {
    ...own,
    ...brotherJohn,
    title: 'يا حسن قوم',
    voice: 'low',
    verses: [['يا ح-سن قوم، يا ح-سن قوم', 'صبح ال-خير، صبح ال-خير', 'الج-رس ب-ين-ا-دي، الج-رس ب-ين-ا-دي', 'دن دن دن، دن دن دن']],
  },
  {
    ...own,
    ...joy,
    title: 'غنوا معانا',
    voice: 'high',
    verses: [['غن-وا م-عا-نا يا اص-حابي', 'ال-لي-لة دي لي-لت-نا', 'شاي و-سك-ر و-ح-كا-ية', 'وال-ق-مر ع-لى با-بنا']],
  },
  {
    ...own,
    ...oldFriends,
    title: 'أصحاب زمان',
    voice: 'low',
    verses: [['أص-حاب ز-مان ما ن-نسا-هم', 'مه-ما را-حوا غا-بوا', 'ك-با-ية شاي و-نح-كي سوا', 'عن أي-ام ز-ما-ن']],
  },
];
