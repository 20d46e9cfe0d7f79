/*
 * Watches the seats and the roles of a game room and adds lines to the chat when somebody seems to
 * lack company. Most hints follow one pattern: a computed condition starts a timer, a change of
 * the condition drops it, and a plain flag keeps the hint from coming twice. The flags aren't
 * signals, so setting one doesn't run its watcher again. Conditions that may have changed during a
 * request are read once more with peek before a line is added.
 */
import { computed, signal } from '@preact/signals';
import { logWarn } from '#core/log';
import { unaryCall } from '#core/rpc';
import { setScopedTimeout, watch } from '#core/scope';
import { currentUserId } from '#core/session';
import { track } from '#core/tracking/track';
import { checkRelation, contactOf, isFollowing, Relation } from '#features/contacts';
import { freeSeatsOf, idOf, isPlaying as isInGame } from '#features/home/rooms/roomFacts';
import { teamRooms } from '#features/home/rooms/teamRooms';
import { GameType } from '#proto/channel/joining_pb';
import { ChannelType } from '#proto/core/enums_pb';
import { GetOnlineFriendsSort, GetOnlineFriendsType, Online, OnlineOptionType } from '#proto/friendship/online_pb';
import type { Ground } from '../ground/ground';
import { roomConfiguration } from '../ground/roomConfiguration';
import type { Publishing } from '../publishing/publishing';

const ALONE_SECONDS = 30;
const MISSED_MS = 20_000;
const TOGETHER_MS = 900_000;
const INVITE_PAUSE_MS = 600_000;
const MOST_FRIENDS = 4;
const MOST_TEAMS = 3;

interface Needed extends Pick<Ground, 'id' | 'chat' | 'info' | 'roles' | 'scope' | 'seats'> {
  publishing: Pick<Publishing, 'mayPublish' | 'shownFor' | 'pausedFor'>;
}

/**
 * Kept outside createTeamBot, so the pause holds across rooms. Minus infinity lets the first
 * invitation through at once.
 */
let lastInvitation = Number.NEGATIVE_INFINITY;

const isFollowed = (uid: bigint): boolean => isFollowing(contactOf(uid).value?.relation ?? Relation.RELATION_UNDEFINED);

/** Helps who sits in a room for a game to find company, by lines in the chat that only they see. */
export function createTeamBot({ id: channelId, chat, info, publishing, roles, scope, seats }: Needed): void {
  if (info.type === ChannelType.COMPETITION) return;
  const isPlaying = computed(() => info.has('outsideGame') && seats.mine.value !== undefined);
  // Free seats have the uid 0n and drop out like one's own: of ME, 0n and 3n only 3n is left.
  const others = computed(() =>
    seats.all.value.flatMap(({ micUid: uid, userInfo }) =>
      uid && uid !== currentUserId.value ? { uid, nickname: userInfo?.nickname ?? '' } : [],
    ),
  );

  // Guests get a seat as they come in, so this is for who has left theirs, or found none.
  let isWelcomed = false;
  const isMissed = computed(() => info.has('outsideGame') && !roles.isOwner.value && !seats.mine.value && seats.hasFree.value);
  watch(scope, () => {
    if (!isMissed.value || isWelcomed) return;
    const welcome = () => {
      isWelcomed = true;
      chat.add({ content: { case: 'bot', value: { about: 'join' } } });
    };
    // watch gets the means to cancel, so a seat taken within the 20 s drops the welcome.
    return setScopedTimeout(scope, welcome, MISSED_MS);
  });

  // A signal, so that a wait already running starts again with the configured length once that
  // arrives.
  const aloneSeconds = signal(ALONE_SECONDS);
  void roomConfiguration().then((configuration) => {
    // A configured 0 also falls back to 30 s, as || takes it for missing.
    aloneSeconds.value = configuration?.gameHelperDuration || ALONE_SECONDS;
  });
  let isPublishingProposed = false;
  const isAlone = computed(() => isPlaying.value && !others.value.length && publishing.mayPublish.value);
  watch(scope, () => {
    if (!isAlone.value || isPublishingProposed) return;
    const propose = () => {
      // Leaves the flag unset, so the proposal can still come the next time the person is alone.
      if (publishing.shownFor.peek() || publishing.pausedFor.peek()) return;
      isPublishingProposed = true;
      chat.add({ content: { case: 'publish' } });
    };
    return setScopedTimeout(scope, propose, aloneSeconds.value * 1000);
  });

  // Guests can't call for company: who sits alone, or came to a full team, learns who else wants to play.
  let areTeamsProposed = false;
  // For guests, ME beside a free seat counts, and so do 2n and 3n on all seats without ME; ME
  // beside 2n doesn't. Without isLoaded, seats that haven't arrived yet could pass for a full
  // team.
  const isLeftOut = computed(
    () =>
      info.has('outsideGame') &&
      !publishing.mayPublish.value &&
      seats.isLoaded.value &&
      (seats.mine.value ? !others.value.length : !seats.hasFree.value),
  );
  async function proposeTeams() {
    // Asks for six to show three, since the filter below drops this room, full teams and those in
    // a game.
    const found = await teamRooms(info.tabId.peek(), 2 * MOST_TEAMS);
    const teams = found.filter((team) => idOf(team) !== channelId && freeSeatsOf(team) && !isInGame(team)).slice(0, MOST_TEAMS);
    // Somebody may have joined during the request. The flag stays unset then, as it does when no
    // team was found.
    if (scope.ended || !isLeftOut.peek() || !teams.length) return;
    areTeamsProposed = true;
    chat.add({ content: { case: 'bot', value: { about: 'teams', teams } } });
  }
  watch(scope, () => {
    if (!isLeftOut.value || areTeamsProposed) return;
    const propose = () => proposeTeams().catch((error) => logWarn('team_bot', 'no other teams', error));
    return setScopedTimeout(scope, () => void propose(), aloneSeconds.value * 1000);
  });

  let isTutorialShown = false;
  watch(scope, () => {
    // It is the owner's country that decides, not that of the person who reads the line.
    const isForBeginners = info.game.value === GameType.GAME_MLBB && info.owner.value?.country === 'ID';
    if (!info.has('outsideGame') || !isForBeginners || isTutorialShown) return;
    isTutorialShown = true;
    chat.add({ content: { case: 'tutorial' } });
  });

  let isFollowingProposed = false;
  watch(scope, () => {
    if (!isPlaying.value) isFollowingProposed = false; // the next time they may sit with others
  });
  // Stays true while strangers come and go, as long as one is left, so the quarter of an hour
  // doesn't start again with every newcomer.
  const hasStrangers = computed(() => isPlaying.value && others.value.some(({ uid }) => !isFollowed(uid)));
  watch(scope, () => {
    if (!hasStrangers.value || isFollowingProposed) return;
    const propose = async () => {
      await Promise.all(others.peek().map(({ uid }) => checkRelation(uid, 'room_robot')));
      // Reads the seats again, as people may have moved while the relations were checked.
      const people = others.peek().filter(({ uid }) => !isFollowed(uid));
      if (scope.ended || !isPlaying.peek() || !people.length) return;
      isFollowingProposed = true;
      track('follow_all_on_mic_msg');
      chat.add({ content: { case: 'bot', value: { about: 'follow', people } } });
    };
    return setScopedTimeout(scope, propose, TOGETHER_MS);
  });

  async function proposeFriends() {
    // Set before the request, so that a change of seats meanwhile doesn't send a second one. An
    // empty or failed answer uses up the ten minutes too.
    lastInvitation = Date.now();
    const request = {
      type: GetOnlineFriendsType.QUERY_FRIEND,
      onlineOption: { type: OnlineOptionType.ONLINE },
      sort: GetOnlineFriendsSort.ONLINE_LAST_TIME_DESC,
      excludeChannel: [channelId],
    };
    const { onlineList } = await unaryCall(Online.method.getOnlineFriends, request, { silent: true, signal: scope.signal });
    const people = onlineList.slice(0, MOST_FRIENDS).map(({ uid, nickName: nickname }) => ({ uid, nickname }));
    if (!people.length) return;
    chat.add({ content: { case: 'bot', value: { about: 'invite', people, invited: signal(new Set()) } } });
  }
  watch(scope, () => {
    // The clock is no signal: when the pause ends nothing happens until a seat or role changes.
    if (isPlaying.value && roles.isOwner.value && Date.now() - lastInvitation > INVITE_PAUSE_MS) {
      proposeFriends().catch((error) => logWarn('team_bot', 'no friends to invite', error));
    }
  });
}
