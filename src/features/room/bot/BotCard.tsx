/*
 * Draws the team bot's advice in the room's chat, one bubble whose content depends on what the
 * advice is about: taking a seat, looking into other rooms, following strangers or inviting
 * friends. The cards keep no state of their own; they read signals of the room, the contacts and
 * the advice, and redraw when those change. Taps act through the shared functions for seats,
 * contacts and sharing, and the outcome comes back through the same signals or as a toast. A
 * further card offers to publish the room and loads its sheet on the first tap.
 */
import { contactOf, followUser, isFollowing, Relation } from '#features/contacts';
import { GameRoomCard } from '#features/home/rooms/GameRoomCard';
import { idOf } from '#features/home/rooms/roomFacts';
import { shareWith } from '#features/share';
import { lookupMessage } from '#l10n';
import type { TopicChannelItem } from '#proto/topic_channel/room_pb';
import { showLocalizedToast, showRequestError } from '#ui/overlay';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/press/TapGuard';
import { lookInto } from '../enterInvited';
import type { BotAdvice, BotPerson } from '../ground/message';
import { personMark } from '../messages/gestures';
import type { CardProps } from '../messages/MessageCard';
import { MessageBubble } from '../messages/MessageRow';
import type { Room } from '../room';
import { holdMic } from '../seats/holdMic';
import { shareRoom } from '../shareRoom';
import { choicesText } from '../top/choicesText';

/** Who speaks, above each line of the team bot. */
export const BotName = () => (
  <span class="flex items-center gap-1 text-white text-xs">
    <span class="text-base">🤖</span>
    {lookupMessage('team_bot_name')}
  </span>
);

/**
 * Whatever is neither 'join' nor 'teams' goes to `People`, which needs a list of people. A new
 * kind of advice without one needs its own branch before the last.
 */
export const BotCard = ({ room, value }: CardProps<'bot'>) => (
  <MessageBubble class="flex max-w-[min(284px,100%-56px)] flex-col gap-1.5 p-2 text-white text-xs">
    <BotName />
    {value.about === 'join' ? (
      <PlaceInTeam room={room} />
    ) : value.about === 'teams' ? (
      <OtherTeams teams={value.teams} />
    ) : (
      <People room={room} value={value} />
    )}
  </MessageBubble>
);

/** Tells a guest whom the team looks for, and lets them in. */
function PlaceInTeam({ room }: { room: Room }) {
  // Read with `.value`, so the line follows when the room's choices change; without any text the
  // whole line is left out.
  const wanted = choicesText(room.info.choices.value);
  function join() {
    // Being seated is checked before free places, so that somebody on a seat in a full room hears
    // that they are on the team already, not that it is full. Both are read at the tap, as the
    // card may have stood in the chat for a while.
    if (room.seats.mine.peek()) return showLocalizedToast('team_bot_tag_toast_on_team');
    return room.seats.hasFree.peek() ? holdMic(room).catch(showRequestError) : showLocalizedToast('team_bot_tag_toast_full');
  }
  return (
    <>
      <span dir="auto">{lookupMessage('team_bot_tag_channel_name', { n: room.info.name.value })}</span>
      {wanted && (
        <span>
          {lookupMessage('team_bot_tag_team_mate')} <b>{wanted}</b>
        </span>
      )}
      {lookupMessage('team_bot_tag_come')}
      <TapGuard class="touch-target mt-1 self-start rounded-full bg-accent-bright px-3 py-1.25 font-bold text-on-accent" onTap={join}>
        {lookupMessage('team_bot_tag_join_team')}
      </TapGuard>
    </>
  );
}

/**
 * A single team fills the bubble; several get a fixed width and scroll sideways, snapping to the
 * start of a card.
 */
const OtherTeams = ({ teams }: { teams: readonly TopicChannelItem[] }) => (
  <>
    {lookupMessage('team_bot_recommend_hint')}
    <div class="scrollbar-none -mx-2 flex snap-x scroll-px-2 gap-2 overflow-x-auto px-2">
      {teams.map((team) => (
        <GameRoomCard
          key={idOf(team)}
          room={team}
          onTap={() => lookInto(idOf(team))}
          class={`shrink-0 snap-start ${teams.length > 1 ? 'w-56' : 'w-full'}`}
        />
      ))}
    </div>
  </>
);

/**
 * The heading and the row both hang on `about`: 'follow' shows strangers, and the only other kind
 * with people shows friends.
 */
const People = ({ room, value }: { room: Room; value: Extract<BotAdvice, { people: unknown }> }) => (
  <>
    {lookupMessage(value.about === 'follow' ? 'team_bot_follow_hint' : 'team_bot_invite')}
    <div class="scrollbar-none flex gap-3 overflow-x-auto pt-1">
      {value.about === 'follow' ? <Strangers people={value.people} /> : <Friends room={room} advice={value} />}
    </div>
  </>
);

/**
 * Offers to follow each person. Who is done isn't stored here but read from the contacts, so
 * somebody followed elsewhere gets the mark too.
 */
const Strangers = ({ people }: { people: readonly BotPerson[] }) => {
  // Reading `.value` while drawing subscribes the card to this contact. One that isn't loaded
  // counts as not followed.
  const isFollowed = ({ uid }: BotPerson) => isFollowing(contactOf(uid).value?.relation ?? Relation.RELATION_UNDEFINED);
  async function follow(person: BotPerson) {
    try {
      await followUser(person.uid, 'room_robot');
      // Asked after the request is through, and of everybody: with two of three followed before,
      // the third brings the toast for all. This relies on the contacts holding the new relation
      // by the time `followUser` resolves.
      showLocalizedToast(people.every(isFollowed) ? 'team_bot_followed_all_toast' : 'team_bot_follow_success_toast');
    } catch (error) {
      showRequestError(error);
    }
  }
  return people.map((person) => (
    <PersonToTap
      key={person.uid}
      person={person}
      isDone={isFollowed(person)}
      label={lookupMessage('follow')}
      onTap={() => follow(person)}
    />
  ));
};

/**
 * Who has been invited is kept in a signal on the advice itself, not in the component, so the
 * marks outlast the card being removed and drawn again. The last button opens sharing for people
 * beyond those proposed.
 */
function Friends({ room, advice: { people, invited } }: { room: Room; advice: Extract<BotAdvice, { about: 'invite' }> }) {
  async function invite({ uid, nickname }: BotPerson) {
    // A new Set is needed, since a signal tells its readers only when it gets another value;
    // adding to the old one would redraw nothing. The mark is set before sharing starts, so the
    // button gives way at once and can't be tapped twice.
    invited.value = new Set(invited.peek()).add(uid);
    // The name is read at the tap, so that a room renamed since the card appeared is shared under
    // its present name.
    await shareWith(uid, nickname, { kind: 'room', id: room.id, name: room.info.name.peek() });
  }
  return (
    <>
      {people.map((person) => (
        <PersonToTap
          key={person.uid}
          person={person}
          isDone={invited.value.has(person.uid)}
          label={lookupMessage('channel_team_bot_invite')}
          onTap={() => invite(person)}
        />
      ))}
      <button
        type="button"
        class="pressable flex w-[3.25rem] shrink-0 flex-col items-center gap-1 text-2xs"
        onClick={() => shareRoom(room)}
      >
        <span class="grid size-10 place-items-center rounded-full bg-white/10">
          <Picture name="assets/channel/ic_room_more_me_group.webp" class="size-6" />
        </span>
        <span class="line-clamp-2">{lookupMessage('more')}</span>
      </button>
    </>
  );
}

/**
 * What a row of people needs to know of each one; whether following or inviting is meant stays
 * with the caller.
 */
interface PersonToTapProps {
  person: BotPerson;
  /**
   * Replaces the button with a tick, so `onTap` can't be called while this is true.
   */
  isDone: boolean;
  /**
   * The button's text, and once done the label of the tick that stands in its place.
   */
  label: string;
  onTap: () => void;
}

/** As wide as its button needs; a long name gives way. */
const PersonToTap = ({ person: { uid, nickname }, isDone, label, onTap }: PersonToTapProps) => (
  <span class="flex min-w-[3.25rem] shrink-0 flex-col items-center gap-1 text-2xs">
    <button type="button" aria-label={nickname} class="pressable" {...personMark(uid, nickname)}>
      <AvatarImage uid={uid} size={40} class="rounded-full" />
    </button>
    <bdi class="w-0 min-w-full truncate text-center text-white/80">{nickname}</bdi>
    {isDone ? (
      <span class="grid h-[1.25rem] w-full place-items-center rounded-full bg-white/20">
        <Picture name="assets/channel/invite_has_done.webp" label={label} class="size-3" />
      </span>
    ) : (
      <button
        type="button"
        class="pressable touch-target h-[1.25rem] w-full whitespace-nowrap rounded-full bg-accent px-2 font-semibold text-on-accent"
        onClick={onTap}
      >
        {label}
      </button>
    )}
  </span>
);

/** Proposes to call for company. */
export const PublishCard = ({ room }: CardProps<'publish'>) => (
  <button
    type="button"
    class="pressable flex max-w-[calc(100%-60px)] items-center gap-2 rounded-lg bg-[#FFD540]/80 p-2 text-start font-bold text-on-gold text-xs"
    onClick={() => void import('../publishing/publishSheet').then(({ openPublishSheet }) => openPublishSheet(room))}
  >
    <Picture name="assets/my/ic_publish.webp" class="size-6 shrink-0" />
    {lookupMessage('publish_channel_guide_msg')}
  </button>
);
