import { fromJsonString, toJsonString } from '@bufbuild/protobuf';
import { logError } from '#core/log';
import { openSettings } from '#core/store/settings';
import { listenToText } from '#platform/localTexts';
import { type UserInfo, UserInfoSchema } from '#proto/core/user_pb';

/** Who is signed in on this device, kept from one start to the next. */
export interface LoginRecord {
  user?: UserInfo | undefined;
  /** The account was made by this sign-in. */
  isNew: boolean;
  /** Somebody has been signed in on this device; stays true after signing out. */
  logined: boolean;
}

const records = openSettings('login_database_tag/');

export function readLoginRecord(): LoginRecord {
  try {
    const { pbUserInfo = '', isNew = false, logined = false } = JSON.parse(records.get('login_database_key', '{}'));
    const user = pbUserInfo ? fromJsonString(UserInfoSchema, pbUserInfo, { ignoreUnknownFields: true }) : undefined;
    return { user, isNew, logined };
  } catch (error) {
    logError('login', 'the stored sign-in can not be read', error);
    return { isNew: false, logined: false };
  }
}

export function writeLoginRecord({ user, isNew, logined }: LoginRecord): void {
  const pbUserInfo = user ? toJsonString(UserInfoSchema, user) : '';
  records.set('login_database_key', JSON.stringify({ isNew, pbUserInfo, logined }));
}

/** Hears when another tab has signed somebody in or out. The record is the last thing that it writes. */
export const listenToLogin = (hear: () => void): void => listenToText('login_database_tag/login_database_key', hear);
