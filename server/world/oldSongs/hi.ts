import type { Song } from '#server/room/media/studio/score';
import { birthday, brotherJohn, joy, littleStar, oldFriends } from './tunes';

const own = { language: 'hi', kind: 'classic', refrain: [] } as const;

export const hindi: readonly Song[] = [
  {
    ...own,
    ...birthday,
    title: 'जन्मदिन मुबारक',
    voice: 'high',
    verses: [
      ['जन्-म-दिन मु-बा-रक', 'जन्-म-दिन मु-बा-रक', 'सौ सा-ल जि-यो यार तुम', 'जन्-म-दिन मु-बा-रक'],
      ['केक का-टो, गा-ओ सब', 'दी-प ज-ले, हँ-सो', 'हर दिन तुम-को खु-शी दे', 'जन्-म-दिन मु-बा-रक'],
    ],
  },
  {
    ...own,
    ...littleStar,
    title: 'टिम टिम करते तारे',
    voice: 'high',
    verses: [['टिम टिम क-र-ते ता-रे', 'तुम कि-त-ने हो प्या-रे', 'दूर ग-गन में र-ह-ते', 'ही-रे जै-से च-म-के', 'टिम टिम क-र-ते ता-रे', 'तुम कि-त-ने हो प्या-रे']],
  },
  {
    ...own,
    ...brotherJohn,
    title: 'उठो भैया',
    voice: 'low',
    verses: [['उ-ठो भै-या, उ-ठो भै-या', 'हु-ई भोर, हु-ई भोर', 'घं-टी ब-ज-ती है, घं-टी ब-ज-ती है', 'टन टन टन, टन टन टन']],
  },
  {
    ...own,
    ...joy,
    title: 'आओ मिलकर गाएँ',
    voice: 'high',
    verses: [['आ-ओ मिल-कर गा-एँ गा-ना', 'रात अ-भी त-क बा-की', 'हा-थों में ले हा-थ हमा-रा', 'चाँद भी अ-प-ना सा-थी']],
  },
  {
    ...own,
    ...oldFriends,
    title: 'यार पुराने',
    voice: 'low',
    verses: [['यार पु-रा-ने याद आ-ते हैं', 'वो दिन भी क्या दिन थे', 'एक प्या-ली चाय और पी लें हम', 'उन या-रों के ना-म']],
  },
];
