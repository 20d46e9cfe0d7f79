import type { IncomingMessage, ServerResponse } from 'node:http';
import * as avataaars from '@dicebear/avataaars';
import { createAvatar, type StyleOptions } from '@dicebear/core';
import { Gender } from '#proto/core/enums_pb';
import { roomPictureOf } from '#server/configuration/roomPictures';
import { roomTabOf } from '#server/configuration/tabs';
import { downloadUrl } from '#server/files/uploads';
import { groupPictureOf } from '#server/groups/choices';
import { pixelsFor } from '#server/pictures/raster';
import type { Service } from '#server/service';

const backgrounds = ['b6f5de', 'ffd6e4', 'cfe0ff', 'e3d8ff', 'ffe6bf'];
const clothes = ['65c9ff', '5199e4', 'ff488e', '929598', 'ffffb1', 'ffafb9', 'a7ffc4', '25557c', 'ffffff', 'ff5c5c'];

/** Colours of skin and hair that go together, and can be told apart in a small picture. */
const complexions = [
  ['ffdbb4', '4a312c'],
  ['edb98a', '2c1b18'],
  ['d08b5b', '2c1b18'],
  ['ffdbb4', 'a55728'],
  ['ae5d29', '2c1b18'],
  ['edb98a', '724133'],
  ['d08b5b', '4a312c'],
  ['8d5030', '1c1210'],
  ['ffdbb4', 'd6b370'],
  ['edb98a', '4a312c'],
  ['ae5d29', '3a2420'],
] as const;

const looks = {
  woman: {
    top: [
      'bigHair',
      'bob',
      'bun',
      'curly',
      'fro',
      'hijab',
      'longButNotTooLong',
      'miaWallace',
      'straight01',
      'straight02',
      'straightAndStrand',
    ],
    facialHairProbability: 0,
  },
  man: {
    top: [
      'dreads01',
      'frizzle',
      'shaggy',
      'shortCurly',
      'shortFlat',
      'shortRound',
      'shortWaved',
      'sides',
      'theCaesar',
      'theCaesarAndSidePart',
      'turban',
      'winterHat02',
    ],
    facialHair: ['beardLight', 'beardMedium', 'moustacheFancy'],
    facialHairProbability: 35,
  },
} satisfies Record<string, avataaars.Options>;

/** A friendly face for who has no picture yet; the same id always gets the same one, in any mood. */
export function drawFace(id: string, gender: Gender, mood: StyleOptions<avataaars.Options> = {}): string {
  const [skin, hair] = complexions[Number(BigInt(id) % BigInt(complexions.length))]!;
  return createAvatar(avataaars, {
    seed: id,
    size: 288,
    backgroundColor: backgrounds,
    clothesColor: clothes,
    hatColor: clothes,
    skinColor: [skin],
    hairColor: [hair],
    facialHairColor: [hair],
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
    ...(gender === Gender.FEMALE ? looks.woman : looks.man),
    ...mood,
  }).toString();
}

/**
 * Answers "/avatar/user/100001" and the same for rooms ("channel") and groups. The query only tells versions apart, so that
 * a new picture gets a new address. Companions ("accompany") work under their own face.
 */
export function serveAvatars({ database }: Service) {
  return async (request: IncomingMessage, response: ServerResponse): Promise<void> => {
    const [, kind, id = ''] = /^\/avatar\/(user|accompany|channel|group)\/(\d{1,18})(?:\?|$)/.exec(request.url ?? '') ?? [];
    const redirect = (address: string) => response.writeHead(302, { Location: address, 'Cache-Control': 'private, max-age=300' }).end();
    const wantedSize = /&x-oss-process=[^&]*/.exec(request.url ?? '')?.[0] ?? '';
    if (kind === 'user' || kind === 'accompany') {
      const person = database.get<{ avatar_key: string; gender: bigint }>('SELECT avatar_key, gender FROM profile WHERE uid = ?', [
        BigInt(id),
      ]);
      if (person?.avatar_key.startsWith('image/')) return void redirect(downloadUrl(person.avatar_key));
      if (person) {
        const draw = () => drawFace(id, Number(person.gender));
        const pixels = await pixelsFor(request.url!, `face ${id} ${person.gender}`, draw);
        response.writeHead(200, { 'Content-Type': pixels ? 'image/png' : 'image/svg+xml', 'Cache-Control': 'private, max-age=600' });
        return void response.end(pixels ?? draw());
      }
    }
    if (kind === 'channel') {
      const room = database.get<{ avatar_key: string; tab_id: bigint }>('SELECT avatar_key, tab_id FROM room WHERE id = ?', [BigInt(id)]);
      const tab = room && roomTabOf(room.tab_id);
      if (room?.avatar_key.startsWith('image/')) return void redirect(downloadUrl(room.avatar_key));
      if (tab) return void redirect(roomPictureOf(BigInt(id), tab) + wantedSize);
    }
    if (kind === 'group') {
      const group = database.get<{ avatar_key: string }>('SELECT avatar_key FROM chat_group WHERE id = ?', [BigInt(id)]);
      if (group) return void redirect(group.avatar_key ? downloadUrl(group.avatar_key) : groupPictureOf(BigInt(id)) + wantedSize);
    }
    response.writeHead(404).end();
  };
}
