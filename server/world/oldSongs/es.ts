import type { Song } from '#server/room/media/studio/score';
import { birthday, brotherJohn, littleStar, silentNight } from './tunes';

const own = { language: 'es', kind: 'classic', refrain: [] } as const;

export const spanish: readonly Song[] = [
  {
    ...own,
    title: 'La cucaracha',
    voice: 'high',
    style: 'dance',
    tempo: 112,
    key: 65,
    verse: [
      ['1 1', '5,5,5,|1--3-5,5,5, 1--3----'],
      ['1 5', '1--17,--7, 6,6,5,--...'],
      ['5 5', '5,5,5,|7,--2-5,5,5, 7,--2----'],
      ['5 1', '5--65--4 321--...'],
    ],
    chorus: [],
    verses: [
      [
        'La cu-ca-ra-cha, la cu-ca-ra-cha',
        'ya no pue-de ca-mi-nar',
        'por-que no tie-ne, por-que le fal-tan',
        'las dos pa-ti-tas de~a-trás',
      ],
      ['La cu-ca-ra-cha, la cu-ca-ra-cha', 'ya no quie-re ca-mi-nar', 'por-que no tie-ne, por-que le fal-ta', 'la gui-ta-rra pa-ra~an-dar'],
      [
        'La cu-ca-ra-cha, la cu-ca-ra-cha',
        'ya se quie-re~i-r~a bai-lar',
        'por-que~es-ta no-che, por-que~es-ta no-che',
        'to-do~el ba-rrio va~a can-tar',
      ],
    ],
  },
  {
    ...own,
    ...birthday,
    title: 'Cumpleaños feliz',
    voice: 'high',
    verses: [
      ['Cum-ple-a-ños fe-liz', 'cum-ple-a-ños fe-liz', 'te de-se-a-mos to-dos', 'cum-ple-a-ños fe-liz'],
      ['Que los cum-plas fe-liz', 'que los cum-plas fe-liz', 'que los cum-plas, y~a can-tar', 'que los cum-plas fe-liz'],
    ],
  },
  {
    ...own,
    ...littleStar,
    title: 'Estrellita, ¿dónde estás?',
    voice: 'high',
    verses: [
      [
        'Es-tre-lli-ta, ¿dón-de~es-tás?',
        'Me pre-gun-to qué se-rás',
        'en el cie-lo~y en el mar',
        'un dia-man-te de ver-dad',
        'Es-tre-lli-ta, ¿dón-de~es-tás?',
        'Me pre-gun-to qué se-rás',
      ],
    ],
  },
  {
    ...own,
    ...brotherJohn,
    title: 'Martinillo',
    voice: 'low',
    verses: [
      [
        'Mar-ti-ni-llo, Mar-ti-ni-llo',
        '¿dón-de~es-tá? ¿dón-de~es-tá?',
        'To-ca la cam-pa-na, to-ca la cam-pa-na',
        'din, don, dan, din, don, dan',
      ],
      ['Mar-ti-ni-llo, Mar-ti-ni-llo', 'ven a-cá, ven a-cá', 'to-ca la cam-pa-na, to-ca la cam-pa-na', 'din, don, dan, din, don, dan'],
    ],
  },
  {
    ...own,
    ...silentNight,
    title: 'Noche de paz',
    voice: 'high',
    verse: [
      silentNight.verse[0]!,
      ['5 5 1 1', "2'---2'- 7---7- 1'---1'- 5-----"],
      ['4 4 1 1', "6--66- 1'--76- 5--65- 3-----"],
      ['4 4 1 1', "6--66- 1'--76- 5--65- 3-----"],
      ['5 5 1 1', "2'--2'2'- 4'--2'7- 1'----- _3'-----"],
      ['1 5 1 1', "1'-5-3- 5--42- 1----- -----."],
    ],
    verses: [
      [
        'No-che de paz, no-che de~a-mor',
        'to-do duer-me~en de-rre-dor',
        'en-tre los as-tros que~es-par-cen su luz',
        'be-lla~a-nun-cian-do~al ni-ñi-to Je-sús',
        'bri-lla la~es-tre-lla de paz',
        'bri-lla la~es-tre-lla de paz',
      ],
    ],
  },
];
