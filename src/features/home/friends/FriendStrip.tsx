/*
 * Fills a sideways scrolling row with faces: first the way to the full list, then rooms and people
 * picked by stripOf, then players who fill up the space, and last the entrance for newcomers.
 * Friends and rooms come from one store made by createWhoIsOn, players from a request of their
 * own. Both are asked again with each round, while pushes and the regular update run only as long
 * as the page is on top.
 */
import { useSignal, useSignalEffect } from '@preact/signals';
import type { ComponentChildren } from 'preact';
import { useEffect, useMemo } from 'preact/hooks';
import { openPage, type PageProps } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { DecorationView, FRAME_SCALE } from '#features/people/DecorationView';
import { newcomerFrameOf } from '#features/people/newcomerFrames';
import { lookupMessage } from '#l10n';
import {
  type GetChannelRecommendUserEntranceResp,
  GetChannelRecommendUserEntranceRespSchema,
} from '#proto/topic_channel/recommended_users_pb';
import type { TabInfo } from '#proto/topic_channel/tab_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { avatarUrl } from '#ui/pictures/addresses';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/press/TapGuard';
import { joinGamer } from '../gamers/joinGamer';
import { showLastVisitFirst } from '../lastVisit';
import { goThere, nameOf, placeOf, shortKind, tabOf } from './goThere';
import { Ticker } from './Ticker';
import { type Attention, createWhoIsOn, stripOf } from './whoIsOn';

const GAMERS = 59;
/** With so many faces, the row is full on any phone. */
const ENOUGH = 8;
/**
 * Sets the size of avatars and, through FRAME_SCALE, of their frames. Room pictures and the round
 * buttons at both ends write size-12 themselves, so they have to change along with it.
 */
const FACE = 48;

type Gamers = GetChannelRecommendUserEntranceResp['userList'];

/**
 * Where one's friends are, over everything else at home. Who has few friends here finds people who play the same games.
 * `round` counts how often home was refreshed.
 */
export function FriendStrip({ scope, page, round }: Pick<PageProps, 'scope' | 'page'> & { round: number }) {
  // Made once and kept through all rounds, so a refresh at home replaces the lists without
  // emptying them first.
  const whoIsOn = useMemo(() => createWhoIsOn(scope), []);
  const gamers = useSignal<Gamers>([]);
  // Runs on mount and again when round changes. The two requests are independent: if one fails,
  // the other still fills its part of the row.
  useEffect(() => {
    void whoIsOn.refresh().catch(() => {}); // what the last visit saw stays
    const askForGamers = () => unaryCall(TopicChannel.method.getChannelRecommendUserEntrance, {}, { silent: true });
    showLastVisitFirst('gamers', GetChannelRecommendUserEntranceRespSchema, askForGamers, ({ userList }) => {
      gamers.value = userList;
    }).catch(() => {});
  }, [round]);
  // Runs again whenever isOnTop changes. Each stay on top gets its own child scope, and ending it
  // on cleanup stops the interval and the push subscription. On the first run isFresh is still
  // false, so follow doesn't ask on its own and the first load is left to refresh.
  useSignalEffect(() => {
    if (!page.isOnTop.value) return;
    const looking = scope.child('friends');
    whoIsOn.follow(looking);
    return looking.end;
  });

  const { rooms, friends, followed } = whoIsOn;
  const shown = stripOf(rooms.value, friends.value, followed.value);
  // Built from the full lists, not from what is shown, so that a friend whom stripOf cut off
  // doesn't turn up again as a stranger. Rooms are left out because their ids are no uids.
  const known = new Set([...friends.value, ...followed.value].map(({ id }) => id));
  // With 5 shown, up to 3 players are added. With 11 shown, 8 - 11 gives -3, which Math.max turns
  // into 0; slice(0, -3) would instead keep all but the last three.
  const unknown = gamers.value.filter(({ userInfo }) => !known.has(userInfo?.uid ?? 0n)).slice(0, Math.max(0, ENOUGH - shown.length));
  // No frame is looked up for a missing uid or 0n. Reading the signal's value here draws the strip
  // again when the frame arrives.
  const frameOf = (uid = 0n) => {
    const frame = uid ? newcomerFrameOf(uid).value : undefined;
    return frame && <DecorationView decoration={frame} size={FACE * FRAME_SCALE} />;
  };
  // Uncut, unlike shown: the ticker counts these, so its number can be higher than that of the
  // faces beside it.
  const everybody = [...rooms.value, ...friends.value, ...followed.value];
  // The sheet's code is loaded on the first tap. It gets the store itself, not the lists of this
  // moment, and so goes on changing while open.
  const openSheet = async () => (await import('./openWhoIsOn')).openWhoIsOn(whoIsOn);
  return (
    <section aria-label={lookupMessage('friends')} class="scrollbar-none flex min-h-20.5 shrink-0 gap-1 overflow-x-auto px-2 pt-1 pb-1.5">
      <Face
        name={lookupMessage('friends')}
        onTap={openSheet}
        face={
          everybody.length ? (
            <Ticker all={everybody} isSeen={page.isOnTop} />
          ) : (
            <span class="grid size-12 place-items-center rounded-full bg-white/10">
              <Picture name="assets/home/home_invitation.webp" class="size-6" />
            </span>
          )
        }
      />
      {shown.map((one) => (
        <Face
          key={`${one.kind} ${one.id}`}
          name={nameOf(one)}
          place={tabOf(one)}
          onTap={() => goThere(one)}
          face={<Portrait one={one} frame={one.kind !== 'room' && frameOf(one.id)} />}
        />
      ))}
      {unknown.map((gamer) => (
        <Face
          key={`gamer ${gamer.userInfo?.uid}`}
          name={gamer.userInfo?.nickname ?? ''}
          place={gamer.tabInfo}
          onTap={() => joinGamer(gamer, GAMERS)}
          face={<Portrait uid={gamer.userInfo?.uid} frame={frameOf(gamer.userInfo?.uid)} />}
        />
      ))}
      <Face
        name={lookupMessage('recommend_fresh_man_page_title')}
        onTap={() => void openPage('fresh_man')}
        face={
          <span class="grid size-12 place-items-center rounded-full bg-white/10">
            <Picture name="assets/home/img_home_mf_entrance.webp" class="size-7" />
          </span>
        }
      />
    </section>
  );
}

interface FaceProps {
  name: string;
  /** What is done where they are */
  place?: TabInfo | undefined;
  face: ComponentChildren;
  onTap: () => unknown;
}

const Face = ({ name, place, face, onTap }: FaceProps) => (
  <TapGuard class="flex w-16 shrink-0 flex-col items-center gap-1.5" onTap={onTap}>
    <span class="relative">
      {face}
      {place && (
        <span class="absolute -inset-x-2.5 -bottom-1.5 flex justify-center">
          <span class="flex h-4.5 items-center rounded-full whitespace-nowrap bg-[#3d2466] px-1.5 text-2xs leading-none ring-1 ring-night">
            {/* A game by its short name; "Watch together" has none, and is cut in any language. */}
            {shortKind(place) || <NetworkImageView address={place.gameIconUri} label={place.tabName} fit="contain" class="size-3.5" />}
          </span>
        </span>
      )}
    </span>
    <bdi class="max-w-full truncate text-2xs text-white/80">{name}</bdi>
  </TapGuard>
);

/** A face, with a ring around it for who is in a room, or a green mark for who is only online. */
function Portrait({ one, uid = one?.id, frame }: { one?: Attention; uid?: bigint | undefined; frame: ComponentChildren }) {
  // Has to come before the rest: for a room, the default of uid is the room's id, which must not
  // reach AvatarImage.
  if (one?.kind === 'room') {
    return (
      <span class="block rounded-card-small ring-2 ring-[#ff5ce1]">
        <NetworkImageView address={avatarUrl('channel', one.id, '')} class="size-12 rounded-card-small" />
      </span>
    );
  }
  // Without one, it is a suggested player, who gets the ring like somebody in a room. A friend for
  // whom placeOf gives 0n gets the green mark instead.
  const isThere = !one || placeOf(one) > 0n;
  return (
    <>
      <AvatarImage uid={uid ?? 0n} size={FACE} class={`block rounded-full ${isThere ? 'ring-2 ring-[#ff5ce1]' : ''}`} />
      {frame}
      {!isThere && <span class="absolute inset-e-0 bottom-0 size-3 rounded-full bg-accent ring-2 ring-night" />}
    </>
  );
}
