import type { Song } from '#server/room/media/studio/score';
import { birthday, brotherJohn, joy, littleStar, longerBirthday, oldFriends } from './tunes';

const own = { language: 'tl', kind: 'classic', refrain: [] } as const;

export const filipino: readonly Song[] = [
  {
    ...own,
    ...birthday,
    title: 'Maligayang bati',
    voice: 'high',
    verse: [birthday.verse[0]!, birthday.verse[1]!, longerBirthday.verse[2]!, birthday.verse[3]!],
    verses: [
      ['Ma-li-ga-yang ba-ti', 'sa i-yong pag-si-lang', 'ma-li-ga-yang, ma-li-ga-yang', 'ma-li-ga-yang ba-ti'],
      ['Ma-ha-ba ang bu-hay', 'ma-ta-mis ang keyk mo', 'mag-ka-kan-ta, mag-sa-sa-yaw', 'ma-li-ga-yang ba-ti'],
    ],
  },
  {
    ...own,
    ...littleStar,
    title: 'Kislap, bituin',
    voice: 'high',
    verses: [
      [
        'Kis-lap, kis-lap, bi-tu-in',
        'na-sa-an ka, sa-bi-hin',
        'sa i-ta-as ng mun-do',
        'tu-lad mo ay bri-llan-te',
        'Kis-lap, kis-lap, bi-tu-in',
        'na-sa-an ka, sa-bi-hin',
      ],
    ],
  },
  {
    ...own,
    ...brotherJohn,
    title: 'Kaibigan, gising na',
    voice: 'low',
    verses: [
      [
        'Ka-i-bi-gan, ka-i-bi-gan',
        'gi-sing na, gi-sing na',
        'tu-nog ng kam-pa-na, tu-nog ng kam-pa-na',
        'ding, dang, dong, ding, dang, dong',
      ],
    ],
  },
  {
    ...own,
    ...joy,
    title: 'Halika, umawit',
    voice: 'high',
    verses: [['Ha-li-ka na, u-ma-wit na', 'ma-li-wa-nag ang bu-wan', 'ang ta-ha-nan ng pu-so ko', 'ay ang i-yong ha-lak-hak']],
  },
  {
    ...own,
    ...oldFriends,
    title: 'Lumang kaibigan',
    voice: 'low',
    verses: [['Ang lu-mang ka-i-bi-gan ko', 'di ma-li-li-mu-tan', 'i-sang ta-sang ka-pe mu-na', 'ba-go ka lu-mi-san']],
  },
];
