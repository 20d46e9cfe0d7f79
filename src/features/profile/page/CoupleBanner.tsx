/*
 * Draws a banner with both partners that opens their couple space, or nothing when there is no
 * couple. The bonds only tell when to ask again; what is shown comes from the answer of
 * getCoupleInfo.
 */
import { unaryCall } from '#core/rpc';
import { bondsOf } from '#features/contacts/bonds';
import { openCoupleSpace } from '#features/contacts/coupleSpace';
import { UserAvatar } from '#features/people/UserAvatar';
import { lookupMessage } from '#l10n';
import { Friendship } from '#proto/friendship/friendship_pb';
import { RelationShipType } from '#proto/friendship/relations_pb';
import { useFetched } from '#ui/lists/useFetched';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';

/** Tells with whom somebody is a couple. Nothing for all others. */
export function CoupleBanner({ uid }: { uid: bigint }) {
  // Reading the value subscribes the banner to the bonds. It is undefined as long as they are not
  // there or hold no couple.
  const partner = bondsOf(uid).value?.find(({ type }) => type === RelationShipType.RelationType_CP)?.uid;
  // The partner is not sent, but is a dependency: when the bond goes from undefined to a uid, or
  // ends, the couple is fetched afresh.
  const couple = useFetched(() => unaryCall(Friendship.method.getCoupleInfo, { uid }, { silent: true }), [uid, partner]);
  const { coupleInfo, uiStyle, intimacyInfo } = couple ?? {};
  // Covers a request still under way, an answer without a couple, and a coupleUid of 0n, which is
  // falsy.
  if (!coupleInfo?.coupleUid) return null;
  const { coupleUid } = coupleInfo;
  return (
    <button
      type="button"
      class="pressable relative -mx-2 mt-3 flex aspect-359/76 w-[calc(100%+16px)] items-center gap-2.5 overflow-hidden rounded-card bg-gradient-party deepened ps-5 text-start text-white"
      onClick={() => void openCoupleSpace(coupleUid, 'zhuye')}
    >
      <span class="absolute inset-0">
        <NetworkImageView address={uiStyle?.backgroundUrl ?? ''} class="size-full" />
      </span>
      <span class="relative flex w-16.5 shrink-0">
        <UserAvatar uid={uid} size={36} class="rounded-full ring-1 ring-white" />
        <span class="-ms-1.5">
          <UserAvatar uid={coupleUid} size={36} class="rounded-full ring-1 ring-white" />
        </span>
      </span>
      <span class="relative min-w-0 flex-1">
        <b class="line-clamp-2 font-semibold text-xs">{lookupMessage('cp_banner_lover_title')}</b>
        <span class="line-clamp-2 text-2xs">{lookupMessage('cp_banner_lover_level', { level: intimacyInfo?.badgeLevel ?? 0 })}</span>
      </span>
    </button>
  );
}
