/*
 * Lays the seats out as a grid of player cards and shows with each person what is known of their
 * game. TeamSeats hands each seat to a PlayerCard, which takes the first tag collection as the
 * person's card and passes it to the smaller parts; several of those draw nothing where they have
 * nothing to say. On the own seat the two lower buttons lead to the person's card or to editing
 * it, on others to the user card or to copying.
 */
import { memo } from 'preact/compat';
import { useEffect } from 'preact/hooks';
import { currentUserId } from '#core/session';
import { fieldsOfCard, identityOfCard, positionsOfCard, rankOfCard, recordOfCard } from '#features/profile/gameCards/gameCard';
import { isIdentified } from '#features/profile/gameCards/tiles';
import { games, loadGames } from '#features/teams';
import { comma, lookupMessage } from '#l10n';
import { GameType } from '#proto/channel/joining_pb';
import { ChannelType } from '#proto/core/enums_pb';
import type { TagCollection } from '#proto/core/tags/tags_pb';
import { Picture } from '#ui/pictures/Picture';
import { copyToClipboard } from '#ui/tell/copyToClipboard';
import { MarqueeText } from '#ui/tell/MarqueeText';
import { openUserCard } from '../card/openUserCard';
import { isFoundByName } from '../gameBar/outsideGame';
import { recommendBall } from '../guides/ball';
import type { Room } from '../room';
import { SeatFollowMark } from './marks/SeatFollowMark';
import { SeatAvatar } from './SeatAvatar';
import { SeatButton, type SeatProps, seatColumns, seatName } from './SeatButton';
import { SeatLabel } from './SeatTile';

/** Where people meet for a game outside the app: a card for each seat, with how its person plays. */
export function TeamSeats({ room }: { room: Room }) {
  // GameIdentity searches these games when a person has no card. The void keeps the promise from
  // being returned, since an effect may only return a cleanup function.
  useEffect(() => void loadGames(), []);
  const seats = room.shownSeats.value;
  // Five in a row only when that fills every row: 10 seats make two rows of 5, while 8 make two
  // rows of 4, and 9 leave one over.
  const columns = seats.length % 5 ? 4 : 5;
  // The 8 has to match the gap of gap-x-2, and the 50 the size of the face in PlayerCard. With 5
  // columns each asks for (100% - 33px) / 5, where 33 is 8 * 4 + 1; where that falls below 50px
  // the grid fits fewer columns.
  return (
    <section class="grid shrink-0 gap-x-2 px-4.25 pb-3" style={{ gridTemplateColumns: seatColumns(columns, 50, 8) }}>
      {seats.map((seat, position) => (
        <PlayerCard key={seat.micId} room={room} seat={seat} position={position} />
      ))}
    </section>
  );
}

const PlayerCard = memo(({ room, seat, position }: SeatProps) => {
  const { micUid: uid, tagCollection } = seat;
  const card = tagCollection[0];
  return (
    <div class="relative flex min-w-0 flex-col items-center pt-5.5">
      {uid > 0n && <GameId room={room} uid={uid} />}
      <SeatButton room={room} seat={seat} position={position} class="flex max-w-full flex-col items-center gap-1.5">
        <SeatAvatar room={room} seat={seat} size={50} />
        {uid ? <SeatLabel room={room} seat={seat} /> : <span class="text-2xs text-white/80">{seatName(position)}</span>}
      </SeatButton>
      {uid > 0n && uid !== currentUserId.value && <SeatFollowMark key={uid} uid={uid} top={60} />}
      {uid > 0n && room.info.game.value === GameType.GAME_MLBB && <Power card={card} />}
      {uid > 0n && <PlayingStyle room={room} uid={uid} card={card} />}
      {uid > 0n && <GameIdentity room={room} uid={uid} card={card} />}
    </div>
  );
});

/** How strong somebody is in the game; golden once the service has read it from their own screenshot. */
function Power({ card }: { card: TagCollection | undefined }) {
  const record = recordOfCard(card);
  // A missing record and an empty power both end as '--', so the line keeps its place.
  return (
    <span class={`flex max-w-full items-center gap-0.5 text-2xs ${isIdentified(record) ? 'font-semibold text-gold' : 'text-white/80'}`}>
      <Picture name="assets/entertainment/ic_power.webp" label={lookupMessage('mlbb_tag_power')} class="size-3 shrink-0" />
      {record?.power || '--'}
    </span>
  );
}

/** More signs don't fit beside the rank. */
const MOST_SIGNS = 3;

/** What the person is called in the game, over their seat; a tap copies it. */
function GameId({ room, uid }: { room: Room; uid: bigint }) {
  const id = room.gameIds.idOf(uid);
  if (!id) return null;
  const game = room.info.game.value;
  // The type of the room goes before its game: a competition keeps its colour also when the game
  // is Free Fire.
  const colour = room.info.type === ChannelType.COMPETITION ? '#1991AC' : game === GameType.GAME_FREE_FIRE ? '#9C602A' : '#256AB8';
  async function copy() {
    const isCopied = await copyToClipboard(id!, 'team_game_game_id_copy_success');
    // Follows only a copy that worked, and only of somebody else's id.
    if (isCopied && uid !== currentUserId.peek()) await recommendBall(room);
  }
  return (
    <button
      type="button"
      class="pressable @container absolute top-0 z-1 flex w-full flex-col items-center"
      style={{ color: colour }}
      onClick={() => void copy()}
    >
      <span class="flex min-h-4.5 max-w-full items-center gap-0.5 rounded-sm px-1 text-2xs text-white" style={{ background: colour }}>
        <MarqueeText>
          {lookupMessage(isFoundByName(game) ? 'team_game_game_nike_name_show' : 'team_game_game_id_show', { n: id })}
        </MarqueeText>
        <Picture name="assets/channel/ic_16_copy.webp" class="@max-[60px]:hidden size-3 shrink-0" />
      </span>
      <Picture name="assets/channel/ic_mic_game_id_3.png" class="h-0.75 w-1.5 rotate-180" />
    </button>
  );
}

/** The rank and the lanes and roles, by the game's own signs where it has some. On the own seat it leads to changing them. */
function PlayingStyle({ room, uid, card }: { room: Room; uid: bigint; card?: TagCollection }) {
  const gameId = room.info.more.value?.tagCollectionId;
  // Without a collection for the room's game there is nothing to edit, so the own seat then
  // behaves like the others: it hides while unset and opens the user card.
  const isMe = Boolean(gameId) && uid === currentUserId.value;
  const rank = card && rankOfCard(card);
  const positions = card ? positionsOfCard(card) : [];
  // Words stand in only where the card gives no positions: the first field, with the list comma of
  // the language made a slash. With ', ' as the comma, 'A, B' reads 'A / B'.
  const words = card && !positions.length ? fieldsOfCard(card)[0]?.value.replaceAll(comma(), ' / ') : '';
  const isSet = Boolean(rank?.name || positions.length || words);
  if (!isSet && !isMe) return null;
  return (
    <button
      type="button"
      class="pressable touch-target flex max-w-full flex-col items-center text-2xs text-white/80"
      onClick={async () => {
        // The last branch can rely on gameId, because isMe is true only when there is one.
        if (!isMe) await openUserCard(room, uid);
        else if (card) await (await import('#features/profile/gameCards/openGameCard')).openGameCard(card, uid);
        else await (await import('#features/profile/gameCards/editGameCard')).editCardOf(gameId!);
      }}
    >
      <span class="flex h-5 items-center gap-0.5 empty:hidden">
        {rank?.name && <Picture name={rank.picture} label={rank.name} class="size-5" />}
        {positions
          .slice(0, MOST_SIGNS)
          .map(({ name, picture }) =>
            picture ? <Picture key={name} name={picture} label={name} class="size-3.5" /> : <span key={name}>{name}</span>,
          )}
      </span>
      {(words || !isSet) && (
        <span class="flex max-w-full items-center gap-0.5">
          <span class="truncate">{words || lookupMessage('channel_game_tags_set_now')}</span>
          {isMe && <Picture name="assets/my/ic_edit.webp" class="size-2 shrink-0" />}
        </span>
      )}
    </button>
  );
}

/** So many letters leave room for a sign beside them. */
const SHORT_ID = 6;

/** How the person is found in the game, if the game is asked for it: others copy it, and one's own can be changed, also without a card. */
function GameIdentity({ room, uid, card }: { room: Room; uid: bigint; card?: TagCollection }) {
  // A person without a card can still get this line: the game's entry, found by the room's
  // collection id, tells whether an identity is asked for. While games has no such entry nothing
  // is drawn.
  const asked = card ?? games.value.find(({ id }) => id === room.info.more.value?.tagCollectionId);
  const identity = asked && identityOfCard(asked);
  if (!identity) return null;
  // What stands on the card wins; an empty text there falls through to lastIdOf as well.
  const id = identity.textInput?.value || room.gameIds.lastIdOf(uid);
  const isMe = uid === currentUserId.value;
  // Somebody else's seat without an id has nothing to copy, so the button is off; the own one
  // stays on for entering it. The pencil stands in the row up to 6 characters and moves to the
  // corner from 7 on.
  return (
    <button
      type="button"
      disabled={!id && !isMe}
      class="pressable touch-target mt-0.5 after:top-0 flex min-h-4.75 max-w-full items-center gap-0.5 rounded-full bg-white/10 px-0.5 text-2xs tracking-tighter disabled:opacity-100"
      onClick={async () => {
        if (isMe) return (await import('#features/profile/gameCards/editGameCard')).editIdentityOf(asked.id, { inRoom: true });
        if (await copyToClipboard(id!)) await recommendBall(room);
      }}
    >
      <MarqueeText class={id ? '' : 'text-white/80'}>
        {id || lookupMessage(isMe ? 'channel_game_id_not_set_myself' : 'channel_game_id_not_set')}
      </MarqueeText>
      {/* Beside a number of usual length there is no room for it: the number would have to run. */}
      {isMe && (
        <Picture
          name="assets/channel/Iconly_Light_Edit.webp"
          class={id && id.length > SHORT_ID ? 'absolute -inset-e-1.5 -bottom-1.5 size-3' : 'size-3 shrink-0'}
        />
      )}
    </button>
  );
}
