/*
 * Builds the sheet that opens from the box entrance: a row of levels, and below it the state and
 * the prizes of the chosen one. The choice belongs to the sheet, while the boxes come from the
 * room's signal, so progress made by gifts shows at once. An opened box shows its people, any
 * other its progress bar. CornerMark and Worth also serve the dialog that tells of a reward.
 */
import { useSignal } from '@preact/signals';
import type { ComponentChildren } from 'preact';
import { openPage } from '#core/pages';
import { lookupMessage } from '#l10n';
import { formatIgnoringPound } from '#l10n/serverText';
import type { Box, BoxPrize } from '#proto/channelbox/channelbox_pb';
import { showSheet } from '#ui/overlay';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { ProgressBar } from '#ui/tell/ProgressBar';
import type { Room } from '../room';
import { boxPicture } from './BoxEntrance';
import { isFull, isOpened } from './boxes';

/** Shows the treasure boxes of the room: how full they are, who opened them, what is in them. */
export const openBoxes = (room: Room): Promise<void> =>
  showSheet((sheet) => <Boxes room={room} close={() => sheet.close()} />, {
    label: 'channel_treasure_box_dialog_title',
    name: 'ChannelTreasureBoxDialog',
    bare: true,
  });

/**
 * Shared by both sheets here, which draw their own panel and header and pass bare to showSheet.
 */
const ground = 'relative flex flex-col rounded-t-sheet bg-panel px-4 text-white';

/**
 * The sections below the row depend on the chosen box and are left out when there is none. The
 * empty span in the header is as wide as the help button, which keeps the title in the middle.
 */
function Boxes({ room, close }: { room: Room; close: () => void }) {
  // The current box counts only for the first render. When another box starts to fill later, the
  // sheet stays on the level being looked at.
  const level = useSignal(room.boxes.current()?.level ?? 1);
  // Looked up by level in every render, because news replaces the box objects; one that was kept
  // would go on showing old progress.
  const box = room.boxes.all.value.find((one) => one.level === level.value);
  return (
    <div class={`${ground} max-h-150 gap-3 overflow-y-auto pt-4 pb-6`}>
      <header class="flex items-center justify-between">
        <span class="size-6" />
        <h2 class="bg-linear-to-t from-gold-pale to-white bg-clip-text font-extrabold text-base text-transparent">
          {lookupMessage('channel_treasure_box_dialog_title')}
        </h2>
        <CompactIconButton label={lookupMessage('channel_treasure_box_help_dialog_title')} onPress={() => void showRules()}>
          <Picture name="assets/close_friend/ic_question.webp" class="size-6" />
        </CompactIconButton>
      </header>
      <p class="text-center text-2xs text-white/80">{lookupMessage('channel_treasure_box_dialog_reset_time')}</p>
      <div class="flex justify-around">
        {room.boxes.all.value.map((one) => (
          <button
            key={one.level}
            type="button"
            aria-pressed={one.level === level.value}
            class={`pressable flex flex-col items-center gap-1 font-bold text-[#E4E7F3] text-xs ${one.level === level.value ? '' : 'opacity-40'}`}
            onClick={() => {
              // Progress has the level as its key, so a change of level mounts a new bar rather
              // than sliding the old one to another box's value.
              level.value = one.level;
            }}
          >
            <Picture name={boxPicture(one.level, isFull(one))} class={`size-14 ${isFull(one) ? 'drop-shadow-[0_0_8px_#FFD96B]' : ''}`} />
            {lookupMessage('channel_treasure_box_dialog_level', { level: one.level })}
          </button>
        ))}
      </div>
      {box && (isOpened(box) ? <Openers box={box} /> : <Progress key={box.level} box={box} />)}
      {box && box.prizeList.length > 0 && <Prizes prizes={box.prizeList} />}
      <button
        type="button"
        class="pressable h-11 shrink-0 rounded-full bg-linear-to-r from-[#6D53D3] to-[#625FFF] font-bold text-base"
        onClick={() => {
          // Closes first, so that the page for gifts doesn't open with this sheet still in front
          // of it.
          close();
          void openPage('channel/present');
        }}
      >
        {lookupMessage('channel_treasure_box_send_gifts')}
      </button>
    </div>
  );
}

const Card = ({ title, children }: { title?: string; children: ComponentChildren }) => (
  <section class="flex shrink-0 flex-col gap-3 rounded-card border border-[#CBCDE2]/20 bg-[#2B2D4F] p-3">
    {title && <h3 class="font-semibold text-[#E0E5F5] text-xs">{title}</h3>}
    {children}
  </section>
);

/**
 * Stands for any box that isn't opened yet, even a full one, whose picture in the row is already
 * open. Both values are bigints and become numbers before the division: 70n of 100n gives 0.7,
 * where bigints would give 0n. The labels show the exact values, unlike the entrance, which
 * shortens them.
 */
function Progress({ box: { progressBarVal, progressBarMax } }: { box: Box }) {
  return (
    <Card title={lookupMessage('channel_treasure_box_dialog_progress_text')}>
      <ProgressBar
        part={Number(progressBarVal) / Number(progressBarMax)}
        label={lookupMessage('channel_treasure_box_dialog_progress_text')}
        class="mt-6 h-2.5 bg-[#D6DAE8]/15"
        fill="min-w-2.5 bg-linear-to-r from-[#FF5E1A] to-[#FFEFA5]"
      >
        <b class="mb-1.5 block min-w-7.5 rounded-full bg-linear-to-b from-[#FF8D3F] to-[#FFB84E] px-2 py-1 text-center font-semibold text-2xs leading-none">
          {String(progressBarVal)}
        </b>
      </ProgressBar>
      <span class="flex justify-between font-semibold text-2xs text-white/70">
        <span>0</span>
        <span>{String(progressBarMax)}</span>
      </span>
    </Card>
  );
}

/**
 * Shown only after isOpened has found both uids. Whoever opened the box may also have given most
 * and then stands on both sides.
 */
function Openers({ box }: { box: Box }) {
  return (
    <Card>
      <div class="grid grid-cols-2 divide-x divide-white/10">
        <Person
          uid={box.triggerUid}
          name={box.triggerNickname}
          text={lookupMessage('channel_treasure_box_dialog_opener_desc')}
          frame="assets/channel/ic_channel_treasure_box_opener.webp"
        />
        <Person
          uid={box.biggestContribUid}
          name={box.biggestContribNickname}
          text={lookupMessage('channel_treasure_box_dialog_contributor_desc')}
          frame="assets/channel/ic_channel_treasure_box_contributor.webp"
        />
      </div>
    </Card>
  );
}

/**
 * The frame comes after the avatar and covers the whole square, so it lies around and over the
 * smaller picture. bdi keeps a name written in the other direction from disturbing its
 * surroundings, and min-w-0 lets a long one be cut.
 */
const Person = ({ uid, name, text, frame }: { uid: bigint; name: string; text: string; frame: PictureName }) => (
  <span class="flex min-w-0 items-center gap-2 px-2">
    <span class="relative grid size-15 shrink-0 place-items-center">
      <AvatarImage uid={uid} size={39} />
      <Picture name={frame} class="absolute inset-0 size-full" />
    </span>
    <span class="min-w-0">
      <b class="block truncate font-semibold text-xs">
        <bdi class="own-end">{name}</bdi>
      </b>
      <span class="text-2xs text-white/80">{text}</span>
    </span>
  </span>
);

/**
 * Needs at least one prize, which Boxes checks before it renders this. The first is shown large
 * and takes the width that is left; with a single prize that is the whole row.
 */
function Prizes({ prizes: [first, ...others] }: { prizes: readonly BoxPrize[] }) {
  return (
    <Card title={lookupMessage('channel_treasure_box_dialog_reward_title')}>
      <div class="flex h-30 gap-2">
        <Prize prize={first!} size={72} class="flex-1" />
        {others.map((prize) => (
          <Prize key={prize.image} prize={prize} size={36} class="w-16" />
        ))}
      </div>
    </Card>
  );
}

/**
 * The span is positioned because CornerMark places itself in the corner of its nearest positioned
 * parent. The size is in pixels and goes into the style, as it differs between the first prize and
 * the others.
 */
const Prize = ({ prize, size, class: className }: { prize: BoxPrize; size: number; class: string }) => (
  <span
    class={`relative flex flex-col items-center justify-center gap-1 rounded-card bg-linear-to-b from-[#171D41] to-[#1D264D] ${className}`}
  >
    <NetworkImageView address={prize.image} fit="contain" style={{ width: size, height: size }} />
    <Worth prize={prize} />
    <CornerMark prize={prize} />
  </span>
);

/**
 * Draws nothing without a mark or when the mark has no id. Whoever uses it has to give it a
 * positioned parent.
 */
export const CornerMark = ({ prize: { cornerMark } }: { prize: BoxPrize }) =>
  cornerMark?.id ? (
    <b class="absolute inset-e-1 top-1 max-w-full truncate rounded-full bg-linear-to-r from-[#6060F6] to-[#9494FF] px-1.25 py-0.5 text-2xs">
      {formatIgnoringPound(cornerMark)}
    </b>
  ) : null;

export const Worth = ({ prize: { value, valueIcon } }: { prize: BoxPrize }) => (
  <span class="flex items-center gap-1 font-semibold text-2xs text-white/70">
    <NetworkImageView address={valueIcon} fit="contain" class="size-3" />
    {value}
  </span>
);

/**
 * Opens over the sheet of boxes, so going back closes only the rules and the chosen level is still
 * there. The text keeps the line breaks of its message and scrolls by itself, while the header
 * stays in place.
 */
const showRules = (): Promise<void> =>
  showSheet(
    (sheet) => (
      <div class={`${ground} max-h-150 gap-6 pt-8 pb-6`}>
        <header class="flex items-center justify-between">
          <CompactIconButton label={lookupMessage('control_back')} onPress={() => sheet.close()}>
            <Picture name="assets/login/ico_back_white.webp" class="size-6" />
          </CompactIconButton>
          <h2 class="bg-linear-to-t from-gold-pale to-white bg-clip-text font-extrabold text-base text-transparent">
            {lookupMessage('channel_treasure_box_help_dialog_title')}
          </h2>
          <span class="size-6" />
        </header>
        <p class="overflow-y-auto whitespace-pre-line text-white/80 text-xs">{lookupMessage('channel_treasure_box_help_dialog_content')}</p>
      </div>
    ),
    { label: 'channel_treasure_box_help_dialog_title', name: 'ChannelTreasureBoxHelpDialog', bare: true },
  );
