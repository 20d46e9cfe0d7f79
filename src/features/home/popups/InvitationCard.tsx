/*
 * Draws an invitation into a room, with the seconds that are left to answer it. Everything on it
 * comes from the parameters with which the page was opened. Closing, joining and running out of
 * time all end in closing the page, and the caller's hideCallback runs when the card is unmounted,
 * whichever it was. The kind of pick decides the look, and whether facts about the host may stand
 * in for the people on the microphones.
 */
import type { ComponentChildren } from 'preact';
import { useEffect, useMemo } from 'preact/hooks';
import type { PageProps } from '#core/pages';
import { fieldsOfCard, rankOfCard } from '#features/profile/gameCards/gameCard';
import { openRoomByLink } from '#features/room';
import { lookupMessage } from '#l10n';
import { Gender } from '#proto/core/enums_pb';
import type { TagCollection } from '#proto/core/tags/tags_pb';
import {
  type PickRecommendChannelResp,
  PickType,
  type GetRecommendChannelConfigResp_Config as Slot,
} from '#proto/topic_channel/quick_match_pb';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { useSecondsLeft } from '#ui/tell/secondsLeft';
import { FaceStack } from '../rooms/FaceStack';

const SOURCE = 50;

/**
 * A kind without an entry here counts as a team below. Adding one therefore changes more than the
 * ground: the room's picture and the host's facts go, and the ring around the avatar turns white.
 */
const grounds: Partial<Record<PickType, string>> = {
  [PickType.PICK_TYPE_MINI_GAME]: 'bg-gradient-brand deepened',
  [PickType.PICK_TYPE_PARTY]: 'bg-gradient-party deepened',
};

/** Somebody asks the person into their room. Whoever doesn't answer is left alone after some seconds. */
export default function InvitationCard({ parameters, page }: PageProps<'invite_channel_dialog'>) {
  // The config may be missing altogether. The 15 seconds stand in only for an undefined value; a 0
  // stays 0.
  const { closePopTs = 15 } = (parameters.config ?? {}) as Partial<Slot>;
  // Unlike the config, the channel has no fallback: whoever opens this page must pass it.
  const { channelId, userInfo, inviteTip, pickType, tabInfo, tags, onMicUsers, onMicCount, bgUrl } =
    parameters.channel as PickRecommendChannelResp;
  // The end is fixed on the first render; worked out anew each time, it would keep moving away.
  // Opened at 100,000 ms with 15 seconds, it stays at 115,000.
  const seconds = useSecondsLeft(useMemo(() => Date.now() + closePopTs * 1000, []));
  // Depends on whether seconds are left, not on their number, so it runs on mounting and when the
  // count reaches zero instead of at every tick.
  useEffect(() => {
    if (!seconds) page.closeWhenOnTop();
  }, [!seconds]);
  // The outer function runs after mounting and only hands back the inner one, which Preact calls
  // on unmounting. The callback is optional.
  useEffect(() => () => (parameters.hideCallback as (() => void) | undefined)?.(), []);

  const isTeam = !grounds[pickType];
  // Matters only for the ring of a team's host; every other gender, or a missing user, gets the
  // pink one.
  const isMan = userInfo?.gender === Gender.MALE;
  // The card is closed before the room is opened, and nothing here waits for the room.
  const join = () => {
    page.close();
    void openRoomByLink(channelId, { channel_source: SOURCE, follow_user_id: userInfo?.uid });
  };
  // The isolate class keeps the layers with a negative z-index inside the card, behind its content
  // but above its ground. Faces come from the list of users and the number from the count, so both
  // must be there for that row to show.
  return (
    <div
      class={`relative isolate flex w-[calc(100cqw-32px)] max-w-100 flex-col items-center gap-2 overflow-hidden rounded-sheet px-4 pt-6 pb-4 text-center text-white shadow-float ${grounds[pickType] ?? 'bg-deep'}`}
    >
      {isTeam && (
        <span class="absolute inset-0 -z-10">
          <NetworkImageView address={bgUrl} class="size-full" />
          <span class="absolute inset-0 bg-linear-to-b from-black/30 to-black/75" />
        </span>
      )}
      {tabInfo && (
        <span class="absolute inset-s-3 top-3 flex items-center gap-1 rounded-full bg-white/15 py-0.5 ps-1 pe-2 font-semibold text-xs">
          <NetworkImageView address={tabInfo.listLogoUri} class="size-5 rounded-full" />
          {tabInfo.tabName}
        </span>
      )}
      <CompactIconButton label={lookupMessage('close')} class="absolute! inset-e-1 top-1 size-10" onPress={() => page.close()}>
        <Picture name="assets/channel/ic_home_feeds_channel_close.webp" class="size-6" />
      </CompactIconButton>
      <span class={`mt-6 rounded-full p-0.5 ${isTeam ? (isMan ? 'bg-link' : 'bg-pink') : 'bg-white'}`}>
        <AvatarImage uid={userInfo?.uid ?? 0n} size={64} class="block rounded-full" />
      </span>
      <b class="line-clamp-2 max-w-62 text-sm">
        <bdi>{userInfo?.nickname}</bdi>
      </b>
      <p class="text-sm text-white/80">
        {lookupMessage('enter_party_bottom_sheet_title')}
        <br />
        <bdi>“{inviteTip}”</bdi>
      </p>
      {onMicUsers.length > 0 && onMicCount > 0 ? (
        <span class="flex items-center gap-2 font-semibold text-sm">
          <FaceStack uids={onMicUsers.map(({ uid }) => uid)} size={32} step={22} />
          {onMicCount}
        </span>
      ) : (
        isTeam && tags && <Facts tags={tags} />
      )}
      <CapsuleButton size="large" wide class="mt-2 bg-white! text-[#1d2d46]!" onPress={join}>
        {lookupMessage('join_group')} <span class="tabular-nums">{lookupMessage('share_dialog_button_cd', { cd: seconds })}</span>
      </CapsuleButton>
    </div>
  );
}

/** How the host plays */
function Facts({ tags }: { tags: TagCollection }) {
  // Rank and field are each left out when the card of the host has none; of several fields only
  // the first is shown.
  const rank = rankOfCard(tags)?.name;
  const [field] = fieldsOfCard(tags);
  const fact = (content: ComponentChildren) => <span class="truncate rounded-chip bg-white/15 px-3 py-1.5 text-xs">{content}</span>;
  return (
    <span class="flex max-w-full gap-2">
      {rank && fact(rank)}
      {field && fact(field.value)}
    </span>
  );
}
