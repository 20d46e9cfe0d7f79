/*
 * Draws at most one tip at a time, the first that applies in a fixed order: a mention, then
 * publishing, the fan group, activities and last the first top-up. What is due is held in signals
 * outside the component. Closing a tip calls the hide function of its owner, and once that signal
 * turns off, the next render falls through to whichever tip is still waiting.
 */
import type { JSX } from 'preact';
import { firstTopUpTip, followFirstTopUpTip, hideFirstTopUpTip } from '#features/wallet/firstTopUpTip';
import { comma, lookupMessage, type PlainMessageKey } from '#l10n';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { TapGuard } from '#ui/press/TapGuard';
import type { Room } from '../room';

/** What the room proposes to the person for a while. It has a line of its own above the chat, and covers nobody. */
export function RoomTips({ room: { publishing, fanGroup, mentioned, activities } }: { room: Room }) {
  // Several names are joined into one notice. It has no close button and stays until the list is
  // empty.
  const names = mentioned.by.value;
  if (names.length) {
    return (
      <p role="status" class="mx-4 mb-1 line-clamp-2 shrink-0 self-start rounded-chip bg-accent px-3 py-1.5 text-deep text-xs">
        {lookupMessage('channel_mention_notice', { userList: names.join(comma()) })}
      </p>
    );
  }
  // Here and in the two tips below, hideTip is handed over without its object, so it must not
  // depend on `this`.
  if (publishing.isTipShown.value) {
    return (
      <Tip
        text={publishing.shownFor.value ? 'auto_publishing_channel_tips' : 'channel_publish_channel_tips'}
        class="bg-gift text-on-gold"
        closePicture="assets/channel/general_close_1.webp"
        onClose={publishing.hideTip}
      />
    );
  }
  if (fanGroup.isTipShown.value) {
    return (
      <Tip
        text="Join_fan_group_tips"
        class="bg-white text-deep"
        closePicture="assets/channel/group_bubble_general_close.webp"
        onClose={fanGroup.hideTip}
      />
    );
  }
  if (activities.isTipShown.value) {
    return (
      <Tip
        text="channel_team_up_activity_tips"
        class="bg-gift text-on-gold"
        closePicture="assets/channel/general_close_1.webp"
        onClose={activities.hideTip}
      />
    );
  }
  // Kept in a constant so that a tap follows the very tip that was drawn. Its text is finished
  // wording and goes in as an element, since Tip would look up a plain string as a message key.
  const topUp = firstTopUpTip.value;
  if (!topUp) return null;
  return (
    <Tip
      text={
        <TapGuard class="touch-target flex items-center gap-1 font-bold" onTap={() => followFirstTopUpTip(topUp)}>
          {topUp.text}
          <Picture name="assets/channel/ic_first_charge_gold.webp" class="size-5 shrink-0" />
        </TapGuard>
      }
      class="bg-gradient-warm deepened text-white"
      closePicture="assets/channel/general_close_1.webp"
      onClose={hideFirstTopUpTip}
    />
  );
}

interface TipProps {
  /** The key of a text, or what stands there */
  text: PlainMessageKey | JSX.Element;
  /** The ground, and the colour of the text on it */
  class: string;
  closePicture: PictureName;
  onClose: () => void;
}

/**
 * A string is looked up as a message and cut after two lines; an element is placed as it is and
 * brings its own layout.
 */
const Tip = ({ text, class: className, closePicture, onClose }: TipProps) => (
  <p role="status" class={`mx-4 mb-1 flex shrink-0 items-center gap-2 self-start rounded-chip py-1.5 ps-3 pe-2 text-xs ${className}`}>
    {typeof text === 'string' ? <span class="line-clamp-2">{lookupMessage(text)}</span> : text}
    <CompactIconButton label={lookupMessage('close')} onPress={onClose}>
      <Picture name={closePicture} class="size-3" />
    </CompactIconButton>
  </p>
);
