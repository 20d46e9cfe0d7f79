import { hasDeletedAccount } from '#features/contacts';
import { isNewcomer, newcomerMark } from '#features/contacts/newcomers';
import { myPartner } from '#features/contacts/partner';
import { PersonName } from '#features/people/PersonName';
import { intimacyWith } from '#features/people/standing';
import { WornMedals } from '#features/people/WornMedals';
import { showLocalizedToast } from '#ui/overlay';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';

/** Whom a conversation is with: their name, and what stands beside it. */
export function PersonTitle({ uid, name }: { uid: bigint; name: string }) {
  if (hasDeletedAccount(uid)) return <PersonName uid={uid} name={name} class="font-semibold text-base" />;
  const partner = myPartner.value;
  return (
    <>
      {isNewcomer(uid) && newcomerMark.value && <NewcomerMark />}
      <PersonName uid={uid} name={name} class="font-semibold text-base" />
      {partner?.uid === uid && <CpLevelBadge level={partner.currentLevel?.level ?? 0} />}
      <WornMedals uid={uid} />
    </>
  );
}

function NewcomerMark() {
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: it only explains itself, inside a row that is a button
    <span
      class="flex shrink-0"
      onClick={(event) => {
        event.stopPropagation();
        showLocalizedToast('new_user_only_toast');
      }}
    >
      <NetworkImageView address={newcomerMark.value} class="size-4.5" />
    </span>
  );
}

const HIGHEST = 7;
/** The colours of the levels, from the first to the seventh, and how wide their flags are */
const cpLooks = [
  ['#FFB73C', '#CA5B00', 21],
  ['#FFB73C', '#CA5B00', 21],
  ['#E7B901', '#D83D00', 24],
  ['#E76801', '#990000', 24],
  ['#DE00B9', '#B62002', 22],
  ['#516BEE', '#7513D8', 26],
  ['#EE2996', '#3200CA', 24],
] as const;

/** How far a couple has come */
function CpLevelBadge({ level }: { level: number }) {
  const flag = (level >= 1 && level <= HIGHEST ? level : HIGHEST) as 1 | 2 | 3 | 4 | 5 | 6 | 7;
  const [from, to, width] = cpLooks[flag - 1]!;
  return (
    <span class="relative flex h-4 shrink-0 items-center ps-2.75">
      <span class="rounded-e-[6px] bg-linear-to-b from-[#FFF0B6] to-[#FFC45E] py-px pe-px">
        <span
          class="flex h-3.5 items-center rounded-e-[5px] pe-1 font-semibold text-[#FFDF83] text-2xs leading-none"
          style={{ background: `linear-gradient(${from}, ${to})`, paddingInlineStart: width - 10 }}
        >
          LV.{level}
        </span>
      </span>
      <Picture name={`assets/im/cp_level_flag_${flag}.png`} class="absolute inset-s-0 top-0 h-4" style={{ width }} />
    </span>
  );
}

/** Behind the row of somebody close: their warmth, and towards its end a heart that shows the more, the closer they are. */
export function IntimacyIcon({ uid }: { uid: bigint }) {
  const { badgeLevel = 0, background } = intimacyWith(uid) ?? {};
  if (badgeLevel < 1 || !background?.listIconUrl) return null;
  return (
    <span
      class="pointer-events-none absolute inset-0 flex items-center justify-end bg-linear-to-r from-(--warmth)/40 to-transparent pe-16 rtl:bg-linear-to-l"
      style={{ '--warmth': background.listBackgroundColor1 }}
    >
      <NetworkImageView address={background.listIconUrl} class="h-14.25 w-15" style={{ opacity: Math.min(0.14 + 0.04 * badgeLevel, 1) }} />
    </span>
  );
}
