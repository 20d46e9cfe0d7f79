/*
 * Opens a sheet for sharing something with chats, friends, groups and players, or through other
 * apps. The sheet gathers its lists from several sources, some followed for as long as its scope
 * lasts and some loaded once, and hands them to ChooseTargets together with a choice it owns.
 * Sending goes to the ticked targets and removes those who were reached from the choice; when
 * nobody is left, the sheet closes. Success is reported upwards through onShared, separately from
 * closing, so that showShareSheet can tell its caller whether anything went out.
 */
import { useSignal } from '@preact/signals';
import { useEffect, useState } from 'preact/hooks';
import type { Scope } from '#core/scope';
import { sessionIdOf } from '#features/chat';
import { Relation } from '#features/contacts';
import { RANKED_GAME } from '#features/people/rankedGame';
import { currentRoom } from '#features/room';
import type { Room } from '#features/room/room';
import { lookupMessage } from '#l10n';
import { PeerType } from '#proto/messenger/peer_pb';
import { SettingRow } from '#ui/lists/rows';
import { showLocalizedToast, showSheet } from '#ui/overlay';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { onceAtATime } from '#ui/press/press';
import { askForNote } from './askForNote';
import { ChooseTargets } from './ChooseTargets';
import { createChoice } from './choice';
import type { ShareContent } from './content';
import { restOf } from './countdown';
import { OutsideApps } from './OutsideApps';
import { sendToAll } from './sendToAll';
import { TeamlessPlayers } from './TeamlessPlayers';
import {
  followContactTargets,
  followRecentTargets,
  groupTargets,
  loadFollowerTargets,
  loadPlayerTargets,
  outsideOf,
  type Target,
} from './targets';

/** How a web page wants the sheet */
export interface ShareLook {
  title?: string;
  /** On the button that sends */
  button?: string;
  only?: 'people' | 'groups' | undefined;
  /** The list that comes first: chats, friends, groups or players */
  first?: number;
  /** Does something else than to send it; gives those with whom that worked. */
  deliver?: (targets: readonly Target[]) => Promise<readonly Target[]>;
}

/** Offers something to people and groups in Vemo, and to other apps. True when it went to anybody. */
export async function showShareSheet(content: ShareContent, look: ShareLook = {}): Promise<boolean> {
  // Set by a callback and read after the wait for the sheet, so a share that reached only some of
  // the targets still gives true, even if the person then closes the sheet by hand.
  let isShared = false;
  const onShared = () => {
    isShared = true;
  };
  await showSheet(
    (sheet) => <ShareSheet content={content} look={look} scope={sheet.scope} onShared={onShared} onDone={() => sheet.close()} />,
    {
      name: 'share_sheet',
      title: look.title || lookupMessage('share_dialog_title'),
    },
  );
  return isShared;
}

/** Who is in the team, and how many it lacks */
const TeamPlaces = ({ members, capacity }: { members: readonly bigint[]; capacity: number }) => (
  <section class="mx-4 mb-3 flex shrink-0 flex-col gap-2 rounded-card-small bg-accent/10 px-3 py-2">
    <p class="font-semibold text-sm">{lookupMessage('championship_reserve_invite_team_hint', { capacity })}</p>
    <p class="flex gap-3">
      {members.map((uid) => (
        <AvatarImage key={uid} uid={uid} size={36} />
      ))}
      {Array.from({ length: Math.max(0, capacity - members.length) }, (_, index) => (
        <span key={index} class="grid size-9 place-items-center rounded-full bg-ink/5">
          <Picture name="assets/championship/ico_championship_hero.webp" class="size-6 text-ink-faint" />
        </span>
      ))}
    </p>
  </section>
);

interface ShareSheetProps {
  content: ShareContent;
  look: ShareLook;
  scope: Scope;
  onShared: () => void;
  onDone: () => void;
}

function ShareSheet({ content, look: { button, only, first = 0, deliver }, scope, onShared, onDone }: ShareSheetProps) {
  // The initializers run once for each sheet, so the ticks survive each render and a new sheet
  // starts with nobody chosen.
  const [choice] = useState(createChoice);
  const [friends] = useState(() => followContactTargets(Relation.FRIEND, scope));
  const [recent] = useState(() => followRecentTargets(scope));
  const players = useSignal<readonly Target[]>([]);
  /** Whoever likes to hear the person may be called into their room. */
  const followers = useSignal<readonly Target[]>([]);
  // The empty dependencies load both lists once, on opening. The sheet is usable meanwhile: the
  // sections start empty, and empty ones are not shown.
  useEffect(() => {
    void loadPlayerTargets().then((targets) => {
      players.value = targets;
    });
    if (content.kind === 'room')
      void loadFollowerTargets().then((targets) => {
        followers.value = targets;
      });
  }, []);
  // Read through .value so that the foot of the sheet follows the ticks: the send button with the
  // number chosen, or else the other apps. Those are left out for a message, and when deliver
  // takes the place of sending.
  const chosen = choice.targets.value;

  // With five ticked and three reached, onShared is called, the three are unticked and the sheet
  // stays open with two. Only when nobody remains ticked do the toast and the closing follow.
  async function deliverAll() {
    const note = content.kind === 'post' ? await askForNote(content.post) : '';
    // Undefined ends the attempt with all ticks kept. An empty note is something else and goes on
    // to the sending.
    if (note === undefined) return;
    // Taken after the wait for the note and kept for the whole sending, so ticks made while it
    // runs are not sent along.
    const targets = choice.targets.peek();
    const reached = await (deliver ? deliver(targets) : sendToAll(content, targets, note));
    if (reached.length) onShared();
    choice.remove(reached);
    if (choice.targets.peek().length) return; // they stay ticked for another try
    showLocalizedToast('share_success_toast_share');
    onDone();
  }
  // Kept in state because a wrapper made at each render would not know of a sending that is still
  // under way. It holds the deliverAll of the first render, so content, deliver and the callbacks
  // are those the sheet was opened with; the choice is the same object throughout.
  const [send] = useState(() => onceAtATime(deliverAll)); // without a network, messages wait longer than the button

  /** The room that is shared, when the person is in it */
  const room = content.kind === 'room' && currentRoom.value?.id === content.id ? currentRoom.value : undefined;
  const isTeam = room?.info.has('outsideGame');
  // Without a wish all pass. For 'groups' the peer has to be a group; for 'people' it must not be
  // one, so every other type of peer counts as people.
  const accepts = ({ peer }: Target) => !only || (peer.type === PeerType.GROUP) === (only === 'groups');
  // Being inside the shared room is what makes its occupants known here, so outsideOf is applied
  // only then. For another room the lists are narrowed by accepts alone.
  const offered = (targets: readonly Target[]) => (room ? outsideOf(room, targets) : targets).filter(accepts);
  const members = content.kind === 'team' ? content.members() : [];
  const hasJoined = ({ peer }: Target) => peer.type === PeerType.USER && members.includes(peer.id);
  // Who has joined is told first, even if a countdown still runs for them. A rest of 0 gives
  // undefined, and that is what makes a target tickable in ChooseTargets.
  function insteadOf(target: Target) {
    if (hasJoined(target)) return lookupMessage('championship_button_joined');
    // A message has no countdown, so it can go to the same chat again at once.
    const rest = content.kind === 'message' ? 0 : restOf(content.kind, sessionIdOf(target.peer));
    return rest ? lookupMessage('share_dialog_button_cd', { cd: rest }) : undefined;
  }
  const sections = [
    { title: lookupMessage('share_section_title_recent_chat'), targets: offered(recent.value) },
    { title: lookupMessage('share_section_title_friends'), targets: offered(friends.value ?? []) },
    { title: lookupMessage('share_section_title_group'), targets: offered(groupTargets()) },
    { title: lookupMessage('recently_play'), targets: offered(players.value) },
    { title: lookupMessage('channel_share_follower'), targets: offered(followers.value) },
  ];
  // Moves one section to the front and keeps the order of the others: with first = 2, groups come
  // before chats, friends, players and followers. The default 0 puts the first back where it was,
  // and a number past the end changes nothing.
  sections.unshift(...sections.splice(first, 1));

  return (
    <div class="flex h-[75dvh] flex-col">
      {content.kind === 'team' && <TeamPlaces members={members} capacity={content.capacity} />}
      <ChooseTargets
        choice={choice}
        scope={scope}
        accepts={accepts}
        instead={insteadOf}
        game={(isTeam && room?.info.more.value?.tagCollectionId) || RANKED_GAME}
        sections={sections}
      >
        {isTeam && room && <InviteTeam room={room} />}
        {content.kind === 'team' && <TeamlessPlayers content={content} />}
      </ChooseTargets>
      {chosen.length > 0 ? (
        <div class="grid min-h-26 shrink-0 items-center border-divider border-t px-6">
          <CapsuleButton wide onPress={send}>
            {button || lookupMessage('send')} ({chosen.length})
          </CapsuleButton>
        </div>
      ) : (
        content.kind !== 'message' &&
        !deliver && (
          <div class="min-h-26 shrink-0 border-divider border-t">
            <OutsideApps content={content} onShared={onShared} />
          </div>
        )
      )}
    </div>
  );
}

/** Who calls others to a game outside also tells how they find the person there. */
const InviteTeam = ({ room }: { room: Room }) => (
  <SettingRow
    icon={<Picture name="assets/channel/channel_mic_op_invitation.webp" class="size-5" />}
    title={lookupMessage('invite_by_id_dialog_title', { game: room.info.tabName.value })}
    onTap={async () => void (await import('#features/room/inviting/InviteTeam')).openInviteTeam(room)}
  />
);
