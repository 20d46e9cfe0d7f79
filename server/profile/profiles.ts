/*
 * Serves profiles to callers and lets people change their own, while forgetPerson clears what
 * somebody leaves behind. The writing routes take the uid from callerOf and not from the request,
 * so they touch the caller's row alone. A new picture takes two calls with an upload between them:
 * uploadAvatar hands out a place and a key, then saveAvatar puts that key on the profile. The data
 * lives in the profile table, and after storing an edit a route pushes a message to the same
 * person, so that their app learns of the change.
 */
import { Code } from '@connectrpc/connect';
import { findLanguage } from '#l10n/languageNames';
import { Profile } from '#proto/profile/profile_pb';
import { PushMessageSchema } from '#proto/profile/pushes_pb';
import { callerOf, languageOf } from '#server/base/caller';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { countryOf } from '#server/configuration/countries';
import { isBlockBetween, renewContact } from '#server/contacts/follows';
import { isUploaded, releaseUpload, uploadPlace } from '#server/files/uploads';
import { balanceOf } from '#server/wallet/wallet';
import { forgetAlbum } from './album';
import { profileBadgesOf } from './badges';
import { ownUserInfoOf, soundBirthday, userInfoOf } from './people';
import { standingOf } from './standing';
import { tagCollectionsOf } from './tags';
import { forgetVisits } from './visits';
import { releaseVoice, voiceCardOf } from './voiceCard';

/**
 * Both getProfile and updateProfile count against this: after one change getProfile reports 2 - 1
 * = 1 left, and after two the UPDATE no longer finds a row.
 */
const COUNTRY_CHANGES = 2;
const LONGEST_CITY = 100;

/** The picture that the person had until now is no longer needed. */
function releaseAvatar(service: Service, uid: bigint, next = ''): void {
  // The row has to exist: with an unknown uid there is nothing to take avatar_key from, and this
  // throws.
  const { avatar_key } = service.database.get<{ avatar_key: string }>('SELECT avatar_key FROM profile WHERE uid = ?', [uid])!;
  // Saving the key that is already in use must not release the file that the profile goes on
  // showing.
  if (avatar_key !== next) releaseUpload(service, uid, avatar_key);
}

/**
 * The profile row itself stays, only emptied, so deleting by cascade never sets in here and the
 * other tables are cleared by name. A new table with personal rows has to be added to the list or
 * get its own call. Uploads are released first, because releaseAvatar still reads avatar_key,
 * which the last UPDATE blanks.
 */
export function forgetPerson(service: Service, uid: bigint): void {
  const { database } = service;
  releaseAvatar(service, uid);
  releaseVoice(service, uid);
  forgetAlbum(service, uid);
  forgetVisits(service, uid);
  for (const table of [
    'person_tags',
    'privacy',
    'earned',
    'wardrobe',
    'voice_card',
    'achievement',
    'notice_setting',
    'shown_screenshot',
    'premium',
  ])
    database.run(`DELETE FROM ${table} WHERE uid = ?`, [uid]);
  // The username is NOT NULL and UNIQUE, so it can't be emptied like the other columns and takes
  // the uid instead. The count of country changes is left as it was.
  database.run(
    `UPDATE profile SET username = uid, nickname = '', gender = 0, birthday = NULL, country = '', language = '', signature = '',
       avatar_key = '', avatar_url = '', city = '' WHERE uid = ?`,
    [uid],
  );
}

export function routes(router: Router, service: Service) {
  const { database } = service;

  router.rpc(Profile.method.getProfile, ({ user, requestOnlineStatus }, context) => {
    const caller = callerOf(context);
    // An unknown name becomes 0n and stays 0n: only a missing or zero uid falls back to the
    // caller, so a mistyped name doesn't show people their own profile.
    const withName = (name: string) => database.get<{ uid: bigint }>('SELECT uid FROM profile WHERE username = ?', [name])?.uid ?? 0n;
    const uid = user.case === 'username' ? withName(user.value) : user.value || caller;
    const isOwn = uid === caller;
    const userInfo = isOwn ? ownUserInfoOf(service, uid) : userInfoOf(service, uid);
    // Across a block one sees who it is, but hears no voice nor, elsewhere, finds words, album and posts.
    const isApart = !isOwn && isBlockBetween(service, uid, caller);
    // Four fields count 20 each on top of a base of 20: none filled gives 20, two give 60, all
    // four give 100.
    const filled = [userInfo.signature, userInfo.birthday, userInfo.country, userInfo.avatarObjectKey].filter(Boolean).length;
    // Across a block isOnline is false rather than absent, which looks the same as somebody who is
    // away. Coins and diamonds are filled in for the caller's own profile alone.
    return {
      ...tagCollectionsOf(service, uid, languageOf(context)),
      ...profileBadgesOf(standingOf(service, uid), userInfo.username),
      userInfo,
      personalAudio: isApart ? undefined : voiceCardOf(service, uid),
      country: countryOf(userInfo.country ?? '', languageOf(context)),
      avatarKey: userInfo.avatarObjectKey,
      avatarUrl: userInfo.avatarUrl,
      firstLanguage: userInfo.firstLanguage,
      profileCompletePercent: 20 + filled * 20,
      leftCountryModifyTimes: Math.max(0, COUNTRY_CHANGES - (userInfo.countryModifyTimes ?? 0)),
      onlineStatus: requestOnlineStatus ? { isOnline: service.isConnected(uid) && !isApart } : undefined,
      currency: isOwn ? { coins: balanceOf(service, uid), diamonds: balanceOf(service, uid, 'blueDiamond') } : undefined,
    };
  });

  router.rpc(Profile.method.updateProfile, (request, context) => {
    const uid = callerOf(context);
    // Skips undefined, 0 and empty text, so a field that is left out keeps its stored value, and
    // nothing can be cleared this way. The column name becomes part of the SQL and must be a
    // literal from this code, never something from a request.
    const set = (column: string, value: string | number | undefined) =>
      value && database.run(`UPDATE profile SET ${column} = ? WHERE uid = ?`, [value, uid]);
    // One refusal undoes the whole edit: if the country is turned down, the nickname written just
    // before it is rolled back too.
    database.transaction(() => {
      set('nickname', request.nickname.trim());
      // Chosen once
      if (request.gender) database.run('UPDATE profile SET gender = ? WHERE uid = ? AND gender = 0', [request.gender, uid]);
      set('language', findLanguage([request.firstLanguage]));
      if (request.birthday) {
        const { year, month, day } = request.birthday;
        set('birthday', soundBirthday(year, month, day, service.now()));
      }
      // Written without set, because an empty signature is a valid wish here: it removes the old
      // one, while undefined leaves it.
      if (request.signature !== undefined) database.run('UPDATE profile SET signature = ? WHERE uid = ?', [request.signature, uid]);
      // Apps may send the whole form back; a country that hasn't changed must not use up one of
      // the changes.
      if (request.country && request.country !== userInfoOf(service, uid).country) {
        if (!countryOf(request.country, 'en'))
          throw refusal(Code.InvalidArgument, 'UNKNOWN_COUNTRY', 'Please choose a country from the list');
        // The limit stands in the WHERE clause, so checking and counting are one statement. With
        // country_changes at 0 or 1 the row is updated; at 2 nothing matches and the refusal
        // follows.
        const changed = database.run(
          'UPDATE profile SET country = ?, country_changes = country_changes + 1 WHERE uid = ? AND country_changes < ?',
          [request.country, uid, COUNTRY_CHANGES],
        );
        if (!changed) throw refusal(Code.FailedPrecondition, 'COUNTRY_CHANGES', 'You can’t change your country any more');
      }
      renewContact(service, uid);
      service.pushToUser(uid, PushMessageSchema, { event: { case: 'userInfoUpdated', value: '' } });
    });
    return {};
  });

  router.rpc(Profile.method.updateLBS, ({ placeInfo }, context) => {
    const uid = callerOf(context);
    // A request without a place gives empty text, which removes the stored city. Length is checked
    // after trimming: 100 characters pass, 101 are refused.
    const city = (placeInfo?.placeMark?.cityName ?? '').trim();
    if (city.length > LONGEST_CITY) throw refusal(Code.InvalidArgument, 'PLACE_TOO_LONG', 'This is no place');
    database.run('UPDATE profile SET city = ? WHERE uid = ?', [city, uid]);
    service.pushToUser(uid, PushMessageSchema, { event: { case: 'userInfoUpdated', value: '' } });
    return {};
  });

  // Nothing on the profile changes yet. The app uploads to this place and then hands the same
  // objectKey to saveAvatar.
  router.rpc(Profile.method.uploadAvatar, (_request, context) => {
    const { uploadUrl, objectKey, expiresAt } = uploadPlace(service, callerOf(context), 'image', 'jpg');
    return { uploadUrl: { url: uploadUrl, objectKey, expireAt: BigInt(expiresAt) } };
  });
  router.rpc(Profile.method.saveAvatar, ({ objectKey }, context) => {
    // Checked before anything is touched, so a failed upload leaves the old picture in place.
    if (!isUploaded(service, 'image', objectKey))
      throw refusal(Code.FailedPrecondition, 'FILE_MISSING', 'The picture didn’t arrive, please try again');
    const uid = callerOf(context);
    // Must come before the UPDATE: releaseAvatar finds the old key in the row, and afterwards it
    // would only see the new one.
    releaseAvatar(service, uid, objectKey);
    database.run("UPDATE profile SET avatar_key = ?, avatar_url = '' WHERE uid = ?", [objectKey, uid]);
    renewContact(service, uid);
    service.pushToUser(uid, PushMessageSchema, { event: { case: 'avatarUpdated', value: objectKey } });
    // The path is the same for one person whatever the picture; the key in the query makes the
    // address differ from one picture to the next.
    const url = `/avatar/user/${uid}?nouse=${objectKey}`;
    return { downloadUrl: { resizeUrl: url, circleUrl: url, rawUrl: url } };
  });
}
