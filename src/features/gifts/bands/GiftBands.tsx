/*
 * Draws the notices over the room from three sets of signals: gifts given, coins brought back and
 * lucky wins. Slots turns the index of a slot into a height and asks its draw function for the
 * content, so the bands themselves know nothing of their place. The buttons in a gift band lead to
 * the card of the sender or the receiver.
 */
import type { ComponentChildren } from 'preact';
import { openUserCard } from '#features/room/card/openUserCard';
import type { Room } from '#features/room/room';
import { lookupMessage } from '#l10n';
import { ChannelBannerLevel, type GivingGift } from '#proto/gift/gift_pb';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { avatarUrl } from '#ui/pictures/addresses';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { GiftCountText } from '../GiftCountText';
import { RollingNumber } from '../RollingNumber';
import type { Band, Bands } from './bands';
import { bandColours } from './colours';
import { LuckyGiftBand } from './LuckyGiftBand';
import { LuckyWin } from './LuckyWin';

/** The notices over the room, each kind in places of its own. */
export const GiftBands = ({ room }: { room: Room }) => (
  <>
    {/* Where somebody sings, the words below them stay free. */}
    <Slots bands={room.gifts.bands} top={room.karaoke.turn.value ? 168 : 212} draw={(gift) => <GiftBand room={room} gift={gift} />} />
    <Slots
      bands={room.gifts.coinBands}
      top={320}
      draw={(gift) => (gift.luckyGiftWin?.times ? <LuckyGiftBand gift={gift} win={gift.luckyGiftWin} /> : <CoinBand gift={gift} />)}
    />
    {room.gifts.wins.shown.value.map((band) => band && <LuckyWin key={band.key} win={band.gift} />)}
  </>
);

interface SlotsProps {
  bands: Bands;
  /** The first notice is the lowest one. */
  top: number;
  draw: (gift: GivingGift) => ComponentChildren;
}

/**
 * With three slots and a top of 212, slot 0 lies at 300, slot 1 at 256 and slot 2 at 212. Empty
 * slots count in the length, so the other bands do not move when one goes. The key belongs to the
 * band, not the slot: a new band in the same slot is mounted afresh, and its counting and effects
 * start anew.
 */
const Slots = ({ bands, top, draw }: SlotsProps) => (
  <>
    {bands.shown.value.map(
      (band: Band | undefined, slot, { length }) =>
        band && (
          <div
            key={band.key}
            class={`gift-band absolute inset-s-1.75 ${band.isLeaving ? 'opacity-0' : ''}`}
            style={{ top: top + 44 * (length - 1 - slot) }}
          >
            {draw(band.gift)}
          </div>
        ),
    )}
  </>
);

const name = 'min-w-0 shrink truncate font-semibold text-xs text-shadow-sm';

function GiftBand({ room, gift: given }: { room: Room; gift: GivingGift }) {
  const { senderId, senderNickname, comboId, comboEnd, channelBannerLevel, gift, sendGiftInfo, amount: count } = given;
  const { shop } = room.gifts;
  const receivers = Object.entries(given.receivers);
  // The receivers are nicknames by uid. A band with a comboId, or with a single receiver, names
  // the first entry. Two or more without a comboId are summed up in one phrase with uid 0, and no
  // receivers at all give uid 0 and an empty name.
  const [uid, nickname] = comboId || receivers.length < 2 ? (receivers[0] ?? ['0', '']) : ['0', lookupMessage('present_all_mic')];
  // The end of a combo counts as a row even with an empty comboId, and so gets the colours of one.
  // The choice of receiver and picture goes by comboId alone.
  const isRow = comboEnd || comboId !== '';
  const plain = channelBannerLevel === ChannelBannerLevel.CB_LV2 ? ['#0D9098', '#00CCA7'] : ['#867DB0', '#D1C5EA'];
  // The shop's entry goes before the gift in the message, which serves when the shop has none for
  // this id.
  const styled = shop.giftOf(sendGiftInfo?.giftId ?? 0n) ?? gift;
  // Outside a row the list is empty, yet the colours of the count still come from bandColours,
  // which therefore has to cope with no tiers.
  const tiers = (isRow && styled?.comboEffectTiers) || [];
  const colours = isRow ? bandColours(tiers, count) : plain;
  // Returns a handler, so nothing opens while the band is being drawn.
  const openCard = (id: bigint) => () => void openUserCard(room, id);
  return (
    <div
      class="flex h-9.5 w-73.5 items-center rounded-full ps-1.25 pe-2"
      style={{ background: `linear-gradient(to right, ${colours.join()})` }}
    >
      <button type="button" class="pressable pointer-events-auto flex shrink-0 items-center gap-1" onClick={openCard(senderId)}>
        <AvatarImage uid={senderId} url={avatarUrl('user', senderId, '')} size={28} />
        <span dir="auto" class={`max-w-20 ${name}`}>
          {senderNickname}
        </span>
      </button>
      <span class="shrink-0 px-1 text-xs">{lookupMessage('present_to')}</span>
      <button dir="auto" type="button" class={`pressable pointer-events-auto ${name}`} onClick={openCard(BigInt(uid))}>
        {nickname}
      </button>
      <NetworkImageView
        address={(comboId && sendGiftInfo?.imageUri) || gift?.imageUri || ''}
        fit="contain"
        class="ms-auto size-9 shrink-0"
      />
      <span class="ms-1 shrink-0 drop-shadow-[0_1px_1px_rgb(0_0_0/0.5)]">
        <GiftCountText count={count} colours={bandColours(tiers, count, 'text')} rolls />
      </span>
    </div>
  );
}

/** Coins that a row of lucky gifts has brought back. */
const CoinBand = ({ gift: { senderId, senderNickname, backCoins } }: { gift: GivingGift }) => (
  <div class="flex h-9.5 w-71 items-center gap-2 rounded-full border border-gift bg-linear-to-r from-[#D20000] to-[#4D0000] ps-1.25 pe-4">
    <AvatarImage uid={senderId} url={avatarUrl('user', senderId, '')} size={28} />
    <span dir="auto" class="min-w-0 truncate font-semibold text-gift text-sm">
      {senderNickname}
    </span>
    <Picture name="assets/channel/lucky_gift_win_ic.png" class="h-5 w-auto shrink-0" />
    <Picture name="assets/entertainment/binding_award_coin.webp" class="ms-auto size-6 shrink-0" />
    <RollingNumber value={Number(backCoins)} sign="+" duration={500} showsIncrease class="font-bold text-gift text-xl italic" />
  </div>
);
