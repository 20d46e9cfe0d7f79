/*
 * Offers a fixed set of short sounds, described as strokes and turned into wave files when
 * somebody asks for one, beside a few emoticons. The table of categories feeds everything: ids
 * come from positions in it, addresses from the ids, and the map of files is built from both when
 * the module loads. The calls hand out ids, translated names and addresses; the HTTP handler then
 * finds the strokes by that same address. What is stored per person is when they last used or took
 * something.
 */
import type { IncomingMessage, ServerResponse } from 'node:http';
import type { MessageInitShape } from '@bufbuild/protobuf';
import { ChannelMusic } from '#proto/channelmusic/channel_music_pb';
import { CategoryType, type MessageSchema, type VoiceBallCategoryV2Schema } from '#proto/channelmusic/voice_ball_pb';
import { callerOf, languageOf } from '#server/base/caller';
import type { Router, Service } from '#server/base/service';
import { named } from '#server/configuration/names';
import { sendSound } from '#server/files/sendSound';
import { coverUrl, pictureUrl } from '#server/pictures/pictures';
import { gradients } from '#ui/pictures/plugin/colours';
import { type Stroke, waveFile } from './synthesizer';

interface QuickSound {
  /**
   * Also the key for translation and for the list of ambient sounds: a sound renamed here but not
   * there silently drops out of getChannelSoundEffect.
   */
  name: string;
  /** The ones that everybody has at hand. */
  isUsual?: boolean;
  /** What others can say to it with one tap */
  reply?: { name: string; strokes: readonly Stroke[] };
  strokes: readonly Stroke[];
}

/** So many strokes after each other; the same ones each time. */
const many = (count: number, stroke: (index: number, chance: number) => Stroke): Stroke[] =>
  Array.from({ length: count }, (_, index) => stroke(index, Math.abs(Math.sin(index * 12.9898) * 43758.5453) % 1));
/**
 * One stroke for each pitch, all with the same start and length, so they sound together: chord(0,
 * 140, 392, 494) gives two brass strokes at 0.
 */
const chord = (at: number, length: number, ...pitches: number[]): Stroke[] => pitches.map((pitch) => ['brass', at, length, pitch]);

/**
 * Order matters: ids are counted from the positions, so a sound or category put in between changes
 * the id and address of those after it. Add at the end instead. A category has room for 100 sounds
 * before its ids run into the next one's, and a ninth category would collide with the emoticons.
 */
const categories: readonly { name: string; icon: string; sounds: readonly QuickSound[] }[] = [
  {
    name: 'Cheering',
    icon: 'party-popper',
    sounds: [
      { name: 'Applause', isUsual: true, strokes: many(160, (index, chance) => ['clap', index * 14 + chance * 40, 50 + chance * 40, 900]) },
      {
        name: 'Ta-da!',
        isUsual: true,
        strokes: [...chord(0, 140, 392, 494), ...chord(170, 900, 523, 659, 784)],
        reply: { name: 'Bravo!', strokes: many(60, (index, chance) => ['clap', index * 14 + chance * 40, 50 + chance * 40, 900]) },
      },
      { name: 'Drum roll', strokes: [...many(44, (index) => ['drum', index * 38, 70, 190]), ['clap', 1700, 900, 6000]] },
      {
        name: 'Victory',
        strokes: [...chord(0, 130, 523), ...chord(150, 130, 523), ...chord(300, 130, 523), ...chord(450, 1000, 523, 659, 784, 1047)],
      },
    ],
  },
  {
    name: 'Jokes',
    icon: 'clown-face',
    sounds: [
      {
        name: 'Ba dum tss',
        isUsual: true,
        strokes: [
          ['drum', 0, 180, 170],
          ['drum', 190, 220, 120],
          ['clap', 430, 800, 7000],
        ],
      },
      {
        name: 'Oh no…',
        isUsual: true,
        strokes: [
          ['brass', 0, 330, 311, 305],
          ['brass', 360, 330, 294, 288],
          ['brass', 720, 330, 277, 271],
          ['brass', 1080, 1100, 262, 225],
        ],
      },
      { name: 'Boing', strokes: many(7, (index) => ['whistle', index * 90, 110, 160 + index * 25, 420 - index * 30]) },
      {
        name: 'Slide whistle',
        strokes: [
          ['whistle', 0, 450, 500, 1600],
          ['whistle', 470, 650, 1600, 380],
        ],
      },
      { name: 'Crickets', strokes: many(18, (index) => ['whistle', Math.floor(index / 3) * 330 + (index % 3) * 50, 36, 4300]) },
    ],
  },
  {
    name: 'Games',
    icon: 'video-game',
    sounds: [
      {
        name: 'Right!',
        isUsual: true,
        strokes: [
          ['bell', 0, 140, 988],
          ['bell', 120, 700, 1319],
        ],
      },
      { name: 'Wrong', isUsual: true, strokes: [...chord(0, 260, 116, 123), ...chord(320, 520, 116, 123)] },
      {
        name: 'Ready?',
        isUsual: true,
        strokes: [
          ['whistle', 0, 160, 520, 520],
          ['whistle', 200, 320, 620, 980],
        ],
        reply: {
          name: 'Ready!',
          strokes: [
            ['bell', 0, 160, 784],
            ['bell', 140, 600, 1175],
          ],
        },
      },
      { name: 'Level up', strokes: [523, 659, 784, 1047, 1319].map((pitch, index) => ['bell', index * 80, 420, pitch]) },
      { name: 'Laser', strokes: many(3, (index) => ['whistle', index * 170, 150, 2100, 240]) },
      {
        name: 'Three, two, one',
        strokes: [660, 660, 660, 1320].map((pitch, index) => ['bell', index * 600, index < 3 ? 250 : 900, pitch]),
      },
    ],
  },
];

/** Pictures instead of sounds */
const emoticons = ['flexed-biceps', 'clapping-hands', 'face-with-tears-of-joy', 'sleeping-face', 'crying-face', 'fire', 'trophy', 'skull'];

/**
 * Takes the ninth place in the same scheme, which is why the emoticons' own ids start at 900.
 */
const EMOTICONS = 9n;
/**
 * Categories count from 1 and positions from 0: "Boing", third in the second category, is 202.
 */
const idOf = (category: number, position: number) => BigInt((category + 1) * 100 + position);
/**
 * Far above the sounds' own ids, so both kinds fit in one map: the reply to "Ta-da!", 101, is
 * 10101.
 */
const replyTo = (id: bigint) => id + 10_000n;
const addressOf = (id: bigint) => `/sounds/${id}.wav`;

/**
 * Holds strokes, not finished waves. A reply gets an entry of its own, as it is fetched like any
 * other sound.
 */
const files = new Map(
  categories.flatMap(({ sounds }, category) =>
    sounds.flatMap(({ strokes, reply }, position) => {
      const id = idOf(category, position);
      return [[addressOf(id), strokes] as const, ...(reply ? [[addressOf(replyTo(id)), reply.strokes] as const] : [])];
    }),
  ),
);

type Message = MessageInitShape<typeof MessageSchema>;

/** All sounds by category, and then the pictures, in somebody's language; and those that everybody has at hand. */
function catalogueIn(language: string) {
  // Filled while the categories are mapped below, so it keeps their order and shares its messages
  // with them.
  const usual: Message[] = [];
  const categoryList: MessageInitShape<typeof VoiceBallCategoryV2Schema>[] = categories.map(({ name, icon, sounds }, category) => {
    const categoryId = BigInt(category + 1);
    const categoryName = named(name, language);
    const messageList = sounds.map(({ name: sound, isUsual, reply }, position): Message => {
      const voiceId = idOf(category, position);
      const voiceName = named(sound, language);
      const soundReplyId = replyTo(voiceId);
      // The list stays empty for a sound without a reply, because no file exists at that address.
      const replyList = reply
        ? [{ soundReplyId, soundReplyName: named(reply.name, language), soundReplyUrl: addressOf(soundReplyId) }]
        : [];
      const value = { voiceId, voiceName, voiceSubtitle: voiceName, voiceUrl: addressOf(voiceId), categoryId, categoryName, replyList };
      const message = { content: { case: 'soundEffect', value } } as const;
      if (isUsual) usual.push(message);
      return message;
    });
    const categoryImageUrl = coverUrl(icon, gradients.play);
    return { categoryId, categoryName, categoryImageUrl, categoryType: CategoryType.CATEGORY_TYPE_AUDIO, authorName: 'Vemo', messageList };
  });
  const categoryName = named('Pictures', language);
  // Comes after the sounds' categories; the eight emoticons get the ids 900 to 907.
  categoryList.push({
    categoryId: EMOTICONS,
    categoryName,
    categoryImageUrl: coverUrl('smiling-face-with-sunglasses', gradients.warm),
    categoryType: CategoryType.CATEGORY_TYPE_EMOTICON,
    messageList: emoticons.map((icon, position) => ({
      content: { case: 'emoticon', value: { id: 900n + BigInt(position), url: pictureUrl(icon), categoryId: EMOTICONS, categoryName } },
    })),
  });
  return { usual, categoryList };
}

/** What suits any room, without a face to it */
const ambient: readonly string[] = ['Applause', 'Ta-da!', 'Drum roll', 'Victory', 'Ba dum tss', 'Oh no…', 'Crickets', 'Three, two, one'];

/**
 * Removes both times that the calls below note for the person.
 */
export const forgetPerson = ({ database }: Service, uid: bigint): void =>
  void database.run('DELETE FROM quick_chat_use WHERE uid = ?', [uid]);

export function routes(router: Router, { database, now }: Service) {
  // A column's name can't be bound as a parameter, so it goes into the SQL text; its type admits
  // just these two literals. On a conflict with an existing row this one column changes and the
  // other time stays. The numbered ?2 lets one value serve both the insert and the update.
  const note = (column: 'used_at' | 'taken_at', uid: bigint) => {
    database.run(`INSERT INTO quick_chat_use (uid, ${column}) VALUES (?1, ?2) ON CONFLICT DO UPDATE SET ${column} = ?2`, [uid, now()]);
    return {};
  };
  router.rpc(ChannelMusic.method.reportUseVoiceBallQuickChat, (_request, context) => note('used_at', callerOf(context)));
  router.rpc(ChannelMusic.method.takeVoiceBall, (_request, context) => note('taken_at', callerOf(context)));

  router.rpc(ChannelMusic.method.getChannelSoundEffect, (_request, context) => ({
    soundList: categories.flatMap(({ sounds }, category) =>
      sounds.flatMap(({ name }, position) => {
        // Counted before the choice is made, so a sound has the same id here as in the catalogue:
        // "Crickets" is 204 in both.
        const id = idOf(category, position);
        return ambient.includes(name) ? { id: String(id), name: named(name, languageOf(context)), downloadUrl: addressOf(id) } : [];
      }),
    ),
  }));

  // Without a category, which arrives as 0, the answer holds all of them and the usual sounds.
  // With one, the usual sounds are left out, and an unknown id gives an empty list.
  router.rpc(ChannelMusic.method.getVoiceBallListV2, ({ categoryId }, context) => {
    const { usual, categoryList } = catalogueIn(languageOf(context));
    return {
      default: categoryId ? [] : usual,
      categoryList: categoryList.filter((category) => !categoryId || category.categoryId === categoryId),
    };
  });
}

/** Answers everything below "/sounds/". */
export function serveSounds(request: IncomingMessage, response: ServerResponse): void {
  // The whole URL must match an address from the catalogue; even a query after ".wav" leads to a
  // 404.
  const strokes = files.get(request.url!);
  if (!strokes) return void response.writeHead(404).end();
  sendSound(request, response, waveFile(strokes), 'audio/wav');
}
