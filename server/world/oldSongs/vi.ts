import type { Song } from '#server/room/media/studio/score';
import { birthday, brotherJohn, joy, littleStar, oldFriends } from './tunes';

const own = { language: 'vi', kind: 'classic', refrain: [] } as const;

export const vietnamese: readonly Song[] = [
  {
    ...own,
    ...brotherJohn,
    title: 'Kìa con bướm vàng',
    voice: 'high',
    verses: [
      [
        'Kìa con bướm vàng, kìa con bướm vàng',
        'xòe đôi cánh, xòe đôi cánh',
        'tung cánh bay năm ba vòng, tung cánh bay năm ba vòng',
        'em ngồi xem, em ngồi xem',
      ],
    ],
  },
  {
    ...own,
    ...birthday,
    title: 'Mừng sinh nhật',
    voice: 'high',
    verses: [
      ['Mừng sinh nhật bạn hiền ơi', 'mừng sinh nhật bạn hiền ơi', 'mừng bạn thêm một tuổi thật xinh', 'mừng sinh nhật bạn hiền ơi'],
      ['Thổi nến đi rồi ước nhé', 'bánh ngọt chia đều cả nhà', 'tiếng hát vang lên suốt đêm nay', 'mừng sinh nhật bạn hiền ơi'],
    ],
  },
  {
    ...own,
    ...littleStar,
    title: 'Ngôi sao nhỏ',
    voice: 'high',
    verses: [
      [
        'Lấp lánh kìa ngôi sao nhỏ xinh',
        'sao ở đâu mà sáng lung linh',
        'trên trời cao xa tít muôn trùng',
        'như hạt ngọc soi giữa đêm đông',
        'Lấp lánh kìa ngôi sao nhỏ xinh',
        'sao ở đâu mà sáng lung linh',
      ],
    ],
  },
  {
    ...own,
    ...joy,
    title: 'Cùng nhau hát',
    voice: 'low',
    verses: [
      [
        'Cùng nhau hát nào các bạn bè ơi',
        'đêm nay trăng sáng rọi khắp nơi',
        'bàn tay ta nắm chặt lấy bàn tay',
        'tiếng cười vang xa mãi không thôi',
      ],
    ],
  },
  {
    ...own,
    ...oldFriends,
    title: 'Bạn cũ',
    voice: 'low',
    verses: [
      ['Bạn cũ ơi bạn có nhớ ngày xưa', 'ta cùng nhau tan học về', 'mời bạn thêm một chén trà ấm nhé', 'cho tình bạn những năm nào'],
    ],
  },
];
