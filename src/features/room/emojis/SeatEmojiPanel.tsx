/*
 * Offers a grid of emojis above a row of tabs and sends the one that is pressed. The chosen tab
 * decides which grid is drawn: a pack of stickers, the still emojis or the moving ones. What can
 * be sent comes from the room's seat emojis: the offered lists with the room's info, the packs by
 * a request when the panel mounts. Every press goes through one sending function, which checks the
 * right to use the emoji first.
 */
import { useSignal } from '@preact/signals';
import type { ComponentChildren } from 'preact';
import { useEffect } from 'preact/hooks';
import { userSettingGetText, userSettingSet } from '#core/store/userSettings';
import { LockBanner } from '#features/chat/stickers/locks';
import { mayUseSticker } from '#features/chat/stickers/mayUseSticker';
import { markOf } from '#features/chat/stickers/stickers';
import { vipLevelBlocks } from '#features/people/vip';
import { lookupMessage } from '#l10n';
import { formatIgnoringPound } from '#l10n/serverText';
import type { MicStickerInfo } from '#proto/channel/joining_pb';
import type { Sticker } from '#proto/emoji/emoji_pb';
import { showLocalizedToast, showRequestError } from '#ui/overlay';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { RedDot } from '#ui/tell/badges';
import type { Room } from '../room';
import { movingPicture, stillPicture } from './catalogue';

const MOVING = 'assets/channel/ic_magicemoji.webp';
const STILL = 'assets/channel/ic_emoji.webp';
/**
 * The setting that keeps the last tab between openings. Its value is one of the two picture names
 * above or the icon address of a pack.
 */
const CHOSEN = 'channel_mic_emoji_tab';

interface PanelProps {
  room: Room;
  /** Called when one has been sent. */
  onSent: () => void;
}

/** Emojis to play over the own seat: moving ones, still ones, and packs of large stickers. */
export default function SeatEmojiPanel({ room, onSent }: PanelProps) {
  const { seatEmojis } = room;
  // Opening the panel again shares the request that is under way or done, and asks anew only after
  // a failure. The void keeps the promise from being returned to the effect, which would take it
  // for a cleanup.
  useEffect(() => void seatEmojis.loadPacks(), []);
  const chosen = useSignal(userSettingGetText(CHOSEN) || MOVING);
  const choose = (tab: string) => {
    chosen.value = tab;
    userSettingSet(CHOSEN, tab);
  };
  // Until the room's info has come, nothing is offered, and both lists are empty.
  const { micStickerInfoList = [], generalMicStickerList = [] } = seatEmojis.offered.value ?? {};
  const packs = seatEmojis.packs.value;
  // A stored icon matches no pack while the packs are loading, or when the pack has gone. The
  // moving emojis show then, with their tab marked, but the choice is kept: once a pack with that
  // icon arrives, it opens by itself.
  const pack = packs.find(({ tabIcon }) => tabIcon === chosen.value);

  // The order matters: a refused emoji is neither sent nor reported as sent. Otherwise the owner
  // is told at once, without waiting for the answer, so the panel may be closed by the time a
  // request fails; the error is shown all the same.
  function send(emoji: Parameters<typeof mayUseSticker>[0], sending: () => Promise<unknown>) {
    if (!mayUseSticker(emoji)) return;
    sending().catch(showRequestError);
    onSent();
  }
  const sendMoving = (emoji: MicStickerInfo) => send(emoji, () => seatEmojis.sendMoving(emoji.id));
  function sendSticker(sticker: Sticker) {
    // Only a sticker that is open to the person is held back while an own one plays or waits its
    // turn. A locked one goes on to the sending function, where the check for its use has the
    // first word.
    const isOpen = !sticker.lockInfo?.locked && !vipLevelBlocks(sticker.minVipLv);
    if (isOpen && seatEmojis.isMineOnShow()) return showLocalizedToast('svip_privilege_emoji_playing');
    send(sticker, () => seatEmojis.sendSticker(sticker));
  }

  return (
    <div class="flex h-70 flex-col">
      {pack && <LockBanner group={pack} />}
      <div class="min-h-0 flex-1 overflow-y-auto overscroll-contain px-3">
        {pack ? (
          <div class="grid grid-cols-4 gap-x-4 pt-4">
            {pack.stickerList.map((sticker) => (
              <EmojiButton
                key={sticker.stickerId}
                label={sticker.name}
                badge={sticker.badgeUrl}
                isLocked={sticker.lockInfo?.locked || vipLevelBlocks(sticker.minVipLv)}
                onPress={() => sendSticker(sticker)}
              >
                <NetworkImageView address={sticker.staticImageUrl} fit="contain" class="size-16" />
              </EmojiButton>
            ))}
          </div>
        ) : (
          <div class="grid grid-cols-5">
            {chosen.value === STILL
              ? generalMicStickerList.map((emoji) => (
                  <OfferedEmoji
                    key={emoji.id}
                    emoji={emoji}
                    picture={stillPicture(emoji.id)}
                    onPress={() => send(emoji, () => seatEmojis.sendStill(emoji.id))}
                  />
                ))
              : micStickerInfoList.map((emoji) => (
                  <OfferedEmoji key={emoji.id} emoji={emoji} picture={movingPicture(emoji.id)?.icon} onPress={() => sendMoving(emoji)} />
                ))}
          </div>
        )}
      </div>
      <div role="tablist" class="scrollbar-none flex h-12 shrink-0 items-center gap-2 overflow-x-auto px-4">
        <Tab
          label={lookupMessage('channel_interactive_emoji_title')}
          isChosen={!pack && chosen.value !== STILL}
          onChoose={() => choose(MOVING)}
        >
          <Picture name={MOVING} class="size-6" />
        </Tab>
        <Tab label={lookupMessage('control_emoji')} isChosen={chosen.value === STILL} onChoose={() => choose(STILL)}>
          <Picture name={STILL} class="size-6" />
        </Tab>
        {packs.map((one) => (
          <Tab
            key={one.id}
            label={one.name}
            isChosen={one === pack}
            isNew={markOf(one).isDue()}
            onChoose={() => {
              // Opening a pack clears its mark, the one that the red dot of this tab is drawn
              // from.
              markOf(one).clear();
              choose(one.tabIcon);
            }}
          >
            <NetworkImageView address={one.tabIcon} class="size-7" />
          </Tab>
        ))}
      </div>
    </div>
  );
}

interface TabProps {
  label: string;
  isChosen: boolean;
  isNew?: boolean;
  onChoose: () => void;
  children: ComponentChildren;
}

/**
 * The children are bare pictures, so the label is what names the tab to a screen reader.
 */
const Tab = ({ label, isChosen, isNew, onChoose, children }: TabProps) => (
  <button
    type="button"
    role="tab"
    aria-label={label}
    aria-selected={isChosen}
    class={`pressable touch-target grid h-8 w-11 shrink-0 place-items-center rounded-[6px] ${isChosen ? 'bg-white/10' : ''}`}
    onClick={onChoose}
  >
    {children}
    {isNew && <RedDot class="absolute end-1 top-0" />}
  </button>
);

interface OfferedEmojiProps {
  emoji: MicStickerInfo;
  /** The one that comes with the app; others have an address. */
  picture: ReturnType<typeof stillPicture>;
  onPress: () => void;
}

const OfferedEmoji = ({ emoji: { name, iconUrl, badgeUrl, minVipLv }, picture, onPress }: OfferedEmojiProps) =>
  picture || iconUrl ? (
    <EmojiButton label={formatIgnoringPound(name)} badge={badgeUrl} isLocked={vipLevelBlocks(minVipLv)} onPress={onPress}>
      {picture ? (
        <Picture name={picture} class="size-9" />
      ) : (
        <NetworkImageView address={iconUrl} class="size-9" failed={<Picture name="assets/channel/ico_room_gift.webp" class="size-9" />} />
      )}
    </EmojiButton>
  ) : (
    <span />
  );

interface EmojiButtonProps {
  label: string;
  badge: string;
  isLocked?: boolean;
  onPress: () => void;
  children: ComponentChildren;
}

/**
 * The lock only dims the picture and adds a sign. The button stays pressable, so that a press on a
 * locked emoji still reaches the check for its use. An empty badge address draws nothing.
 */
const EmojiButton = ({ label, badge, isLocked, onPress, children }: EmojiButtonProps) => (
  <button type="button" aria-label={label} class="pressable relative grid aspect-4/3 place-items-center" onClick={onPress}>
    <span class={isLocked ? 'opacity-50' : ''}>{children}</span>
    {badge && <NetworkImageView address={badge} class="absolute inset-e-2 top-1 h-3" fit="contain" />}
    {isLocked && <Picture name="assets/im/ico_chat_emoji_lock.webp" class="absolute inset-e-1 bottom-1 size-4" />}
  </button>
);
