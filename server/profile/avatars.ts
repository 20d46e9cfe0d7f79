import type { IncomingMessage, ServerResponse } from 'node:http';
import * as avataaars from '@dicebear/avataaars';
import { createAvatar, type StyleOptions } from '@dicebear/core';
import { Gender } from '#proto/core/enums_pb';
import { markedBy } from '#server/base/connection/marks';
import type { Service } from '#server/base/service';
import { roomPictureOf } from '#server/configuration/roomPictures';
import { roomTabOf } from '#server/configuration/tabs';
import { downloadUrl } from '#server/files/uploads';
import { groupPictureOf } from '#server/groups/choices';
import { type ChatGroup, isKnownTo } from '#server/groups/groups';
import { coverUrl } from '#server/pictures/pictures';
import { pixelsFor } from '#server/pictures/raster';

const backgrounds = ['b6f5de', 'ffd6e4', 'cfe0ff', 'e3d8ff', 'ffe6bf'];
const clothes = ['65c9ff', '5199e4', 'ff488e', '929598', 'ffffb1', 'ffafb9', 'a7ffc4', '25557c', 'ffffff', 'ff5c5c'];

/** Colours of skin and hair that go together, and can be told apart in a small picture. */
const complexions = {
  pale: [
    ['ffdbb4', 'd6b370'],
    ['ffdbb4', 'a55728'],
    ['ffdbb4', '4a312c'],
    ['edb98a', '724133'],
  ],
  light: [
    ['ffdbb4', '2c1b18'],
    ['edb98a', '2c1b18'],
    ['edb98a', '4a312c'],
  ],
  tan: [
    ['edb98a', '2c1b18'],
    ['d08b5b', '2c1b18'],
    ['d08b5b', '4a312c'],
    ['ae5d29', '2c1b18'],
  ],
  dark: [
    ['8d5030', '1c1210'],
    ['ae5d29', '1c1210'],
    ['614335', '1c1210'],
  ],
} satisfies Record<string, readonly (readonly [skin: string, hair: string])[]>;

const hair = {
  woman: ['bigHair', 'bob', 'bun', 'curly', 'longButNotTooLong', 'miaWallace', 'straight01', 'straight02', 'straightAndStrand'],
  man: ['shaggy', 'shortCurly', 'shortFlat', 'shortRound', 'shortWaved', 'sides', 'theCaesar', 'theCaesarAndSidePart', 'winterHat02'],
} as const;

type Top = NonNullable<avataaars.Options['top']>[number];
interface Looks {
  readonly skins: readonly (keyof typeof complexions)[];
  /** What some wear there beside the hair that is seen everywhere; instead of it where `only` says so */
  readonly women?: readonly Top[];
  readonly men?: readonly Top[];
  readonly only?: true;
}

/** Names and faces should fit: how people may look, by where they come from. */
const looksOf: readonly (readonly [countries: string, looks: Looks])[] = [
  [
    'NG KE GH ZA ET TZ UG CM SN CI',
    {
      skins: ['dark'],
      women: ['fro', 'bun', 'curly', 'bigHair', 'fro'],
      men: ['dreads01', 'frizzle', 'shortCurly', 'theCaesar'],
      only: true,
    },
  ],
  ['EG SA IQ MA AE JO KW QA OM DZ TN LY SY LB YE BH SD', { skins: ['light', 'tan'], women: ['hijab', 'hijab', 'hijab'] }],
  ['TR IR AZ', { skins: ['light'], women: ['hijab'] }],
  ['ID MY BN', { skins: ['light', 'tan'], women: ['hijab', 'hijab', 'hijab'] }],
  ['IN PK BD LK NP', { skins: ['tan'], men: ['turban'] }],
  ['JP KR CN TW HK MO SG VN TH PH MM KH LA', { skins: ['light'] }],
  ['RU UA BY PL DE FR IT GB IE NL SE NO DK FI AT CH CZ ES PT GR RO', { skins: ['pale', 'pale', 'light'] }],
];
const anywhere: Looks = { skins: ['pale', 'light', 'tan', 'dark'], women: ['fro'], men: ['dreads01', 'frizzle'] };

/** Whose face is drawn. */
export interface Portrayed {
  readonly gender: Gender;
  readonly country: string;
}

function appearanceOf(id: string, { gender, country }: Portrayed): avataaars.Options {
  const { skins, women = [], men = [], only } = looksOf.find(([countries]) => countries.split(' ').includes(country))?.[1] ?? anywhere;
  const isWoman = gender === Gender.FEMALE;
  const choices = skins.flatMap((skin): readonly (readonly string[])[] => complexions[skin]);
  const [skin, colour] = choices[Number(BigInt(id) % BigInt(choices.length))] as [string, string];
  const own = isWoman ? women : men;
  return {
    skinColor: [skin],
    hairColor: [colour],
    facialHairColor: [colour],
    top: only ? [...own] : [...(isWoman ? hair.woman : hair.man), ...own],
    facialHair: ['beardLight', 'beardMedium', 'moustacheFancy'],
    facialHairProbability: isWoman ? 0 : 35,
  };
}

/** A friendly face for who has no picture yet; the same id always gets the same one, in any mood. */
export function drawFace(id: string, person: Portrayed, mood: StyleOptions<avataaars.Options> = {}): string {
  return createAvatar(avataaars, {
    seed: id,
    size: 288,
    backgroundColor: backgrounds,
    clothesColor: clothes,
    hatColor: clothes,
    eyes: ['default', 'side'],
    eyebrows: ['defaultNatural', 'raisedExcitedNatural'],
    mouth: ['default', 'smile', 'twinkle'],
    accessories: ['prescription01', 'prescription02', 'round'],
    accessoriesColor: ['262e33'],
    accessoriesProbability: 15,
    clothing: [
      'blazerAndShirt',
      'blazerAndSweater',
      'collarAndSweater',
      'hoodie',
      'overall',
      'shirtCrewNeck',
      'shirtScoopNeck',
      'shirtVNeck',
    ],
    ...appearanceOf(id, person),
    ...mood,
  }).toString();
}

/** People begin with a face of the service, and keep the one that they saw as they signed up: "face/123". */
export const isDrawnFace = (key: string): boolean => /^face\/\d{1,9}$/.test(key);

const nobody = coverUrl('bust-in-silhouette', ['E6E9F2', 'C9CFDD'], 'square');

/**
 * Answers "/avatar/user/100001" and the same for rooms ("channel") and groups. The query only tells versions apart, so that
 * a new picture gets a new address. Companions ("accompany") work under their own face.
 */
export function serveAvatars(service: Service) {
  const { database } = service;
  return async (request: IncomingMessage, response: ServerResponse): Promise<void> => {
    const [, kind, id = ''] = /^\/avatar\/(user|accompany|channel|group)\/(\d{1,18})(?:\?|$)/.exec(request.url ?? '') ?? [];
    const [, seed] = /^\/avatar\/face\/(\d{1,9})\?/.exec(request.url ?? '') ?? [];
    const sendFace = async (seed: string, { gender, country }: Portrayed) => {
      const draw = () => drawFace(seed, { gender, country });
      const pixels = await pixelsFor(request.url!, `face ${seed} ${gender} ${country}`, draw);
      response.writeHead(200, { 'Content-Type': pixels ? 'image/webp' : 'image/svg+xml', 'Cache-Control': 'private, max-age=600' });
      return void response.end(pixels ?? draw());
    };
    if (seed) {
      const asked = new URL(request.url!, 'http://face').searchParams;
      return sendFace(seed, { gender: Number(asked.get('gender')), country: asked.get('country') ?? '' });
    }
    const redirect = (address: string) => response.writeHead(302, { Location: address, 'Cache-Control': 'private, max-age=300' }).end();
    const wantedSize = /&x-oss-process=[^&]*/.exec(request.url ?? '')?.[0] ?? '';
    if (kind === 'user' || kind === 'accompany') {
      const person = database.get<{ avatar_key: string; gender: bigint; country: string; cancelled_at: bigint | null }>(
        'SELECT avatar_key, gender, country, cancelled_at FROM profile LEFT JOIN account USING (uid) WHERE uid = ?',
        [BigInt(id)],
      );
      // Who has deleted their account has no face any more, nor gets somebody else's.
      if (person?.cancelled_at) return void redirect(nobody + wantedSize);
      if (person?.avatar_key.startsWith('image/')) return void redirect(downloadUrl(person.avatar_key));
      if (person) {
        const { avatar_key, country, gender } = person;
        return sendFace(isDrawnFace(avatar_key) ? avatar_key.slice('face/'.length) : id, { country, gender: Number(gender) });
      }
    }
    if (kind === 'channel') {
      const room = database.get<{ avatar_key: string; next_avatar_key: string; tab_id: bigint }>(
        'SELECT avatar_key, next_avatar_key, tab_id FROM room WHERE id = ?',
        [BigInt(id)],
      );
      const tab = room && roomTabOf(room.tab_id);
      // Who has just chosen a picture knows its key before others do.
      const isProposed = room?.next_avatar_key && request.url?.includes(`nouse=${room.next_avatar_key}`);
      const key = (isProposed ? room.next_avatar_key : room?.avatar_key) ?? '';
      if (key.startsWith('image/')) return void redirect(downloadUrl(key));
      if (tab) return void redirect(roomPictureOf(BigInt(id), tab, key.includes('/') ? '' : key) + wantedSize);
    }
    if (kind === 'group') {
      const group = database.get<Pick<ChatGroup, 'id' | 'attribute' | 'avatar_key' | 'new_picture_at'>>(
        'SELECT id, attribute, avatar_key, new_picture_at FROM chat_group WHERE id = ?',
        [BigInt(id)],
      );
      // Whoever was told the picture's key may see it: of a private group, or while it is looked at, not everybody is.
      const isOpen = () => !group!.new_picture_at && isKnownTo(service, group!, markedBy(service.seal, request) ?? 0n);
      const isShown = group?.avatar_key && (request.url!.includes(`nouse=${group.avatar_key}`) || isOpen());
      if (group) return void redirect(isShown ? downloadUrl(group.avatar_key) : groupPictureOf(BigInt(id)) + wantedSize);
    }
    response.writeHead(404).end();
  };
}
