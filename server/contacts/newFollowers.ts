import { sendMessage, user } from '#server/chat/messages';
import type { Service } from '#server/service';
import { follows, setFollow } from './follows';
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
