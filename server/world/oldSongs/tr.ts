import type { Song } from '#server/room/media/studio/score';
import { birthday, brotherJohn, joy, littleStar, oldFriends } from './tunes';

const own = { language: 'tr', kind: 'classic', refrain: [] } as const;

export const turkish: readonly Song[] = [
  {
    ...own,
    ...birthday,
    title: 'Mutlu yıllar sana',
    voice: 'high',
    verses: [
      ['Mut-lu yıl-lar sa-na', 'mut-lu yıl-lar sa-na', 'mut-lu yıl-lar, can dos-tum', 'mut-lu yıl-lar sa-na'],
      ['İ-yi ki doğ-dun sen', 'i-yi ki var-sın sen', 'hep böy-le gül-sün yü-zün', 'i-yi ki doğ-dun sen'],
    ],
  },
  {
    ...own,
    ...littleStar,
    title: 'Parla küçük yıldızım',
    voice: 'high',
    verses: [
      [
        'Par-la, kü-çük yıl-dı-zım',
        'ner-de-sin, ne ya-par-sın',
        'gök-yü-zün-de, yük-sek-te',
        'bir el-mas gi-bi par-la',
        'Par-la, kü-çük yıl-dı-zım',
        'ner-de-sin, ne ya-par-sın',
      ],
    ],
  },
  {
    ...own,
    ...brotherJohn,
    title: 'Tembel çocuk',
    voice: 'low',
    verses: [
      ['Tem-bel ço-cuk, tem-bel ço-cuk', 'kalk-sa-na, kalk-sa-na', 'ar-tık sa-bah ol-du, ar-tık sa-bah ol-du', 'gü-nay-dın, gü-nay-dın'],
    ],
  },
  {
    ...own,
    ...joy,
    title: 'Neşeye şarkı',
    voice: 'high',
    verses: [['Ge-lin, dost-lar, el e-le-yiz', 'şar-kı söy-ler ge-ce-miz', 'her e-vin bir ı-şı-ğı var', 'her ka-pı-da se-si-miz']],
  },
  {
    ...own,
    ...oldFriends,
    title: 'Eski dostlar',
    voice: 'low',
    verses: [
      ['Es-ki dost-lar u-nu-tul-maz', 'yol-lar u-zak ol-sa', 'bir çay da-ha ko-yun ba-na', 'es-ki gün-le-ri-me'],
      ['Bir-lik-te koş-tuk yol-lar-da', 'gül-dük, dur-duk, sus-tuk', 'şim-di ses-ler a-ra-mız-da', 'es-ki bir şar-kı-dır'],
    ],
  },
];
