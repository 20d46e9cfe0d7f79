/*
 * Lets the person tick friends, followed people and groups, and sends them all an invitation to
 * the room. The sections share one map of chosen targets, which `send` turns into a list of peers.
 * For a team, `send` first insists on an id or name for the game, and after the invitations have
 * gone out `prepareTeam` opens seats, takes one and posts the codes in the chat. A pause between
 * two sendings is kept outside the component.
 */
import { type Signal, useSignal } from '@preact/signals';
import { useEffect, useMemo } from 'preact/hooks';
import { myProfile } from '#features/account';
import { sessionIdOf, userPeer } from '#features/chat';
import { listContacts, Relation } from '#features/contacts';
import { UserAvatar } from '#features/people/UserAvatar';
import { gameIdOfCard } from '#features/profile/gameCards/gameCard';
import { groupTargets, loadFriendTargets, outsideOf, type Target } from '#features/share/targets';
import { lookupMessage } from '#l10n';
import { MicStatus } from '#proto/channel/enums_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import { CapsuleButton } from '#ui/CapsuleButton';
import { runWithLoading, showLocalizedToast, showRequestError, showSheet } from '#ui/overlay';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { avatarUrl } from '#ui/pictures/addresses';
import { Picture } from '#ui/pictures/Picture';
import { EmptyStateView } from '#ui/StatePlaceholder';
import { TextField } from '#ui/TextField';
import { isFoundByName } from '../gameBar/outsideGame';
import { recentEntries } from '../gameBar/recentEntries';
import type { Room } from '../room';
import { holdMic } from '../seats/holdMic';
import { inviteToRoom } from './inviteToRoom';

const MOST_FOLLOWED = 500;
/**
 * Longer entries are cut by the text field. Where people are found by id, it first drops
 * everything from the first bracket on, then all but letters and digits: "1234 5678 (9012)"
 * becomes "12345678". Names keep their characters.
 */
const LONGEST_ID = 20;
const PAUSE_MS = 20_000;
/**
 * Kept in the module, so closing the sheet and opening it again doesn't shorten the pause. From
 * negative infinity the time passed is infinite, which lets the first sending through.
 */
let lastSent = Number.NEGATIVE_INFINITY;

/**
 * Calls many friends and groups into the room at once. A team also learns how to find the person in the game, and by which
 * link it gets into their team there.
 */
export const openInviteMany = (room: Room, teamLink = ''): Promise<void> => {
  const isTeam = room.info.has('outsideGame');
  const title = isTeam ? lookupMessage('invite_by_id_dialog_title', { game: room.info.tabName.peek() }) : lookupMessage('invite_friends');
  return showSheet((sheet) => <InviteMany room={room} isTeam={isTeam} teamLink={teamLink} onDone={() => sheet.close()} />, {
    name: 'invite_many',
    title,
    topGap: 40,
  });
};

/**
 * Brings followed people into the same shape as friends and groups, so that one `Section` can show
 * them all.
 */
async function loadFollowed(): Promise<Target[]> {
  const people = await listContacts([Relation.FOLLOWING], 0, MOST_FOLLOWED);
  return people.map(({ uid, nickname: name }) => ({ peer: userPeer(uid, name), name }));
}

interface InviteManyProps {
  room: Room;
  isTeam: boolean;
  teamLink: string;
  onDone: () => void;
}

function InviteMany({ room, isTeam, teamLink, onDone }: InviteManyProps) {
  // Keyed by conversation and replaced as a whole with each choice; its size is the number on the
  // send button.
  const chosen = useSignal<ReadonlyMap<string, Target>>(new Map());
  const friends = useSignal<readonly Target[]>([]);
  const followed = useSignal<readonly Target[]>([]);
  const game = room.info.game.value;
  const isByName = isFoundByName(game);
  // `isByName` follows from `game`, so `game` alone is enough as a dependency.
  const ids = useMemo(() => recentEntries(isByName ? 'gameName' : 'gameId', game), [game]);
  const card = myProfile.peek()?.gameTags.find(({ id }) => id === room.info.more.peek()?.tagCollectionId);
  // Filled in from the person's card for this game, else from the first remembered entry, else
  // left empty. This is merely the starting value: later renders don't overwrite what has been
  // typed.
  const gameId = useSignal((card && gameIdOfCard(card)) || ids.all.peek()[0] || '');
  const isIdMissing = useSignal(false);
  // The two lists load side by side and each fills its section when it arrives, so a slow one
  // doesn't hold up the other.
  useEffect(() => {
    void loadFriendTargets().then((found) => {
      friends.value = found;
    });
    void loadFollowed().then((found) => {
      followed.value = found;
    });
  }, []);

  /** Makes ready what the others need: free seats, and the number by which they find the person in the game. */
  async function prepareTeam() {
    const { seats, roles, chat } = room;
    const isLocked = seats.all.peek().some(({ micStatus }) => micStatus === MicStatus.LOCK);
    // One locked seat is enough to set them all to normal. People without the manager role skip
    // this and go on to the next step.
    if (isLocked && roles.isManager.peek()) await seats.setAll(MicStatus.NORMAL);
    // Comes after the unlocking, so that a seat just freed can be taken. Whoever sits already
    // keeps their place.
    if (!seats.mine.peek()) await holdMic(room);
    // Remembered before the chat is looked at, so the entry is there next time even if the chat is
    // closed to the person.
    ids.add(gameId.peek());
    if (!chat.isOpenToMe.peek()) return;
    // The codes go out one after the other: the id first, then the link if the sheet was opened
    // with one.
    await chat.tellCode('gameId', gameId.peek());
    if (teamLink) await chat.tellCode('teamLink', teamLink);
  }

  async function send() {
    isIdMissing.value = isTeam && !gameId.peek();
    // Thrown outside the `try`, so it reaches the button instead of being shown as a failed
    // request.
    if (isIdMissing.peek()) throw new Error('the others could not find the person'); // shakes the button
    // Twelve seconds after a sending, 12,000 is below 20,000 and a toast appears instead. The
    // sheet and the choices stay as they are.
    if (Date.now() - lastSent < PAUSE_MS) return showLocalizedToast('invite_send_limit_20s');
    try {
      const peers = [...chosen.peek().values()].map(({ peer }) => peer);
      const isSent = await runWithLoading(() => inviteToRoom(room, peers));
      // Without success the sheet stays open with everything still chosen, and no pause begins.
      if (!isSent) return;
      lastSent = Date.now();
      onDone();
      // Runs after the sheet was told to close, so nobody waits for it there. If it fails, the
      // error is shown although the invitations are already out; the pause holds nevertheless.
      if (isTeam) await prepareTeam();
    } catch (error) {
      showRequestError(error);
    }
  }

  // Somebody who is both friend and followed appears in two sections. Ticking them in one ticks
  // them in the other, and they are counted and invited once.
  const sections = [
    { title: lookupMessage('share_section_title_friends'), targets: outsideOf(room, friends.value) },
    { title: lookupMessage('follow'), targets: outsideOf(room, followed.value) },
    { title: lookupMessage('share_section_title_group'), targets: groupTargets() },
  ];
  return (
    <div class="flex min-h-0 flex-1 flex-col">
      <div class="flex min-h-0 flex-1 flex-col gap-4 overflow-y-auto px-4 pb-4">
        {isTeam && (
          <div class="flex flex-col gap-2 rounded-sheet bg-fill p-4">
            <TextField
              value={gameId}
              label={lookupMessage(isByName ? 'my_nickname' : 'team_game_game_id')}
              showLabel
              hint={lookupMessage('channel_invite_set_fill')}
              error={isIdMissing.value && !gameId.value ? lookupMessage('channel_invite_set_fill') : undefined}
              limit={(text) => (isByName ? text : text.split('(', 1)[0]!.replace(/[^a-zA-Z0-9]/g, '')).slice(0, LONGEST_ID)}
            />
            <p class="text-ink-quiet text-xs">{lookupMessage('channel_invite_set_hint')}</p>
          </div>
        )}
        {sections.map(({ title, targets }) => (
          <Section key={title} title={title} targets={targets} chosen={chosen} />
        ))}
      </div>
      <div class="shrink-0 px-6 pt-2 pb-6">
        <CapsuleButton wide disabled={!chosen.value.size} onPress={send}>
          {lookupMessage('send')} {chosen.value.size > 0 && `(${chosen.value.size})`}
        </CapsuleButton>
      </div>
    </div>
  );
}

interface SectionProps {
  title: string;
  targets: readonly Target[];
  /** Of all sections, by their conversations: who stands in two of them is one. */
  chosen: Signal<ReadonlyMap<string, Target>>;
}

/** People or groups of one kind, to be ticked one by one or all at once. */
function Section({ title, targets, chosen }: SectionProps) {
  const isOpen = useSignal(false);
  const isChosen = ({ peer }: Target) => chosen.value.has(sessionIdOf(peer));
  // `every` is true for an empty list, so without the check of the length an empty section would
  // look ticked.
  const areAllChosen = targets.length > 0 && targets.every(isChosen);
  // Adds or removes some targets and leaves the choices from other sections alone. With two of
  // five ticked, the box in the heading adds the other three; pressed again, it removes all five.
  function choose(some: readonly Target[], wanted: boolean) {
    // A copy is needed because a signal tells of a change only when it gets a different object.
    // Changing the map in place would leave boxes and count as they were.
    const next = new Map(chosen.peek());
    for (const target of some) {
      if (wanted) next.set(sessionIdOf(target.peer), target);
      else next.delete(sessionIdOf(target.peer));
    }
    chosen.value = next;
  }
  return (
    <section class="shrink-0 rounded-sheet bg-fill">
      <h3 class="flex min-h-16 items-center gap-3 px-4">
        <input
          type="checkbox"
          aria-label={title}
          checked={areAllChosen}
          disabled={!targets.length}
          class="size-5 accent-accent"
          onChange={() => choose(targets, !areAllChosen)}
        />
        <button
          type="button"
          aria-expanded={isOpen.value}
          class="pressable flex min-h-16 flex-1 items-center justify-between text-start font-bold text-sm"
          onClick={() => {
            isOpen.value = !isOpen.value;
          }}
        >
          {title}
          <Picture name={isOpen.value ? 'assets/share/ic_16_list_unfold.webp' : 'assets/share/ic_16_list_fold.webp'} class="size-4" />
        </button>
      </h3>
      {isOpen.value && !targets.length && <EmptyStateView text={lookupMessage('channel_share_no_recent')} />}
      {isOpen.value &&
        targets.map((target) => (
          <label key={sessionIdOf(target.peer)} class="flex min-h-16 cursor-pointer items-center gap-3 px-4 py-2">
            {target.peer.type === PeerType.GROUP ? (
              <AvatarImage uid={target.peer.id} size={44} url={avatarUrl('group', target.peer.id, '')} />
            ) : (
              <UserAvatar uid={target.peer.id} size={44} />
            )}
            <bdi class="line-clamp-2 min-w-0 flex-1 font-bold text-sm">{target.name || String(target.peer.id)}</bdi>
            <input
              type="checkbox"
              checked={isChosen(target)}
              class="size-5 accent-accent"
              onChange={() => choose([target], !isChosen(target))}
            />
          </label>
        ))}
    </section>
  );
}
