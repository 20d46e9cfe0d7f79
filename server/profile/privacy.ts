/*
 * Keeps what people allow others to do and answers questions about it for the rest of the server.
 * Choices are rows in `privacy`; no row means the default, so nothing has to be written for new
 * people. Some rules exist as functions about one person and as SQL fragments for use inside
 * larger queries, and the two forms must stay in step. The routes at the end show and store
 * choices, guided by `settings`.
 */
import { ChoiceValueVal as Choice, PrivacyTypeTyp } from '#proto/profile/privacy_pb';
import { Profile } from '#proto/profile/profile_pb';
import { callerOf } from '#server/base/caller';
import type { Router, Service } from '#server/base/service';
import { follows } from '#server/contacts/follows';

/**
 * Every setting and what it can be: one of several, the first until the person chooses, or on and off, on until they choose.
 * Those that are `undefined` can't be chosen here.
 */
const settings: Readonly<Record<PrivacyTypeTyp, readonly Choice[] | 'switch' | undefined>> = {
  [PrivacyTypeTyp.FOLLOW_INTO_CHANNEL]: [
    Choice.FOLLOW_INTO_CHANNEL_ALLOW_ALL_TO_FOLLOW,
    Choice.FOLLOW_INTO_CHANNEL_ALLOW_FRIENDS_TO_FOLLOW,
    Choice.FOLLOW_INTO_CHANNEL_ALLOW_FRIENDS_AND_FOLLOWERS_TO_FOLLOW,
    Choice.FOLLOW_INTO_CHANNEL_NOT_ALLOW_FOLLOW,
  ],
  [PrivacyTypeTyp.IM]: [Choice.IM_ALLOW_ALL_TO_CHAT, Choice.IM_ALLOW_FOLLOWING_TO_CHAT, Choice.IM_ALLOW_FRIENDS_TO_CHAT],
  [PrivacyTypeTyp.OVO]: 'switch',
  [PrivacyTypeTyp.SHOW_CHANNEL_IN_HOME]: 'switch',
  [PrivacyTypeTyp.VISIT_TRACE]: 'switch',
  [PrivacyTypeTyp.ONLINE]: undefined,
  [PrivacyTypeTyp.PLANET_MATCHING]: undefined,
  [PrivacyTypeTyp.PLAYMATE_RECOMMEND]: undefined,
  [PrivacyTypeTyp.VOICE_ON_CALL]: undefined,
};

/**
 * Switches and settings that can't be chosen give an empty list, so no single choice is ever
 * accepted for them.
 */
const choicesFor = (setting: PrivacyTypeTyp): readonly Choice[] => {
  const offered = settings[setting];
  return typeof offered === 'object' ? offered : [];
};

/**
 * Just a stored 0 means off. Looking for that row, rather than for a 1, is what makes a missing
 * row count as on.
 */
const isOn = ({ database }: Service, uid: bigint, setting: PrivacyTypeTyp): boolean =>
  !database.get('SELECT 1 FROM privacy WHERE uid = ? AND setting = ? AND choice = 0', [uid, setting]);

export const takesVideoCalls = (service: Service, uid: bigint): boolean => isOn(service, uid, PrivacyTypeTyp.OVO);

/** Whether others may know that this person has looked at them. */
export const leavesTraces = (service: Service, uid: bigint): boolean => isOn(service, uid, PrivacyTypeTyp.VISIT_TRACE);

/** Whether lists for everybody may hold their rooms. */
export const showsRooms = (service: Service, uid: bigint): boolean => isOn(service, uid, PrivacyTypeTyp.SHOW_CHANNEL_IN_HOME);

/** In SQL: who wants their rooms to be found by friends alone. */
export const hidingOwners = `(SELECT uid FROM privacy WHERE setting = ${PrivacyTypeTyp.SHOW_CHANNEL_IN_HOME} AND choice = 0)`;

/**
 * Meant for settings with a list of choices: for the others the default would be undefined, in
 * spite of the `!`.
 */
function choiceOf({ database }: Service, uid: bigint, setting: PrivacyTypeTyp): Choice {
  const row = database.get<{ choice: bigint }>('SELECT choice FROM privacy WHERE uid = ? AND setting = ?', [uid, setting]);
  return row ? Number(row.choice) : choicesFor(setting)[0]!;
}

/** Why somebody takes no messages from this person, if so. */
export function messagePrivacy(service: Service, uid: bigint, sender: bigint) {
  // `uid` is the one who would receive the message, and the choice is theirs.
  const choice = choiceOf(service, uid, PrivacyTypeTyp.IM);
  // What matters is whether the receiver follows the sender; being followed by the sender isn't
  // enough.
  const isFollowing = follows(service, uid, sender);
  if (choice === Choice.IM_ALLOW_FOLLOWING_TO_CHAT && !isFollowing) return 'FOLLOWING_PRIVACY_LIMIT' as const;
  // Friends follow each other. If the receiver follows the sender but not the other way round, the
  // choice for friends gives FRIENDS_PRIVACY_LIMIT, while the one for following lets the message
  // through.
  const areFriends = isFollowing && follows(service, sender, uid);
  return choice === Choice.IM_ALLOW_FRIENDS_TO_CHAT && !areFriends ? ('FRIENDS_PRIVACY_LIMIT' as const) : undefined;
}

/**
 * Both arguments become part of the SQL text, so they have to be column names or placeholders such
 * as ?1, not values. A follow that has ended doesn't count. isFollowable uses this in both
 * directions: once for followers, twice for friends.
 */
const isFollower = (uid: string, target: string) =>
  `EXISTS (SELECT 1 FROM follow WHERE follow.uid = ${uid} AND target = ${target} AND NOT ended)`;

/** In SQL, the same as `mayFollowIntoRoom` */
export const isFollowable = (uid: string, follower: string): string =>
  `NOT EXISTS (SELECT 1 FROM privacy WHERE privacy.uid = ${uid} AND setting = ${PrivacyTypeTyp.FOLLOW_INTO_CHANNEL}
     AND choice <> ${Choice.FOLLOW_INTO_CHANNEL_ALLOW_ALL_TO_FOLLOW}
     AND (choice = ${Choice.FOLLOW_INTO_CHANNEL_NOT_ALLOW_FOLLOW} OR NOT ${isFollower(follower, uid)}
       OR choice = ${Choice.FOLLOW_INTO_CHANNEL_ALLOW_FRIENDS_TO_FOLLOW} AND NOT ${isFollower(uid, follower)}))`;

/** Whether somebody may know in which room this person is, and come after them. */
export const mayFollowIntoRoom = ({ database }: Service, uid: bigint, follower: bigint): boolean =>
  uid === follower || database.get(`SELECT 1 WHERE ${isFollowable('?1', '?2')}`, [uid, follower]) !== undefined;

export function routes(router: Router, service: Service) {
  router.rpc(Profile.method.getPrivacySetting, (_request, context) => {
    const uid = callerOf(context);
    // Called for offered settings alone, so whatever isn't a switch has a list and thereby a
    // default.
    const describe = (typ: PrivacyTypeTyp) =>
      settings[typ] === 'switch'
        ? ({ case: 'boolChoice', value: { isOn: isOn(service, uid, typ) } } as const)
        : ({
            case: 'singleChoice',
            value: { selectableChoiceList: choicesFor(typ).map((val) => ({ val })), selectedChoice: choiceOf(service, uid, typ) },
          } as const);
    // Object keys are strings, hence the conversion. JavaScript lists integer keys in ascending
    // order, so the answer is sorted by number and not as `settings` is written. The filter drops
    // the undefined ones.
    const offered = Object.keys(settings)
      .map((typ) => Number(typ) as PrivacyTypeTyp)
      .filter((typ) => settings[typ]);
    return { privacySettingList: offered.map((typ) => ({ privacyType: { typ }, choice: describe(typ) })) };
  });

  router.rpc(Profile.method.setPrivacySetting, ({ privacySettingList }, context) => {
    const uid = callerOf(context);
    // A later choice replaces the earlier one. Switching on again stores a 1 and leaves the row in
    // place.
    const keep = (setting: PrivacyTypeTyp, choice: number) =>
      service.database.run('INSERT INTO privacy (uid, setting, choice) VALUES (?1, ?2, ?3) ON CONFLICT DO UPDATE SET choice = ?3', [
        uid,
        setting,
        choice,
      ]);
    // The whole list is stored together, or none of it if a write fails.
    service.database.transaction(() => {
      for (const { privacyType, choice } of privacySettingList) {
        // An entry without a type is taken as the setting for messages.
        const setting = privacyType?.typ ?? PrivacyTypeTyp.IM;
        // The form of the choice must fit the setting. A switch sent as a single choice, or a
        // choice that belongs to another setting, is passed over without an error, and the others
        // in the list are still stored. Number turns false into the 0 that isOn and hidingOwners
        // look for.
        if (choice.case === 'boolChoice' && settings[setting] === 'switch') keep(setting, Number(choice.value.isOn));
        else if (choice.case === 'singleChoice' && choicesFor(setting).includes(choice.value.selectedChoice))
          keep(setting, choice.value.selectedChoice);
      }
    });
    return {};
  });
}
