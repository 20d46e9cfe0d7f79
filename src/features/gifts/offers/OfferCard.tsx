/*
 * Draws the card that offers a gift to one person: a background picture, a close button, their
 * avatar, a title, a box for the content and the button that gives. It keeps no state and passes
 * both actions on to its caller.
 */
import type { ComponentChildren } from 'preact';
import { UserAvatar } from '#features/people/UserAvatar';
import { lookupMessage } from '#l10n';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { TapGuard } from '#ui/press/TapGuard';

interface OfferCardProps {
  /** Who would get the gift. */
  uid: bigint;
  /** Stands on the edge of their picture. */
  mark?: ComponentChildren;
  /**
   * Replaces the default background picture at the top of the card.
   */
  ground?: PictureName;
  title: ComponentChildren;
  button: ComponentChildren;
  /**
   * The card doesn't close itself afterwards: the caller decides whether giving worked and calls
   * `close`, as FirstGiftDialog does.
   */
  onGive: () => Promise<unknown>;
  close: () => void;
  /**
   * Fills the tinted box between title and button, which keeps a minimum height even for little
   * content.
   */
  children: ComponentChildren;
}

/** Asks for a gift to somebody, to be given with one tap. */
export const OfferCard = ({
  uid,
  mark,
  ground = 'assets/channel/bg_bind_cp_dialog.webp',
  title,
  button,
  onGive,
  close,
  children,
}: OfferCardProps) => (
  <div class="relative mx-auto flex w-75 flex-col items-center gap-3 overflow-hidden rounded-sheet bg-white px-5 pt-6 pb-5 text-[#461D46]">
    <Picture name={ground} fit="cover" class="absolute inset-x-0 top-0 h-24 w-full opacity-60" />
    <CompactIconButton label={lookupMessage('close')} class="absolute! inset-e-3 top-3" onPress={close}>
      <Picture name="assets/present/ic_search_close.webp" class="size-6" />
    </CompactIconButton>
    <span class="relative grid justify-items-center">
      <UserAvatar uid={uid} size={64} class="rounded-full border-2 border-white" />
      {mark}
    </span>
    <div class="relative text-center font-bold text-sm">{title}</div>
    <div class="flex min-h-38 w-full flex-col items-center justify-center gap-1 rounded-card-small bg-[#FFF2F3] p-3">{children}</div>
    <TapGuard
      class="flex min-h-12 w-full items-center justify-center gap-2 rounded-full bg-linear-to-b from-[#FF6BE5] to-[#FF5785] font-bold text-base text-white"
      onTap={onGive}
    >
      {button}
    </TapGuard>
  </div>
);
