import type { Song } from '#server/room/media/studio/score';
import { brotherJohn, joy, littleStar, longerBirthday, oldFriends } from './tunes';

const own = { language: 'id', kind: 'classic', refrain: [] } as const;

export const indonesian: readonly Song[] = [
  {
    ...own,
    ...longerBirthday,
    title: 'Selamat ulang tahun',
    voice: 'high',
    verses: [
      ['Se-la-mat u-lang ta-hun', 'se-la-mat u-lang ta-hun', 'se-la-mat, ka-wan, ba-ha-gia', 'se-la-mat u-lang ta-hun'],
      ['Pan-jang u-mur-nya, ka-wan', 'se-hat se-la-lu ri-ang', 'se-mo-ga se-mua ha-ra-pan', 'ter-ca-pai di ta-hun-mu'],
    ],
  },
  {
    ...own,
    ...brotherJohn,
    title: 'Bapak Jakob',
    voice: 'low',
    verse: [brotherJohn.verse[0]!, ['1 1', '3-4-5-5- 3-4-5-5-'], brotherJohn.verse[2]!, brotherJohn.verse[3]!],
    verses: [
      [
        'Ba-pak Ja-kob, ba-pak Ja-kob',
        'ma-sih ti-dur, ma-sih ti-dur',
        'lon-ceng su-dah bu-nyi, lon-ceng su-dah bu-nyi',
        'ding, dang, dong, ding, dang, dong',
      ],
    ],
  },
  {
    ...own,
    ...littleStar,
    title: 'Kelip-kelip bintangku',
    voice: 'high',
    verses: [
      [
        'Ke-lip, ke-lip, bin-tang-ku',
        'a-pa-kah kau di si-tu',
        'ting-gi di a-tas bu-mi',
        'ba-gai in-tan di la-ngit',
        'Ke-lip, ke-lip, bin-tang-ku',
        'a-pa-kah kau di si-tu',
      ],
    ],
  },
  {
    ...own,
    ...joy,
    title: 'Nyanyian gembira',
    voice: 'high',
    verses: [
      ['Ma-ri, ka-wan, ma-ri nya-nyi', 'hi-lang-kan-lah le-lah-mu', 'ta-ngan ki-ta ber-gan-de-ngan', 'ma-lam i-ni mi-lik-mu'],
      ['Bu-lan na-ik, bin-tang da-tang', 'i-kut du-duk ber-sa-ma', 'sa-tu la-gu, sa-tu ha-ti', 'sa-tu ru-ang yang sa-ma'],
    ],
  },
  {
    ...own,
    ...oldFriends,
    title: 'Kawan lama',
    voice: 'low',
    verses: [
      ['Ki-ta i-ngat ka-wan la-ma', 'yang per-nah ber-sa-ma', 'se-ge-las teh dan ce-ri-ta', 'un-tuk ka-wan la-ma'],
      ['Ja-lan jauh su-dah di-tem-puh', 'la-ut me-mi-sah-kan', 'ta-pi la-gu yang ki-ta tahu', 'mem-ba-wa kau pu-lang'],
    ],
  },
];
