/*
 * Shows one grid at a time above a row of tabs: the emojis, or the stickers of one group. The GIF
 * tab opens a search in a sheet instead. The groups come from the shared `stickerGroups`, which
 * `loadStickers` fills, while the panel's own state is just the id of the chosen one. A tapped
 * sticker goes from its button through `send`, where `mayUseSticker` decides, to `onSticker`;
 * emojis and searched pictures skip that check. The last tab and the red dots are stored outside
 * the panel and outlive it.
 */
import type { ComponentChildren } from 'preact';
import { useEffect, useState } from 'preact/hooks';
import { currentUserId } from '#core/session';
import { createNewMark } from '#core/store/newMark';
import { intimacyWith } from '#features/people/standing';
import { vipLevelBlocks } from '#features/people/vip';
import { lookupMessage } from '#l10n';
import type { Sticker, StickerListV2Group } from '#proto/emoji/emoji_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import { Animation } from '#ui/animation/Animation';
import { showLocalizedToast } from '#ui/overlay';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { useLongPress } from '#ui/press/longPress';
import { showAnchoredPopup } from '#ui/tell/anchoredPopup';
import { RedDot } from '#ui/tell/badges';
import { EmojiGrid } from '#ui/write/EmojiGrid';
import type { ChatPeer } from '../store/session';
import { LockBadge, LockBanner } from './locks';
import { mayUseSticker } from './mayUseSticker';
import { pickGif } from './pickGif';
import { facesOf, isForTwo, keepLastGroup, lastGroup, loadStickers, markOf, stickerGroups } from './stickers';

/**
 * The dot on the GIF tab. It goes once somebody opens the search where pictures are allowed.
 */
const gifsMark = createNewMark('im_gif_red_point', { ofDevice: true });

interface StickerPanelProps {
  /** Whom the person talks with; nobody in particular in a room */
  peer?: ChatPeer;
  /** Sends a sticker that the person may use. Its height is told when it isn't as high as wide: 0.5 is half of that. */
  onSticker: (sticker: Sticker, height?: number) => void;
  /** Sends a moving picture that was searched for. */
  onGif?: (gif: Sticker, height: number) => void;
  onEmoji: (emoji: string) => void;
  /** Pictures can be forbidden in a room. */
  mayShowPictures?: boolean;
  /** Takes back the last letter; without it there is nothing to take back. */
  onDelete?: () => void;
}

/** Emojis for the text, and stickers that are sent at once. */
export default function StickerPanel({ peer, onSticker, onGif = onSticker, onEmoji, mayShowPictures = true, onDelete }: StickerPanelProps) {
  // Picks the key under which the last tab is stored, so chats and rooms each remember their own.
  const place = peer ? 'chat' : 'room';
  // Who comes closer gets more of them.
  const closeness = peer?.type === PeerType.USER && intimacyWith(peer.id)?.badgeLevel;
  // Runs when the panel appears and again when the badge level changes; for groups and rooms
  // `closeness` stays false. `void` keeps the promise from being returned, because Preact would
  // take it for a cleanup function.
  useEffect(() => void loadStickers(peer), [closeness]);
  // The function form reads the stored id for the first render only; later changes go through
  // `choose`.
  const [chosen, setChosen] = useState(() => lastGroup(place));
  const groups = stickerGroups.value;
  // Without a group the emojis are shown: after `choose()` with its 0n, when the chosen group
  // isn't on offer, or when pictures are forbidden. `chosen` itself is left alone, so a remembered
  // tab opens as soon as a list with its group arrives.
  const group = mayShowPictures ? groups.find(({ id }) => id === chosen) : undefined;

  function send(sticker: Sticker) {
    // On refusal `mayUseSticker` has already told the person why, so nothing more happens here.
    if (mayUseSticker(sticker)) onSticker(sticker);
  }
  const refuse = () => showLocalizedToast('channel_forbid_send_image_toast_gif');
  async function sendGif() {
    // Refused before the mark is cleared, so the dot stays until the search is really opened.
    if (!mayShowPictures) return refuse();
    gifsMark.clear();
    // Undefined when the sheet was closed without a choice. `chosen` isn't touched, so the same
    // grid is there afterwards.
    const gif = await pickGif({ inRoom: !peer });
    // A picture 200 wide and 100 high comes with the height 0.5. Where no `onGif` was given, this
    // calls `onSticker`.
    if (gif) onGif(gif.sticker, gif.height);
  }
  function open(next: StickerListV2Group) {
    if (!mayShowPictures) return refuse();
    // The mark is found by the group's id, so this clears the one that the tab asks with `isDue`.
    markOf(next).clear();
    choose(next.id);
  }
  // Called without an id it chooses the emojis. That is stored like any group, so the panel opens
  // with them next time.
  function choose(id = 0n) {
    keepLastGroup(place, id);
    setChosen(id);
  }
  return (
    <div class="relative flex h-72 flex-col">
      {group && <LockBanner group={group} />}
      <div class="min-h-0 flex-1 overflow-y-auto overscroll-contain px-3 pb-4">
        {group ? <Stickers group={group} peer={peer} onSticker={send} /> : <EmojiGrid onEmoji={onEmoji} class="pb-12" />}
      </div>
      {!group && onDelete && (
        <div class="absolute end-4 bottom-14">
          <CompactIconButton label={lookupMessage('my_delete')} class="size-11 bg-surface shadow-float" onPress={onDelete}>
            <Picture name="assets/im/ico_emoj_cancel.webp" class="size-6 rtl:-scale-x-100" />
          </CompactIconButton>
        </div>
      )}
      <div role="tablist" class="flex h-11 shrink-0 gap-1 overflow-x-auto border-divider border-t px-3 py-1 scrollbar-none">
        <TabButton label={lookupMessage('control_emoji')} selected={!group} onSelect={() => choose()}>
          <Picture name="assets/im/im_expression_nor.webp" class="size-6" />
        </TabButton>
        <TabButton label="GIF" selected={false} isNew={gifsMark.isDue()} onSelect={() => void sendGif()}>
          <Picture name="assets/gif_picker/img_giphy@3x.webp" class="size-6" />
          {!peer && <Picture name="assets/channel/ic_noble.webp" class="absolute inset-e-1 bottom-0.5 size-4" />}
        </TabButton>
        {groups.map((each) => (
          <TabButton key={each.id} label={each.name} selected={each === group} isNew={markOf(each).isDue()} onSelect={() => open(each)}>
            <NetworkImageView address={each.tabIcon} class={`size-6 ${isClosedPair(each) ? 'opacity-30' : ''}`} />
            {isClosedPair(each) && <Lock />}
            {each.lockInfo && <LockBadge lock={each.lockInfo} inRoom={!peer} />}
          </TabButton>
        ))}
      </div>
    </div>
  );
}

/** Those with both faces, as long as the two aren't close enough */
const isClosedPair = ({ lockInfo, stickerList }: StickerListV2Group) => lockInfo?.locked && stickerList.some(isForTwo);

/**
 * Placed against the nearest positioned parent, so whatever holds it must be `relative`, as the
 * tab and the sticker button are.
 */
const Lock = () => <Picture name="assets/im/ico_chat_emoji_lock.webp" class="absolute end-1 bottom-1 size-4" />;

interface TabButtonProps {
  label: string;
  selected: boolean;
  isNew?: boolean;
  onSelect: () => void;
  children: ComponentChildren;
}

const TabButton = ({ label, selected, isNew, onSelect, children }: TabButtonProps) => (
  <button
    type="button"
    role="tab"
    aria-label={label}
    aria-selected={selected}
    class={`pressable relative grid w-11 shrink-0 place-items-center rounded-chip ${selected ? 'bg-fill' : ''}`}
    onClick={onSelect}
  >
    {children}
    {isNew && <RedDot class="absolute end-1.5 top-1" />}
  </button>
);

interface StickersProps {
  group: StickerListV2Group;
  peer: ChatPeer | undefined;
  /**
   * Gets the taps on closed stickers too; the check comes later, in the panel's `send`.
   */
  onSticker: (sticker: Sticker) => void;
}

const Stickers = ({ group, peer, onSticker }: StickersProps) => (
  <div class="grid grid-cols-4 gap-2 py-2">
    {group.stickerList.map((sticker) => (
      <StickerButton key={sticker.stickerId} sticker={sticker} peer={peer} onPress={() => onSticker(sticker)} />
    ))}
  </div>
);

/** A sticker to send with a tap. Held, it shows itself large and moving until the finger lets go. */
function StickerButton({ sticker, peer, onPress }: { sticker: Sticker; peer: ChatPeer | undefined; onPress: () => void }) {
  const { name, staticImageUrl, dynamicImageUrl, lockInfo, minVipLv } = sticker;
  // With lock info the lock alone decides how the sticker looks; the VIP level counts only without
  // it. A closed one is dimmed but not disabled, so that a tap still reaches `mayUseSticker` and
  // its explanation.
  const isClosed = lockInfo ? lockInfo.locked : vipLevelBlocks(minVipLv);
  // The signed-in person takes the first place and the peer the second, or 0n without a peer. It
  // is a function because the grid and the popup need different sizes.
  const pair = (size: string) => <Animation address={dynamicImageUrl} slots={facesOf(currentUserId.value, peer?.id ?? 0n)} class={size} />;
  const hold = useLongPress((element) =>
    showAnchoredPopup(element, isForTwo(sticker) ? pair('size-40') : <NetworkImageView address={dynamicImageUrl} class="size-30" />),
  );
  return (
    <button
      type="button"
      aria-label={name}
      class={`pressable relative grid aspect-square select-none place-items-center [-webkit-touch-callout:none] ${isClosed ? 'opacity-50' : ''}`}
      {...hold}
      onClick={onPress}
    >
      {isForTwo(sticker) ? pair('size-20') : <NetworkImageView address={staticImageUrl} fit="contain" class="size-16" />}
      {isClosed && <Lock />}
    </button>
  );
}
