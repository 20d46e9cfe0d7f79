import { ChoiceValueVal as Choice, PrivacyTypeTyp } from '#proto/profile/privacy_pb';
import { Profile } from '#proto/profile/profile_pb';
import { callerOf } from '#server/caller';
import { follows } from '#server/contacts/follows';
import type { Router, Service } from '#server/service';

/** What each setting can be; the first holds until the person chooses. */
const settings: ReadonlyMap<PrivacyTypeTyp, readonly Choice[]> = new Map([
  [PrivacyTypeTyp.IM, [Choice.IM_ALLOW_ALL_TO_CHAT, Choice.IM_ALLOW_FOLLOWING_TO_CHAT, Choice.IM_ALLOW_FRIENDS_TO_CHAT]],
]);

function choiceOf({ database }: Service, uid: bigint, setting: PrivacyTypeTyp): Choice {
  const row = database.get<{ choice: bigint }>('SELECT choice FROM privacy WHERE uid = ? AND setting = ?', [uid, setting]);
  return row ? Number(row.choice) : settings.get(setting)![0]!;
}

/** Why somebody takes no messages from this person, if so. */
export function messagePrivacy(service: Service, uid: bigint, sender: bigint) {
  const choice = choiceOf(service, uid, PrivacyTypeTyp.IM);
  const isFollowing = follows(service, uid, sender);
  if (choice === Choice.IM_ALLOW_FOLLOWING_TO_CHAT && !isFollowing) return 'FOLLOWING_PRIVACY_LIMIT' as const;
  const areFriends = isFollowing && follows(service, sender, uid);
  return choice === Choice.IM_ALLOW_FRIENDS_TO_CHAT && !areFriends ? ('FRIENDS_PRIVACY_LIMIT' as const) : undefined;
}

export function routes(router: Router, service: Service) {
  router.rpc(Profile.method.getPrivacySetting, (_request, context) => {
    const uid = callerOf(context);
    return {
      privacySettingList: Array.from(settings, ([typ, choices]) => ({
        privacyType: { typ },
        choice: {
          case: 'singleChoice',
          value: { selectableChoiceList: choices.map((val) => ({ val })), selectedChoice: choiceOf(service, uid, typ) },
        } as const,
      })),
    };
  });

  router.rpc(Profile.method.setPrivacySetting, ({ privacySettingList }, context) => {
    const uid = callerOf(context);
    service.database.transaction(() => {
      for (const { privacyType, choice } of privacySettingList) {
        const setting = privacyType?.typ ?? PrivacyTypeTyp.IM;
        if (choice.case !== 'singleChoice' || !settings.get(setting)?.includes(choice.value.selectedChoice)) continue;
        service.database.run('INSERT INTO privacy (uid, setting, choice) VALUES (?1, ?2, ?3) ON CONFLICT DO UPDATE SET choice = ?3', [
          uid,
          setting,
          choice.value.selectedChoice,
        ]);
      }
    });
    return {};
  });
}
