/*
 * Puts the banner whose turn it is on the screen and follows its link when it is tapped. The queue
 * lives in createWorldBanners; the watcher here decides whether its current banner may be seen at
 * this moment, and hands it to the overlay. Banner then chooses between three contents: a lucky
 * win, a rich banner with pictures of its own, or plain markup with an icon. A tap goes through
 * linkOf to find the target, then through follow, which may ask first.
 */
import { useEffect, useMemo, useState } from 'preact/hooks';
import { openPages, pushRouteLink } from '#core/pages';
import { currentHomeTab } from '#core/pages/home';
import { noteBannerBuilt } from '#core/roomLoad';
import { type Scope, watch } from '#core/scope';
import { trackGameEntrance } from '#core/tracking/gameEntrance';
import { track } from '#core/tracking/track';
import { UserAvatar } from '#features/people/UserAvatar';
import { currentRoom } from '#features/room';
import { lookupMessage } from '#l10n';
import { markupOf } from '#l10n/serverText';
import { DisplayType, type FlowBannerConf } from '#proto/core/banner_pb';
import { Animation } from '#ui/animation/Animation';
import { MarkupView } from '#ui/markup/MarkupView';
import { mayComeNow, showTwoButtonDialog } from '#ui/overlay';
import { showBanner } from '#ui/overlay/banner';
import { isFirstEvening } from '#ui/overlay/pace';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { createTapGuard } from '#ui/press/press';
import { bannerParts } from './bannerParts';
import { createWorldBanners, hasOwnPictures, isOfGame, kindIdOf, linkOf, type WorldBanner } from './worldBanners';
import './worldBanners.css';

/** How each kind looks, and what it is called in the statistics. */
const looks: Partial<Record<DisplayType, { name: string; ground: string; icon: PictureName }>> = {
  [DisplayType.DisplayType_GAME]: { name: 'game', ground: 'bg-gradient-brand', icon: 'assets/channel/Dice.png' },
  [DisplayType.DisplayType_GIFT]: { name: 'gift', ground: 'bg-gradient-party', icon: 'assets/present/ic_bonus_koin.webp' },
  [DisplayType.DisplayType_LUCKY_GIFT]: {
    name: 'lucky_gift',
    ground: 'bg-gradient-warm',
    icon: 'assets/channel/lucky_gift_win_ic.png',
  },
  [DisplayType.DisplayType_RED_PACKET]: {
    name: 'red_pack',
    ground: 'bg-gradient-warm',
    icon: 'assets/red_pack/red_pack_room_flow.png',
  },
};
const custom = { name: 'custom', ground: 'bg-gradient-play', icon: 'assets/red_pack/redpack_emoji.png' } as const;

/** Only in a room and on the first page of home, and never over something that the person has opened there. */
function isWelcome(): boolean {
  // The last open page is the one on top. A room whose effects are switched off gets no banners,
  // and on home a video call anywhere among the open pages keeps them away.
  const name = openPages.value.at(-1)?.name;
  if (name === 'channel_live') return !currentRoom.value?.isClean.value;
  return name === 'main' && currentHomeTab.value === 'entertainment' && !openPages.value.some((page) => page.name === 'channel_video_1v1');
}

const ROOM_LINK = 'ombrel://channel_live';

/** Opens what a banner speaks of; who plays in this room is asked before they leave it. */
async function follow(link: string): Promise<void> {
  const room = currentRoom.peek();
  // Asks only if all three hold: a web game is the room's kind, the link leads to a room, and this
  // room's id isn't in it. A link back to the same room is followed at once.
  const leavesGame = room?.info.kind.peek() === 'webGame' && link.includes(ROOM_LINK) && !link.includes(`${room.id}`);
  if (leavesGame) {
    const title = lookupMessage('present_send_gift_fail_dialog_title');
    const message = lookupMessage('banner_click_jump_dialog_content');
    // Whoever declines stays where they are, since the link is pushed only after this.
    if (!(await showTwoButtonDialog({ title, message, confirmLabel: lookupMessage('ok') }))) return;
  }
  await pushRouteLink(link);
}

export function showWorldBanners(scope: Scope): void {
  const { playing, kindOf } = createWorldBanners(scope);
  /** The one that was let in: it may play to its end. */
  let shown: WorldBanner | undefined;
  // Runs again when the playing banner, the page or the room's switch changes, so a banner can be
  // taken away in the middle of its time.
  watch(scope, () => {
    const now = playing.value;
    if (!now || !isWelcome()) return undefined;
    const { banner, isLeaving } = now;
    // Asked only for a banner that hasn't been let in yet. Without the comparison, the run that
    // sets isLeaving could refuse the very banner that is on the screen. `shown` also outlasts an
    // unwelcome page, so the same banner may return without being asked again.
    if (shown !== banner && (isFirstEvening() || !mayComeNow('notice'))) return undefined;
    shown = banner;
    // The key differs from banner to banner, which gives each a fresh component: its effect
    // reports it anew and its tap guard starts unused.
    return showBanner(() => <Banner key={`world-${banner.key}`} banner={banner} isLeaving={isLeaving} kind={kindOf(banner.push)} />);
  });
}

interface BannerProps {
  banner: WorldBanner;
  isLeaving: boolean;
  kind: FlowBannerConf | undefined;
}

function Banner({ banner: { push, win }, isLeaving, kind }: BannerProps) {
  // A banner of unknown kind, or of a kind without an entry, gets the custom look.
  const look = looks[kind?.displayType ?? DisplayType.DisplayType_UNDEFINED] ?? custom;
  const id = kindIdOf(push);
  const type = win ? 'lucky_gift_big_win' : look.name;
  // With no dependencies this reports once per banner, not again when it starts to leave. A game
  // banner whose kind is unknown sends just the first of the two events.
  useEffect(() => {
    if (isOfGame(push)) track('show_game_danmaku', { type: 'win', game_type: `${id}` });
    if (kind || !isOfGame(push)) track('show_common_danmu', { type, item_id: id, jump_url: push.bindingRoute });
  }, []);

  const uid = win?.sender?.uid ?? push.winnerUid;
  const isRich = hasOwnPictures(push);
  // Building is timed for the room's load figures, so it is kept for as long as the push stays the
  // same. Rich banners use their new text; others prefer ready HTML and fall back to the older
  // text.
  const html = useMemo(() => {
    const began = performance.now();
    const built = isRich ? markupOf(push.localizableStringNew) : push.htmlNew || markupOf(push.localizableString);
    noteBannerBuilt(performance.now() - began, built.length);
    return built;
  }, [push]);
  const [guard] = useState(() => createTapGuard({ throttle: true }));
  const open = ({ target }: Event): unknown => {
    // closest() goes outwards from the tapped element, so the innermost area with a link wins.
    // Outside such areas it is undefined, and linkOf decides from the push and its markup.
    const link = linkOf(push, html, (target as Element).closest<HTMLElement>('[data-link]')?.dataset.link);
    if (!link) return undefined;
    if (isOfGame(push) || isRich) trackGameEntrance(link, 'game_danmu');
    track('click_common_danmu', { type, item_id: id, jump_url: link });
    return follow(link);
  };
  // A missing picture becomes an empty text rather than being dropped, because "content1" to
  // "content3" are found by position. The newer address wins where there is one.
  const pictures = [kind?.urlNew || kind?.url, kind?.url2New || kind?.url2, kind?.url3New || kind?.url3].map((address) => address ?? '');
  const ground = pictures[0];
  // The pictures array is new on each render; it depends on `kind`, which therefore stands in the
  // list in its place.
  const vocabulary = useMemo(() => (isRich ? bannerParts(pictures) : undefined), [isRich, kind]);
  return (
    <button
      type="button"
      class={`world-banner pressable relative mx-auto flex min-h-10 max-w-full items-center gap-2 overflow-hidden rounded-full deepened py-1 ps-1 pe-3 text-start text-white text-xs shadow-float ${look.ground}`}
      data-leaving={isLeaving || undefined}
      onClick={(tap) => void guard.run(() => open(tap), tap.timeStamp)}
    >
      {ground && <Animation address={ground} fit="fill" class="absolute inset-0 size-full rtl:-scale-x-100" />}
      {win?.isBig && <UserAvatar uid={uid} size={42} class="m-2 rounded-full" />}
      {uid > 0n && !isRich && !win?.isBig && <AvatarImage uid={uid} size={32} class="relative shrink-0 rounded-full" />}
      {win ? (
        <span class="relative flex min-w-0 flex-1 flex-col">
          <bdi class={`truncate font-semibold text-gift ${win.isBig ? 'text-sm' : ''}`}>{win.sender?.nickname}</bdi>
          <span class="line-clamp-2 leading-tight">{lookupMessage('lucky_gift_banner_content', { num: win.multiplier })}</span>
        </span>
      ) : (
        <MarkupView html={html} vocabulary={vocabulary} class={`relative min-w-0 flex-1 ${isRich ? '' : 'line-clamp-2'}`} />
      )}
      {win ? (
        <b
          dir="ltr"
          class={`relative shrink-0 animate-[motion-pulse_0.8s_ease-in-out_infinite] text-gift italic ${win.isBig ? 'text-3xl' : 'text-xl'}`}
        >
          x{win.multiplier}
        </b>
      ) : isRich ? null : (
        <Picture name={look.icon} class="relative size-7 shrink-0" />
      )}
    </button>
  );
}
