import { Code } from '@connectrpc/connect';
import { Friendship } from '#proto/friendship/friendship_pb';
import { PushType } from '#proto/offline_push/offline_push_pb';
import { callerOf } from '#server/base/caller';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { sendMessage, user } from '#server/chat/messages';
import { named } from '#server/configuration/names';
import { notify } from '#server/devices/notices';
import { needPerson } from '#server/profile/people';
import { tagCollectionsOf } from '#server/profile/tags';
import { blocks, follows, latestChange, setFollow } from './follows';
import { haveWritten } from './intimacy';

/**
 * Lets somebody follow another, and tells it in their conversation the first time: two friends have one from now on,
 * a stranger who only follows begins none.
 */
export function beginToFollow(service: Service, uid: bigint, target: bigint): bigint {
  const { database } = service;
  return database.transaction(() => {
    const isFirstTime = !database.get('SELECT 1 FROM follow WHERE uid = ? AND target = ?', [uid, target]);
    const change = setFollow(service, uid, target);
    const becomeFriends = follows(service, target, uid);
    if (!isFirstTime || !(becomeFriends || haveWritten(service, uid, target))) return change;
    const localizableContent = becomeFriends
      ? { namespace: 'app', id: 'become_friend_tip', defaultValue: 'We are friends now~ Let’s chat' }
      : { namespace: 'app', id: 'follower_greeting', defaultValue: 'I follow you now!' };
    sendMessage(service, {
      sender: user(uid),
      receiver: user(target),
      isRead: true, // a notice of its own tells of followers
      payload: { content: { case: 'newFollowerMessage', value: { localizableContent, isFirstTime, becomeFriends } } },
    });
    return change;
  });
}

/** The same by a person's own wish: the other is told. Once: who follows, stops and follows again would show a notice each time. */
export function follow(service: Service, uid: bigint, target: bigint): bigint {
  if (!service.database.get('SELECT 1 FROM follow WHERE uid = ? AND target = ?', [uid, target]))
    notify(service, target, {
      type: PushType.PUSH_TYPE_FOLLOW,
      by: uid,
      text: (language) => named('Follows you now', language),
      link: `ombrel://myHome?uid=${uid}`,
      data: (language) => ({ game_tag_default_value: tagCollectionsOf(service, uid, language).gameTags[0]?.localizedName ?? '' }),
    });
  return beginToFollow(service, uid, target);
}

export function routes(router: Router, service: Service) {
  router.rpc(Friendship.method.follow, ({ toUid }, context) => {
    const uid = callerOf(context);
    needPerson(service, toUid);
    if (toUid === uid) throw refusal(Code.InvalidArgument, 'FOLLOW_SELF', 'You can’t follow yourself');
    if (blocks(service, toUid, uid)) throw refusal(Code.PermissionDenied, 'BLOCKED', 'This person doesn’t want to be followed by you');
    if (blocks(service, uid, toUid)) throw refusal(Code.FailedPrecondition, 'BLOCK', 'You have blocked this person');
    return { lastFromSequence: follow(service, uid, toUid), lastToSequence: latestChange(service, toUid) };
  });
}
