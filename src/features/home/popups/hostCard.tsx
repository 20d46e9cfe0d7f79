/*
 * Proposes a host picked by the service and goes where the person decides: into the host's room,
 * to the host's profile, or nowhere. The dialog itself opens nothing; it closes with an answer,
 * and the way on is taken after that. The card comes up only at home and outside of any room.
 */
import { openPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { type HowOften, isDue } from '#core/store/howOften';
import { currentRoomId, openRoomByLink } from '#features/room';
import { lookupMessage } from '#l10n';
import { Anchor, type PickProUserResp } from '#proto/misc_v2/misc_v2_pb';
import { Animation } from '#ui/animation/Animation';
import { showAppDialog, showInTurn } from '#ui/overlay';
import { avatarUrl } from '#ui/pictures/addresses';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { TapGuard } from '#ui/press/TapGuard';
import animation from './hostAnimation.json?url&no-inline';

/**
 * Used twice: to spare the request when nothing is due, and by showInTurn for the dialog itself.
 */
const onceADay: HowOften = { key: 'anchor_feeds_last_shown', nights: 1 };
/**
 * The tags beyond the second are left out.
 */
const TAGS = 2;
const SOURCE = 50;

/** Proposes once a day to listen to one of those whom others like to hear. */
export async function proposeHost(isHome: () => boolean): Promise<void> {
  if (!isDue(onceADay)) return;
  const host = await unaryCall(Anchor.method.pickProUser, {}, { silent: true });
  // A host without an id or a room can't be joined, so nothing is shown.
  if (!host.uid || !host.channelId) return;
  // Handed over as a function, so that place and room can be looked at when the turn comes; the
  // person may have entered a room since the request.
  await showInTurn(() => showHost(host), { ...onceADay, when: () => isHome() && !currentRoomId.peek() });
}

/**
 * The photo is renamed because avatarUrl is also the imported function, which makes the address
 * when the photo is missing or empty.
 */
async function showHost({ uid, nickname, gender, tagName, channelId, avatarUrl: photo }: PickProUserResp): Promise<void> {
  // Closing with the button at the top gives neither answer, so both conditions at the end fail. A
  // gender of 1n gets the male sign, every other value the female one.
  const answer = await showAppDialog<'join' | 'profile'>(
    (dialog) => (
      <div class="relative mx-8 flex w-75 max-w-[calc(100cqw-64px)] flex-col items-center gap-3 overflow-hidden rounded-sheet bg-gradient-party deepened px-5 pt-10 pb-5 text-center text-white">
        <CompactIconButton label={lookupMessage('close')} class="absolute! inset-e-2 top-2 size-10" onPress={() => dialog.close()}>
          <Picture name="assets/home/anchor_feeds_dialog_close.webp" class="size-6" />
        </CompactIconButton>
        <TapGuard class="-mt-6" label={nickname} onTap={() => dialog.close('profile')}>
          <Animation
            address={animation}
            slots={{ image_11: { image: photo || avatarUrl('user', uid, '', { size: 'raw' }), round: 30 } }}
            class="h-70 w-64"
          />
        </TapGuard>
        <span class="flex max-w-full items-center gap-1 font-bold text-lg">
          <bdi class="truncate">{nickname}</bdi>
          <Picture
            name={gender === 1n ? 'assets/home/ico_me_gender_male.webp' : 'assets/home/ico_me_gender_female.webp'}
            class="size-4 shrink-0"
          />
        </span>
        <span class="flex max-w-full flex-wrap justify-center gap-1.5 text-xs">
          <span class="flex items-center gap-1 rounded-full bg-white/25 px-2 py-1 font-semibold">
            <Picture name="assets/home/ic_anchor_feeds_dialog_voice.webp" class="size-3" />
            {lookupMessage('user_home_in_room')}
          </span>
          {tagName.slice(0, TAGS).map((tag) => (
            <bdi key={tag} class="rounded-full bg-white/15 px-2 py-1">
              {tag}
            </bdi>
          ))}
        </span>
        <CapsuleButton size="large" wide class="mt-2" onPress={() => dialog.close('join')}>
          {lookupMessage('in_room_gamers_join_button')}
        </CapsuleButton>
      </div>
    ),
    { name: 'anchor_feeds', label: nickname },
  );
  // The room learns whom the person follows in, through the host's uid.
  if (answer === 'join') await openRoomByLink(channelId, { channel_source: SOURCE, follow_user_id: uid });
  // The gender arrives as a bigint, while the page is given a plain number.
  if (answer === 'profile') await openPage('myHome', { uid, name: nickname, gender: Number(gender) });
}
