/*
 * Opens a card for somebody in the room and fills it as answers come. showUserCard makes a signal
 * for what is known, starts loading and shows the sheet without waiting; a change of the signal
 * draws the card again. Profile and acquaintance are set together and remembered per room, so the
 * next opening starts from them while fresh ones load. Several parts of the card fetch their own
 * data and need just the uid or the room.
 */
import { signal } from '@preact/signals';
import { unaryCall } from '#core/rpc';
import { CompanionSkills } from '#features/companions/skills/CompanionSkills';
import { standingOf, wornBy } from '#features/people/standing';
import { GiftWallCard } from '#features/profile/page/GiftWallCard';
import { lookupMessage } from '#l10n';
import { DecorationType } from '#proto/core/enums_pb';
import { type GetProfileResponse, Profile } from '#proto/profile/profile_pb';
import { showRequestError, showSheet } from '#ui/overlay';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import type { Room } from '../room';
import { InviteToSeat } from '../seats/managing/InviteToSeat';
import { type Acquaintance, acquaintanceOf } from './acquaintance';
import { CardActions } from './CardActions';
import { CardBadges } from './CardBadges';
import { CardFaces } from './CardFaces';
import { CardHead } from './CardHead';
import { CardName } from './CardName';
import { GameFacts } from './GameFacts';
import { Introduction } from './Introduction';
import { QuickGifts } from './QuickGifts';

export interface CardProps {
  room: Room;
  uid: bigint;
  /** Nothing until it has come. */
  profile: GetProfileResponse | undefined;
  close: () => void;
}

interface Known {
  profile?: GetProfileResponse;
  acquaintance?: Acquaintance;
  /** Asks again, after a failure that left nothing to show */
  retry?: (() => Promise<void>) | undefined;
}

/** Cards that were open in this room show at once what they told last. */
const seen = new WeakMap<Room, ReadonlyMap<bigint, Known>>();

/** Shows who somebody in the room is, and what can be done with them. */
export async function showUserCard(room: Room, uid: bigint): Promise<void> {
  const known = signal(seen.get(room)?.get(uid) ?? {});
  async function load() {
    // Only the retry button goes while loading; a profile from before stays on show.
    known.value = { ...known.peek(), retry: undefined };
    try {
      // acquaintanceOf answers with empty lists when it fails, so of the two requests it is this
      // one that can lead to the catch below.
      const asked = unaryCall(Profile.method.getProfile, { user: { case: 'uid', value: uid }, requestGameTags: true });
      // Together, so that the card takes its size once.
      const [profile, acquaintance] = await Promise.all([asked, acquaintanceOf(uid, room.info.more.peek()?.tagCollectionId)]);
      known.value = { profile, acquaintance };
      // The map is copied rather than changed, and read anew after the waiting, so two cards that
      // load at the same time both keep their entries. The weak key lets them go together with the
      // room.
      seen.set(room, new Map([...(seen.get(room) ?? []), [uid, known.peek()]]));
    } catch (error) {
      // With an older profile on show the error is told and the card stays as it is. Without one
      // the state becomes just the retry, whose press runs this load again.
      if (!known.peek().profile) known.value = { retry: load };
      showRequestError(error);
    }
  }
  void load();
  // The known state is spread after the undefined profile and so replaces it once loaded. Reading
  // the signal inside this function is what ties the sheet to it.
  await showSheet((sheet) => <UserCard room={room} uid={uid} profile={undefined} {...known.value} close={() => sheet.close()} />, {
    name: 'channel_user_card',
    label: 'am_fix_translation_37',
    inRoom: true,
    bare: true,
  });
}

function UserCard(props: CardProps & Known) {
  const { room, uid, profile, acquaintance, retry, close } = props;
  const ground = wornBy(standingOf(uid).value, DecorationType.DATA_CARD_BACKGROUND);
  // Line breaks and the blanks around them become one space, so 'a', 'b' and 'c' on lines of their
  // own are shown as 'a b c' and don't use up the three lines allowed.
  const signature = profile?.userInfo?.signature.replace(/\s*\n\s*/g, ' ');
  return (
    <div class="pt-16">
      <div class="relative isolate flex min-h-54 flex-col items-center gap-3 rounded-t-card-small bg-panel px-4 pt-13 pb-[calc(env(safe-area-inset-bottom)+24px)]">
        {ground && (
          <NetworkImageView
            address={ground.imgUrl || ground.url}
            class="absolute! inset-x-0 top-0 -z-10 aspect-[2/1] rounded-t-card-small opacity-70 [mask-image:linear-gradient(#000_40%,transparent)]"
          />
        )}
        <CardFaces uid={uid} close={close} />
        <CardHead {...props} />
        {profile?.userInfo && <CardName room={room} profile={profile} user={profile.userInfo} />}
        {retry && (
          <CapsuleButton look="quiet" size="medium" onPress={retry}>
            {lookupMessage('page_retry')}
          </CapsuleButton>
        )}
        <InviteToSeat room={room} uid={uid} nickname={profile?.userInfo?.nickname ?? ''} />
        <GameFacts game={profile?.gameTags.find(({ id }) => id === room.info.more.value?.tagCollectionId)} class="w-full" />
        {acquaintance && <Introduction {...acquaintance} />}
        {signature && (
          <p dir="auto" class="line-clamp-3 text-center text-white/80 text-xs">
            {signature}
          </p>
        )}
        {profile && <CardBadges uid={uid} profile={profile} />}
        <div class="-mt-4 w-full empty:hidden">
          <GiftWallCard uid={uid} />
        </div>
        {room.info.has('hire') && <CompanionSkills uid={uid} from="room_usercard" class="w-full rounded-card-small bg-white/10!" />}
        <QuickGifts room={room} uid={uid} close={close} />
        <CardActions {...props} />
      </div>
    </div>
  );
}
