import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/press/TapGuard';
import { copyToClipboard } from '#ui/tell/copyToClipboard';

/** The number by which others find a person; a tap copies it. Some people have a special one. */
export const UserIdPill = ({ id, isNice }: { id: string; isNice: boolean }) => (
  <TapGuard
    class={`touch-target flex min-h-5 items-center gap-1 rounded-full px-2 font-semibold text-2xs ${isNice ? 'bg-[#FFEFB9] text-[#A73F00]' : 'bg-ink/5 in-room:bg-white/10'}`}
    onTap={() => copyToClipboard(id)}
  >
    {isNice && <Picture name="assets/my/ic_nice_id_mark.webp" class="size-4" />}
    {isNice ? id : `ID: ${id}`}
    <Picture name={isNice ? 'assets/my/ic_nice_id_copy.webp' : 'assets/my/ic_normal_id_copy_grey.webp'} class="size-3" />
  </TapGuard>
);
