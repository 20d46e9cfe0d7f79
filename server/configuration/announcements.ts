/*
 * Encodes the start screen announcements as a protobuf message in the reader's language and tells
 * whether an announcement's id is still current. The binary list is handed out under its own
 * configuration key; the id check answers apps that ask about announcements they name.
 */
import { create, toBinary } from '@bufbuild/protobuf';
import { OpenScreenAdListSchema } from '#proto/app/app_pb';
import { coverUrl } from '#server/pictures/pictures';
import { named } from './names';

export const ANNOUNCEMENTS = 'APP_OPENSCREEN_AD';
const MONTH_S = 30 * 86_400;

/** What fills the screen for some seconds when the app starts, one on a day, in this order. Without any, nothing does. */
const announcements = [
  { id: 1, name: 'Play the tournament', icon: 'trophy', colours: ['5B2BD6', 'FF3C8C'], link: 'ombrel://championship', seconds: 5 },
  {
    id: 2,
    name: 'Collect the cards',
    icon: 'joker',
    colours: ['7E4AFE', 'FF5C8A'],
    link: '/omcCommonality/cards/?fullScreen=0',
    seconds: 5,
  },
] as const;

/**
 * Ids must stay with their announcement: taking an entry out of the list turns the answer for its
 * id to false.
 */
export const isAnnounced = (id: bigint): boolean => announcements.some((one) => one.id === Number(id));

/**
 * The end is counted anew from each call, in whole seconds: at 1,000,000,000,999 ms it is
 * 1,000,000,000 + 2,592,000 = 1,002,592,000.
 */
export const announcementsIn = (language: string, now: number): Uint8Array =>
  toBinary(
    OpenScreenAdListSchema,
    create(OpenScreenAdListSchema, {
      advertisement: announcements.map(({ id, name, icon, colours, link, seconds }, place) => ({
        adId: BigInt(id),
        imageUrl: coverUrl(icon, colours, 'screen', named(name, language)),
        jumpUrl: link,
        showDuration: seconds,
        priority: place + 1,
        endAt: BigInt(Math.floor(now / 1000) + MONTH_S),
      })),
    }),
  );
