import type { IncomingMessage, ServerResponse } from 'node:http';
import { createAvatar, type StyleOptions } from '@dicebear/core';
import * as toonHead from '@dicebear/toon-head';
import { Gender } from '#proto/core/enums_pb';
import { roomPictureOf } from '#server/configuration/roomPictures';
import { roomTabOf } from '#server/configuration/tabs';
import { downloadUrl } from '#server/files/uploads';
import { groupPictureOf } from '#server/groups/choices';
import { pixelsFor } from '#server/pictures/raster';
import type { Service } from '#server/service';

const backgrounds = ['b6f5de', 'ffd6e4', 'cfe0ff', 'e3d8ff', 'ffe6bf'];

/** A friendly face for who has no picture yet; the same id always gets the same one, in any mood. */
export function drawFace(id: string, gender: Gender, mood: StyleOptions<toonHead.Options> = {}): string {
  const isWoman = gender === Gender.FEMALE;
  return createAvatar(toonHead, {
    seed: id,
    size: 288,
    backgroundColor: backgrounds,
    mouth: ['laugh', 'smile'],
    eyebrows: ['happy', 'neutral', 'raised'],
    beardProbability: isWoman ? 0 : 45,
    rearHairProbability: isWoman ? 100 : 0,
    ...(isWoman && { hair: ['bun', 'sideComed'] as const }),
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
