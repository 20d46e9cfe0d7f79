/*
 * Picks the other person out of a finished call's record and shows one of two endings. If that
 * person is an anchor, OfAnchor offers the reward, pictures, the profile and a remark; otherwise
 * Summary lists the duration and what came in. The record arrives whole in the page parameters, so
 * nothing is loaded here. Both endings get the same close function, and the only state is the
 * remark chosen in OfAnchor.
 */
import { useSignal } from '@preact/signals';
import { longClockText } from '#core/clock';
import { openPage, type PageProps } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { currentUserId } from '#core/session';
import { FollowButton } from '#features/contacts/FollowButton';
import { lookupMessage } from '#l10n';
import { type OneVOneChatInfo, OvoRecommend } from '#proto/messenger/ovorecommend/ovorecommend_pb';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { PersonFacts } from './PersonFacts';

/** What is left of a video call: for who has paid, the other person; for who was paid, what it has brought. */
export default function CallFinishPage({ parameters, page }: PageProps<'video_1v1_finish_page'>) {
  // The cast checks nothing: whoever opens the page must pass a complete record as data.
  const info = parameters.data as OneVOneChatInfo;
  // If the current user accepted the call, the other one is the inviter; in every other case it is
  // the one who accepted.
  const other = info.acceptUser?.user?.uid === currentUserId.value ? info.inviteUser : info.acceptUser;
  const person = other?.user;
  // Either side, or its user, may be absent from the record. Past this line both other and person
  // are there.
  if (!person) return null;
  // The isAnchor of the other person, not one's own, decides here. The exit button at the top
  // belongs to that case because Summary brings its own button for closing.
  return (
    <div class="in-room flex size-full flex-col items-center overflow-y-auto bg-[#1B1528] px-6 pt-[calc(env(safe-area-inset-top)+40px)] pb-10 text-center text-white">
      <h1 class="font-semibold text-lg">{lookupMessage('am_fix_translation_285')}</h1>
      {other.isAnchor && (
        <CompactIconButton
          label={lookupMessage('cancel')}
          class="absolute! inset-e-4 top-[calc(env(safe-area-inset-top)+40px)]"
          onPress={() => page.close()}
        >
          <Picture name="assets/video_1v1/video_1v1_exit_btn.webp" class="size-6" />
        </CompactIconButton>
      )}
      <AvatarImage uid={person.uid} size={80} class="mt-12 rounded-full" />
      <p class="mt-4 flex items-center gap-1.5 font-semibold text-sm">
        <bdi>{person.nickname}</bdi>
        {other.isAnchor && <PersonFacts person={person} />}
      </p>
      {other.isAnchor ? (
        <OfAnchor info={info} uid={person.uid} close={() => page.close()} />
      ) : (
        <Summary info={info} uid={person.uid} close={() => page.close()} />
      )}
    </div>
  );
}

/**
 * Levels start at 1 because 0 stands for no remark yet in OfAnchor. The level is also what is sent
 * as satisfactionLv, so a new number here changes the request too.
 */
const remarks = [
  { level: 1, picture: 'assets/video_1v1/video_1v1_finish_page_remark_bx.webp', text: 'am_fix_translation_292' },
  { level: 2, picture: 'assets/video_1v1/video_1v1_finish_page_remark_zyx.webp', text: 'am_fix_translation_293' },
  { level: 3, picture: 'assets/video_1v1/video_1v1_finish_page_remark_bgxq.webp', text: 'am_fix_translation_294' },
] as const;

function OfAnchor({ info, uid, close }: { info: OneVOneChatInfo; uid: bigint; close: () => void }) {
  // 0 until a remark is given, then its level. The filter below shows all three at 0 and just the
  // chosen one afterwards.
  const chosen = useSignal(0);
  // One remark per mount counts. After a tap on level 2, levels 1 and 3 disappear, and another tap
  // on 2 returns at once.
  function remark(satisfactionLv: number) {
    if (chosen.peek()) return;
    // Set before the request goes out, so a quick second tap can't send another.
    chosen.value = satisfactionLv;
    // Silent, and with errors swallowed: a failed request leaves the choice standing and isn't
    // tried again.
    unaryCall(
      OvoRecommend.method.commentOvoChatRecommend,
      { recordId: info.recordId, targetUid: uid, satisfactionLv },
      { silent: true },
    ).catch(() => {});
  }
  return (
    <>
      {info.reward && (
        <div class="mt-8 flex flex-col items-center gap-2 text-sm text-white/70">
          <NetworkImageView address={info.reward.img} fit="contain" class="size-20 animate-pop-in" />
          {lookupMessage('am_fix_translation_290')}
        </div>
      )}
      {info.pictures.length > 0 && (
        <div class="scrollbar-none mt-10 flex w-full gap-2.5 overflow-x-auto rounded-sheet bg-white/5 p-5">
          {info.pictures.map((address, index) => (
            <button
              key={address}
              type="button"
              class="pressable shrink-0"
              onClick={() => void openPage('photosPreview', { imageUrls: JSON.stringify(info.pictures), selectIndex: index })}
            >
              <NetworkImageView address={address} class="size-22 overflow-hidden rounded-chip" />
            </button>
          ))}
        </div>
      )}
      <CapsuleButton
        wide
        class="mt-8 bg-linear-to-r! from-[#FCE4C1] via-[#F19CFF] to-[#709BFF] text-[#4A1A70]!"
        onPress={() => {
          // This page closes before the profile opens, so that the profile isn't laid on top of
          // it.
          close();
          void openPage('myHome', { uid });
        }}
      >
        {lookupMessage('ladder_players_detail_profile_entrance')}
      </CapsuleButton>
      <div class="mt-4">
        <FollowButton uid={uid} source="video_1v1" />
      </div>
      <div class="mt-10 flex w-full justify-evenly">
        {remarks
          .filter(({ level }) => !chosen.value || chosen.value === level)
          .map(({ level, picture, text }) => (
            <button
              key={level}
              type="button"
              aria-pressed={chosen.value === level}
              class="pressable flex w-22 flex-col items-center gap-2 text-white/90 text-xs"
              onClick={() => remark(level)}
            >
              <Picture name={picture} class="size-15" />
              {lookupMessage(text)}
            </button>
          ))}
      </div>
    </>
  );
}

/**
 * The duration is shown for every call, the second column for calls with a price above 0. Reward
 * and diamonds can stand there side by side; the text in their place appears when there is no
 * reward and diamondFen is not above 0.
 */
function Summary({ info, uid, close }: { info: OneVOneChatInfo; uid: bigint; close: () => void }) {
  // The times are bigints and are subtracted as such, before the difference becomes a number.
  // diamondFen counts hundredths, and bigint division drops the rest: 1250n is shown as 12.
  const { startTime, endTime, diamondFen, reward, price } = info;
  return (
    <>
      <dl class="mt-9 flex w-full rounded-sheet bg-white/5 py-8 *:flex-1">
        <div>
          <dt class="text-sm text-white/35">{lookupMessage('am_fix_translation_288')}</dt>
          <dd class="mt-3.5 font-semibold text-base tabular-nums">{longClockText(Number(endTime - startTime))}</dd>
        </div>
        {price > 0 && (
          <div class="border-white/15 border-s">
            <dt class="text-sm text-white/35">{lookupMessage('am_fix_translation_289')}</dt>
            <dd class="mt-3.5 flex flex-wrap items-center justify-center gap-2 font-semibold text-base">
              {reward && (
                <span class="flex items-center gap-1">
                  <NetworkImageView address={reward.img} class="size-4" />x{String(reward.amount)}
                </span>
              )}
              {diamondFen > 0n && (
                <span class="flex items-center gap-1">
                  <Picture name="assets/ladder_players/ico_diamond_blue.webp" class="size-4" />
                  {String(diamondFen / 100n)}
                </span>
              )}
              {!reward && diamondFen <= 0n && lookupMessage('am_fix_translation_287')}
            </dd>
          </div>
        )}
      </dl>
      <div class="mt-14 flex items-center gap-4">
        <FollowButton uid={uid} source="video_1v1" />
        <CapsuleButton look="outline" onPress={close}>
          {lookupMessage('am_fix_translation_286')}
        </CapsuleButton>
      </div>
    </>
  );
}
