import { create, type MessageInitShape } from '@bufbuild/protobuf';
import { Code } from '@connectrpc/connect';
import { DAY_MS } from '#core/clock';
import { DecorationType } from '#proto/core/enums_pb';
import { type IdentityTagSchema, IdentityTagType, type UserInfoSchema } from '#proto/core/user_pb';
import { DateSchema } from '#proto/google/type/date_pb';
import { refusal } from '#server/base/refusal';
import type { Service } from '#server/base/service';
import { regionOf } from '#server/configuration/countries';
import { pictureUrl } from '#server/pictures/pictures';
import { decorationOf, nameColoursOf } from './decorations';

export type UserInfo = MessageInitShape<typeof UserInfoSchema> & { uid: bigint };

interface Row {
  uid: bigint;
  username: string;
  nickname: string;
  gender: bigint;
  birthday: string | null;
  country: string;
  country_changes: bigint;
  language: string;
  signature: string;
  avatar_key: string;
  avatar_url: string;
  created_at: bigint;
  ban_reason: string | null;
  cancelled_at: bigint | null;
  name_colours: bigint | null;
  is_pro: bigint;
  is_host: bigint;
  city: string;
}

/** Beside the names of those who play for others. */
const proGamer: MessageInitShape<typeof IdentityTagSchema> = {
  type: IdentityTagType.GAME_PROS,
  id: 'pro_gamer',
  name: { namespace: 'app', id: 'home_pro_gamer_enter_title', defaultValue: 'Pro Gamer' },
  textColor: '#7A4DFF',
  boxContentColor: '#1F9770FF',
};

/** On the seats and beside the names of those who host rooms for an agency. */
const host: MessageInitShape<typeof IdentityTagSchema> = {
  type: IdentityTagType.HOST,
  id: 'host',
  name: { namespace: 'app', id: 'am_fix_translation_67', defaultValue: 'Host' },
  textColor: '#E0457B',
  boxContentColor: '#1FFF5A93',
  micIconUrl: pictureUrl('studio-microphone'),
};

function dateOf(text: string | null | undefined) {
  if (!text) return undefined;
  const [year, month, day] = text.split('-').map(Number);
  return create(DateSchema, { year, month, day });
}

/** A date of birth as it is stored. Refuses days that don't exist or are still to come, wherever the person lives. */
export function soundBirthday(year: number, month: number, day: number, now: number): string {
  const date = new Date(Date.UTC(year, month - 1, day));
  const text = date.toISOString().slice(0, 10);
  const isReal = year >= 1900 && date.getUTCMonth() === month - 1 && date.getUTCDate() === day;
  if (!isReal || date.getTime() > now + DAY_MS)
    throw refusal(Code.InvalidArgument, 'INVALID_BIRTHDAY', 'This date of birth is not possible');
  return text;
}

function ageOf(birthday: string | null, now: number): number {
  if (!birthday) return 0;
  const today = new Date(now).toISOString().slice(0, 10);
  const age = Number(today.slice(0, 4)) - Number(birthday.slice(0, 4)) - (today.slice(5) < birthday.slice(5) ? 1 : 0);
  return age > 0 ? age : 0;
}

/** So long people are new, and greeted as such. */
export const NEW_FOR_MS = 7 * DAY_MS;

export const isNew = ({ database, now }: Service, uid: bigint): boolean =>
  database.get('SELECT 1 FROM account WHERE uid = ? AND created_at > ?', [uid, now() - NEW_FOR_MS]) !== undefined;

/** People as everybody may see them, in the order of their ids; unknown ids are left out. */
export function userInfosOf({ database, now }: Service, uids: readonly bigint[]): UserInfo[] {
  const rows = database.all<Row>(
    `SELECT profile.*, created_at, ban_reason, cancelled_at, decoration AS name_colours,
       EXISTS (SELECT 1 FROM companion_skill WHERE companion_skill.uid = profile.uid) AS is_pro,
       EXISTS (SELECT 1 FROM agency_member WHERE agency_member.uid = profile.uid) AS is_host
     FROM json_each(?1) AS wanted
     JOIN profile ON profile.uid = wanted.value JOIN account USING (uid)
     LEFT JOIN wardrobe ON wardrobe.uid = profile.uid AND wardrobe.type = ${DecorationType.COLOR_NICKNAME} AND worn AND ends_at > ?2
     ORDER BY wanted.key`,
    [`[${uids.join()}]`, now()],
  );
  return rows.map((row) => ({
    uid: row.uid,
    username: row.username,
    nickname: row.nickname,
    gender: Number(row.gender),
    age: ageOf(row.birthday, now()),
    country: row.country,
    region: regionOf(row.country),
    language: row.language,
    firstLanguage: row.language,
    signature: row.signature,
    avatarObjectKey: row.avatar_key,
    avatarUrl: row.avatar_url,
    countryModifyTimes: Number(row.country_changes),
    createAt: row.created_at,
    banned: row.ban_reason !== null,
    isCancel: row.cancelled_at !== null,
    identityTags: [...(row.is_host ? [host] : []), ...(row.is_pro ? [proGamer] : [])],
    placeInfo: row.city ? { placeName: row.city, placeMark: { cityName: row.city } } : undefined,
    nicknameColorsSet: row.name_colours === null ? undefined : nameColoursOf(decorationOf(row.name_colours)),
  }));
}

/** Whoever these rows are about, to be looked up by their ids. */
export const peopleByUid = <Row>(service: Service, rows: readonly Row[], uidOf: (row: Row) => bigint): ReadonlyMap<bigint, UserInfo> =>
  new Map(userInfosOf(service, [...new Set(rows.map(uidOf))]).map((person) => [person.uid, person]));

export function userInfoOf(service: Service, uid: bigint): UserInfo {
  const [person] = userInfosOf(service, [uid]);
  if (!person) throw refusal(Code.NotFound, 'USER_NOT_FOUND', 'This person is not here any more');
  return person;
}

/** Somebody who can still be written to, followed, invited: refuses who has deleted their account. */
export function needPerson(service: Service, uid: bigint): UserInfo {
  const person = userInfoOf(service, uid);
  if (person.isCancel) throw refusal(Code.NotFound, 'USER_NOT_FOUND', 'This person is not here any more');
  return person;
}

/** A person as only they themselves may see it, with phone, mailbox and date of birth. */
export function ownUserInfoOf(service: Service, uid: bigint): UserInfo {
  const own = service.database.get<{ phone: string | null; email: string | null; birthday: string | null }>(
    'SELECT phone, email, birthday FROM account JOIN profile USING (uid) WHERE uid = ?',
    [uid],
  );
  return { ...userInfoOf(service, uid), phone: own?.phone ?? '', email: own?.email ?? '', birthday: dateOf(own?.birthday) };
}
