import { OnlineAvatar } from '#features/contacts/OnlineAvatar';
import { groups } from '#features/groups';
import { GroupAvatar } from '#features/groups/GroupAvatar';
import { UserAvatar } from '#features/people/UserAvatar';
import { PeerType } from '#proto/messenger/peer_pb';
import { Picture } from '#ui/pictures/Picture';
import { missionPeers } from '../spark/missions';
import type { ChatInfo } from '../store/chats';
import { kindOf, peerIdOf } from './chatList';

interface ChatFaceProps {
  chat: ChatInfo;
  size: number;
  /** Without whether they are there: something else stands on the picture. */
  plain?: boolean | undefined;
}

/** The picture of whoever one talks with: a person, a group, or the app itself. */
export function ChatFace({ chat, size, plain }: ChatFaceProps) {
  const id = peerIdOf(chat);
  switch (kindOf(chat)) {
    case PeerType.GROUP:
      return <GroupAvatar group={groups.value.get(id) ?? { groupId: id, avatarKey: '' }} size={size} marked />;
    case PeerType.SYSTEM:
      return (
        <span class="shrink-0 rounded-full bg-fill p-2.5" style={{ width: size, height: size }}>
          <Picture name="assets/login/login_bg_logo.webp" class="size-full" />
        </span>
      );
    default:
      return plain ? <UserAvatar uid={id} size={size} /> : <OnlineAvatar uid={id} size={size} />;
  }
}

/** The same, with a sparkle on somebody with whom a host has a mission */
export function MarkedFace({ chat, size }: Pick<ChatFaceProps, 'chat' | 'size'>) {
  const hasMission = kindOf(chat) === PeerType.USER && missionPeers.value?.includes(peerIdOf(chat));
  return (
    <span class="relative flex shrink-0">
      <ChatFace chat={chat} size={size} plain={hasMission} />
      {hasMission && <Picture name="assets/im/chat_spark_user_flag_ic.png" class="absolute -inset-e-1.5 -top-0.5 size-6" />}
    </span>
  );
}
