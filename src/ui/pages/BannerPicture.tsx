import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';

/** A banner of a carousel: as wide as its place, in the shape that all banners are painted in. */
export function BannerPicture({ address, label }: { address: string; label?: string }) {
  const blank = <Picture name="assets/common/failedpicture.webp" class="size-12 text-ink-faint" />;
  return (
    <NetworkImageView
      address={address}
      label={label}
      failed={blank}
      class="aspect-[343/100] w-full rounded-card bg-linear-to-br from-link/40 to-violet/40"
    />
  );
}
