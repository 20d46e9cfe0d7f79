import { useSignal } from '@preact/signals';
import { useEffect, useMemo } from 'preact/hooks';
import { subscribeEvent } from '#core/events';
import type { Scope } from '#core/scope';
import { sendMessage, sessionIdOf } from '#features/chat';
import { contactsSynced } from '#features/contacts/following';
import { currentRoom } from '#features/room';
import type { Room } from '#features/room/room';
import { lookupMessage } from '#l10n';
import { BadgeTabBar } from '#ui/BadgeTabBar';
import { BadgeTabPageView } from '#ui/BadgeTabPageView';
import { CapsuleButton } from '#ui/CapsuleButton';
import { runWithLoading, showRequestError, showSheet } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { SettingRow } from '#ui/rows';
import { SearchField } from '#ui/SearchField';
import { EmptyStateView } from '#ui/StatePlaceholder';
import { createTabController } from '#ui/tabs';
import { askForNote } from './askForNote';
import { type ShareContent, sharePayload } from './content';
import { secondsLeft, startCountdown } from './countdown';
import { OutsideApps } from './OutsideApps';
import { TargetList } from './TargetList';
import {
  type Found,
  findTargets,
  groupTargets,
  loadFriendTargets,
  loadPlayerTargets,
  outsideOf,
  recentTargets,
  type Target,
} from './targets';

/** Offers something to people and groups in Vemo, and to other apps. True when it went to anybody. */
export async function showShareSheet(content: ShareContent): Promise<boolean> {
  let isShared = false;
  const onShared = () => {
    isShared = true;
  };
  const title = lookupMessage('share_dialog_title');
  await showSheet((sheet) => <ShareSheet content={content} scope={sheet.scope} onShared={onShared} />, { name: 'share_sheet', title });
  return isShared;
}

const sections = ['share_section_title_recent_chat', 'share_section_title_friends', 'share_section_title_group', 'recently_play'] as const;

interface ShareSheetProps {
  content: ShareContent;
  scope: Scope;
  onShared: () => void;
}

function ShareSheet({ content, scope, onShared }: ShareSheetProps) {
  const tabs = useMemo(() => createTabController(), []);
  const keyword = useSignal('');
  const found = useSignal<Found | undefined>(undefined);
  const friends = useSignal<readonly Target[]>([]);
  const players = useSignal<readonly Target[]>([]);
  /** What the person adds to a post; asked for once, before it goes to the first. */
  const note = useSignal<string | undefined>(content.kind === 'post' ? undefined : '');
  useEffect(() => {
    const loadFriends = async () => {
      friends.value = await loadFriendTargets();
    };
    void loadFriends();
    subscribeEvent(contactsSynced, loadFriends, scope);
    void loadPlayerTargets().then((targets) => {
      players.value = targets;
    });
  }, []);

  async function search(text: string) {
    if (!text) return;
    try {
      found.value = await runWithLoading(() => findTargets(text));
    } catch (error) {
      showRequestError(error);
    }
  }
  async function send({ peer }: Target) {
    if (content.kind === 'post') note.value ??= await askForNote(content.post);
    if (note.value === undefined || !(await sendMessage(peer, sharePayload(content)))) return;
    if (note.value) void sendMessage(peer, { content: { case: 'textMessage', value: { content: note.value } } });
    startCountdown(sessionIdOf(peer));
    onShared();
  }
  /** The room that is shared, when the person is in it */
  const room = content.kind === 'room' && currentRoom.value?.id === content.id ? currentRoom.value : undefined;
  const game = room?.info.has('outsideGame') ? room.info.more.value?.tagCollectionId : undefined;
  const list = (targets: readonly Target[]) => (
    <TargetList targets={targets} game={game}>
      {(target) => <SendButton target={sessionIdOf(target.peer)} onPress={() => send(target)} />}
    </TargetList>
  );

  return (
    <div class="flex h-[75dvh] flex-col">
      <SearchField value={keyword} hint={lookupMessage('search_input_tips')} onSearch={search} class="mx-4 mb-2 shrink-0" />
      {room && <InviteSeveral room={room} />}
      {found.value && keyword.value ? (
        <SearchResults found={found.value} list={list} />
      ) : (
        <>
          <BadgeTabBar controller={tabs} tabs={sections.map((key) => ({ label: lookupMessage(key) }))} />
          <BadgeTabPageView
            controller={tabs}
            class="min-h-0 flex-1"
            pages={[recentTargets, () => friends.value, groupTargets, () => players.value].map(
              (targets) => () => list(room ? outsideOf(room, targets()) : targets()),
            )}
          />
        </>
      )}
      {content.kind !== 'message' && (
        <div class="border-divider border-t">
          <OutsideApps content={content} onShared={onShared} />
        </div>
      )}
    </div>
  );
}

/** From inside a room, many can be called at once. */
const InviteSeveral = ({ room }: { room: Room }) => (
  <SettingRow
    icon={<Picture name="assets/channel/channel_mic_op_invitation.webp" class="size-5" />}
    title={lookupMessage('invite_several')}
    onTap={async () => void (await import('#features/room/inviting/InviteMany')).openInviteMany(room)}
  />
);

function SearchResults({ found: { people, groups }, list }: { found: Found; list: (targets: readonly Target[]) => preact.VNode }) {
  if (!people.length && !groups.length) return <EmptyStateView class="flex-1" text={lookupMessage('search_empty')} />;
  return (
    <div class="min-h-0 flex-1 overflow-y-auto">
      {people.length > 0 && <h3 class="px-4 pt-2 font-bold text-sm">{lookupMessage('search_user')}</h3>}
      {people.length > 0 && list(people)}
      {groups.length > 0 && <h3 class="px-4 pt-2 font-bold text-sm">{lookupMessage('search_group')}</h3>}
      {groups.length > 0 && list(groups)}
    </div>
  );
}

function SendButton({ target, onPress }: { target: string; onPress: () => Promise<void> }) {
  const left = secondsLeft.value.get(target);
  return (
    <CapsuleButton size="small" look="outline" disabled={left !== undefined} onPress={onPress}>
      {left === undefined ? lookupMessage('send') : lookupMessage('share_dialog_button_cd', { cd: left })}
    </CapsuleButton>
  );
}
