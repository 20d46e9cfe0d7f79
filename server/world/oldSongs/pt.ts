import type { Song } from '#server/room/media/studio/score';
import { birthday, brotherJohn, littleStar, silentNight } from './tunes';

const own = { language: 'pt', kind: 'classic', refrain: [] } as const;

export const portuguese: readonly Song[] = [
  {
    ...own,
    ...birthday,
    title: 'Parabéns pra você',
    voice: 'high',
    verses: [
      ['Pa-ra-béns pra vo-cê', 'pa-ra-béns pra vo-cê', 'pa-ra-béns, meu a-mi-go', 'pa-ra-béns pra vo-cê'],
      ['Mui-ta paz, mui-ta luz', 'mui-ta mú-si-ca~e pão', 'can-ta~a ru-a, can-to eu', 'pa-ra-béns pra vo-cê'],
    ],
  },
  {
    ...own,
    ...littleStar,
    title: 'Brilha, brilha, estrelinha',
    voice: 'high',
    verses: [
      [
        'Bri-lha, bri-lha,~es-tre-li-nha',
        'que-ro ver vo-cê bri-lhar',
        'lá no al-to, bem no céu',
        'um di-a-man-te~a me~o-lhar',
        'Bri-lha, bri-lha,~es-tre-li-nha',
        'que-ro ver vo-cê bri-lhar',
      ],
    ],
  },
  {
    ...own,
    ...brotherJohn,
    title: 'Meu lanchinho',
    voice: 'low',
    verses: [
      [
        'Meu lan-chi-nho, meu lan-chi-nho',
        'vou co-mer, vou co-mer',
        'pra fi-car for-ti-nho, pra fi-car for-ti-nho',
        'e cres-cer, e cres-cer',
      ],
      ['Meu a-mi-go, meu a-mi-go', 'vem co-mer, vem co-mer', 'ca-be~um pou-co~a ca-da, ca-be~um pou-co~a ca-da', 'po-de crer, po-de crer'],
    ],
  },
  {
    ...own,
    title: 'Dó, ré, mi, fá',
    voice: 'high',
    style: 'bossa',
    tempo: 126,
    key: 65,
    verse: [
      ['1 4', '1-2-3-4- --4-4---'],
      ['1 5', '1-2-1-2- --2-2---'],
      ['1 1', '1-5-4-3- --3-3---'],
      ['1 4', '1-2-3-4- --4-4---'],
    ],
    chorus: [],
    verses: [
      ['Dó, ré, mi, fá, fá, fá', 'dó, ré, dó, ré, ré, ré', 'dó, sol, fá, mi, mi, mi', 'dó, ré, mi, fá, fá, fá'],
      ['Dó, ré, mi, fá, fá, fá', 'dó, ré, dó, ré, ré, ré', 'dó, sol, fá, mi, mi, mi', 'dó, ré, mi, fá, fá, fá'],
    ],
  },
  {
    ...own,
    ...silentNight,
    title: 'Noite feliz',
    voice: 'high',
    verses: [
      [
        'Noi-te fe-liz, noi-te fe-liz',
        'ó Se-nhor, Deus de~a-mor',
        'po-bre-zi-nho nas-ceu em Be-lém',
        'eis na la-pa Je-sus, nos-so bem',
        'dor-me~em paz, ó Je-sus',
        'dor-me~em paz, ó Je-sus',
      ],
    ],
  },
];
