import { Picture } from '#ui/pictures/Picture';

/** A room's number that is easy to remember. */
export const NiceNumber = ({ children }: { children: string }) => (
  <span class="inline-flex h-3.5 items-center gap-px rounded-full bg-[#EFD6FF] ps-0.5 pe-1 align-top font-semibold text-[#802DEA]">
    <Picture name="assets/channel/channel_id_ic_niceid.webp" class="size-2.5" />
    {children}
  </span>
);
