import { useSignal } from '@preact/signals';
import { useEffect, useMemo } from 'preact/hooks';
import { type ChatPeer, chats, groupPeer, peerOfSession, sendMessage, sessionIdOf, userPeer } from '#features/chat';
import { type Contact, listContacts, presenceOf, Relation } from '#features/contacts';
import { groups } from '#features/groups';
import { lookupMessage } from '#l10n';
import { shareOutside } from '#platform/share';
import { PeerType } from '#proto/messenger/peer_pb';
import { BadgeTabBar } from '#ui/BadgeTabBar';
import { CapsuleButton } from '#ui/CapsuleButton';
import { showLocalizedToast, showRequestError, showSheet } from '#ui/overlay';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { avatarUrl } from '#ui/pictures/addresses';
import { EmptyStateView } from '#ui/StatePlaceholder';
import { createTabController } from '#ui/tabs';
import { outsideShare, type ShareContent, sharePayload } from './content';
import { secondsLeft, startCountdown } from './countdown';

export async function showShareSheet(content: ShareContent): Promise<boolean> {
  let isShared = false;
  const onShared = () => {
    isShared = true;
  };
  const title = lookupMessage('share_dialog_title');
  await showSheet(() => <Targets content={content} onShared={onShared} />, { name: 'share_sheet', title });
  return isShared;
}

interface Target {
  peer: ChatPeer;
  name: string;
}

const sections = ['share_section_title_recent_chat', 'share_section_title_friends', 'share_section_title_group'] as const;

function Targets({ content, onShared }: { content: ShareContent; onShared: () => void }) {
  const tabs = useMemo(() => createTabController(), []);
  const friends = useSignal<readonly Contact[]>([]);
  useEffect(() => {
    void listContacts([Relation.FRIEND], 0, 200).then((found) => {
      const isOnline = ({ uid }: Contact) => Number(Boolean(presenceOf(uid).peek()?.isOnline));
      friends.value = [...found].sort((a, b) => isOnline(b) - isOnline(a));
    });
  }, []);

  const latestFirst = [...chats.value.values()].sort((a, b) => b.operateTime - a.operateTime);
  const recent = latestFirst.flatMap(({ sessionId, title: name }): Target[] => {
    const peer = peerOfSession(sessionId);
    return peer.type === PeerType.USER || peer.type === PeerType.GROUP ? [{ peer, name }] : [];
  });
  const lists: readonly (readonly Target[])[] = [
    recent,
    friends.value.map(({ uid, nickname }) => ({ peer: userPeer(uid, nickname), name: nickname })),
    [...groups.value.values()].map(({ groupId, name }) => ({ peer: groupPeer(groupId, name), name })),
  ];
  const shown = lists[tabs.index.value]!;

  async function send(peer: ChatPeer) {
    if (!(await sendMessage(peer, sharePayload(content)))) return;
    startCountdown(sessionIdOf(peer));
    onShared();
  }
  async function toOtherApps() {
    try {
      const result = await shareOutside(await outsideShare(content));
      if (result === 'copied') showLocalizedToast('share_group_copy_url_success_toast');
      if (result !== 'cancelled') onShared();
    } catch (error) {
      showRequestError(error);
    }
  }

  return (
    <div class="flex h-[60dvh] flex-col">
      <BadgeTabBar controller={tabs} tabs={sections.map((key) => ({ label: lookupMessage(key) }))} />
      <ul class="min-h-0 flex-1 overflow-y-auto pb-6">
        {shown.map(({ peer, name }) => (
          <li key={sessionIdOf(peer)} class="flex items-center gap-3 px-4 py-2">
            <AvatarImage uid={peer.id} size={40} {...(peer.type === PeerType.GROUP && { url: avatarUrl('group', peer.id, '') })} />
            <bdi class="min-w-0 flex-1 truncate font-semibold text-sm">{name || String(peer.id)}</bdi>
            <SendButton target={sessionIdOf(peer)} onPress={() => send(peer)} />
          </li>
        ))}
        {!shown.length && <EmptyStateView text={lookupMessage('channel_share_no_recent')} />}
      </ul>
      <div class="shrink-0 border-divider border-t px-4 py-3">
        <CapsuleButton look="quiet" wide onPress={toOtherApps}>
          {lookupMessage('tab_third_party_share_system_text_share')}
        </CapsuleButton>
      </div>
    </div>
  );
}

function SendButton({ target, onPress }: { target: string; onPress: () => Promise<void> }) {
  const left = secondsLeft.value.get(target);
  return (
    <CapsuleButton size="small" look="outline" disabled={left !== undefined} onPress={onPress}>
      {left === undefined ? lookupMessage('share_dialog_send') : lookupMessage('share_dialog_button_cd', { cd: left })}
    </CapsuleButton>
  );
}
