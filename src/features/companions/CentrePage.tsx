/*
 * Shows companions their own centre: a hint about their photo, their working hours, the phone
 * number for orders, their games and a few links. The page creates one status for its life and
 * refreshes it when it opens. That status is a key of the request for the games, next to whether
 * the page is on top, and it also gives the reason for a refusal. The phone number is loaded
 * separately each time the page comes to the top. The order of the games changes on the screen
 * first and goes to the server afterwards.
 */
import { useSignal } from '@preact/signals';
import { useEffect, useMemo } from 'preact/hooks';
import { logWarn } from '#core/log';
import { openPage, type PageProps } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { currentUserId } from '#core/session';
import { askForHelp } from '#features/profile/help/customerService';
import { lookupMessage } from '#l10n';
import { GameAccompany } from '#proto/game_accompany/game_accompany_pb';
import type { GetSkillIntroductionResp } from '#proto/game_accompany/skills_pb';
import type { SkillIntroduction } from '#proto/gameaccompany/companion_pb';
import { Fetched } from '#ui/lists/Fetched';
import { SectionList, SettingRow } from '#ui/lists/rows';
import { SortableList } from '#ui/lists/SortableList';
import { showRequestError } from '#ui/overlay';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { TapGuard } from '#ui/press/TapGuard';
import { editPhone, phoneOfCentre } from './application/phone';
import { createCompanionStatus } from './application/status';
import { CompanionRules } from './CompanionRules';
import { WorkRows } from './hours/WorkRows';
import { SkillPicture, SkillPriceText } from './skills/skillFacts';

/** What a companion shows customers: a face, and games in the order of their own liking. */
export default function CentrePage({ page, scope }: PageProps<'ladderPlayers/center'>) {
  const uid = currentUserId.value;
  // Created once and tied to the scope of the page; a new one at each render would lose the status
  // already fetched.
  const { status, refresh } = useMemo(() => createCompanionStatus(scope), []);
  // An effect may give back only a cleanup function, so void drops what refresh returns.
  useEffect(() => void refresh(), []);
  return (
    <div class="flex size-full flex-col bg-fill">
      <ThemedTopBar title={lookupMessage('ladder_players_center_title')} actions={<CompanionRules />} />
      <div class="flex min-h-0 flex-1 flex-col gap-2 overflow-y-auto pb-[calc(env(safe-area-inset-bottom)+16px)]">
        <CompanionImageHint uid={uid} onTap={() => openPage('my')} />
        <WorkRows />
        <Phone isOnTop={page.isOnTop.value} />
        {/* Prices change and services come and go on the pages that open from here. */}
        <Fetched
          fetch={() => unaryCall(GameAccompany.method.getSkillIntroduction, { uid }, { silent: true })}
          keys={[page.isOnTop.value, status.value]}
          class="my-auto"
        >
          {(answer) => <Skills uid={uid} answer={answer} refused={status.value?.rejectedReason ?? ''} />}
        </Fetched>
        <SectionList>
          <SettingRow
            icon={<Picture name="assets/ladder_players/ico_level_a.webp" class="size-6" />}
            title={lookupMessage('ladder_playmate_score')}
            onTap={() => openPage('ladderPlayers/center/score')}
          />
          <SettingRow
            icon={<Picture name="assets/ladder_players/ic_brinzel_feedback.webp" class="size-6" />}
            title={lookupMessage('feed_back')}
            onTap={() => openPage('mySettingFeedback')}
          />
          <SettingRow
            icon={<Picture name="assets/ladder_players/ic_brinzel_customer.webp" class="size-6" />}
            title={lookupMessage('champion_menu_customer')}
            onTap={askForHelp}
          />
        </SectionList>
      </div>
    </div>
  );
}

/** The number that hears of new orders. */
function Phone({ isOnTop }: { isOnTop: boolean }) {
  // The load below and the edit on tap both write here, so either shows without asking the parent
  // to render.
  const phone = useSignal('');
  // Who applies gives it on a page that opens from here.
  useEffect(() => {
    // While another page covers this one, nothing is asked. Coming back turns isOnTop to true and
    // runs the effect again, which brings in a number given meanwhile.
    if (!isOnTop) return;
    // A failure is only logged, and the number shown before stays.
    phoneOfCentre().then(
      (kept) => {
        phone.value = kept;
      },
      (error) => logWarn('companions', 'the phone number is not known', error),
    );
  }, [isOnTop]);
  // The number is set left to right even in a right-to-left language, so that its digits and signs
  // keep their order.
  return (
    <section class="bg-surface px-4 py-3">
      <h2 class="font-bold text-sm">{lookupMessage('ladder_center_phone_title')}</h2>
      <p class="line-clamp-4 text-ink-quiet text-xs">{lookupMessage('ladder_center_phone_tips')}</p>
      <TapGuard
        class="mt-2 flex min-h-11 w-full items-center rounded-card-small bg-fill px-3 text-start text-sm"
        onTap={async () => {
          // Whatever editPhone resolves to is shown, so it has to give the number to display and
          // not merely whether something changed. The present number is read at the moment of the
          // tap.
          phone.value = await editPhone(phone.peek());
        }}
      >
        {phone.value ? (
          <span dir="ltr" class="font-semibold">
            {phone.value}
          </span>
        ) : (
          <span class="text-ink-quiet">{lookupMessage('ladder_center_phone_input')}</span>
        )}
      </TapGuard>
    </section>
  );
}

interface SkillsProps {
  uid: bigint;
  /**
   * Gives both the games in their order and the collection ids still under review.
   */
  answer: GetSkillIntroductionResp;
  /** Why the last application was refused */
  refused: string;
}

/** The games that somebody can be hired for; the person puts them into another order, and adds to them. */
function Skills({ uid, answer, refused }: SkillsProps) {
  // A local copy of the list, so that a move can show before the server has answered. The argument
  // counts only at the first render; later answers come in through the effect below.
  const skills = useSignal<readonly SkillIntroduction[]>(answer.skillIntroduction);
  useEffect(() => {
    skills.value = answer.skillIntroduction;
  }, [answer]);
  // Shows the new order at once, then sends it, and puts the old one back if the request fails.
  async function move(from: number, to: number) {
    const before = skills.peek();
    // The place to move to counts in the list from which the game has already been taken. With A,
    // B, C and a move from 0 to 2, the first step leaves B, C and the second gives B, C, A. Both
    // steps make new arrays, so the old order stays whole for going back.
    const sorted = before.toSpliced(from, 1).toSpliced(to, 0, before[from]!);
    skills.value = sorted;
    // The request carries the ids of all the games in their new order, not just the one that
    // moved.
    const skillId = sorted.map((skill) => skill.skillId);
    try {
      await unaryCall(GameAccompany.method.updateSkill, { update: { case: 'updateSkillOrder', value: { skillId } } });
    } catch (error) {
      // Goes back only while the list shown is still the very array that this move made. If
      // another move or a fresh answer has replaced it, restoring the older order would undo that
      // newer one. The error is shown in either case.
      if (skills.peek() === sorted) skills.value = before;
      showRequestError(error);
    }
  }
  // Opens the editor with the game and the one that follows it in the order now on screen. Of
  // three games A, B, C, editing B passes C as the next; editing C passes an empty id, as nothing
  // follows it.
  function edit({ collectionId }: SkillIntroduction) {
    const place = skills.peek().findIndex((skill) => skill.collectionId === collectionId);
    return openPage('ladderPlayers/skillDetail/editUpdate', {
      collectionId,
      nextCollectionId: skills.peek()[place + 1]?.collectionId ?? '',
    });
  }
  // The hint and the grips appear only from two games on, since a single one cannot be moved.
  // Games under review are drawn from the answer, below the sortable list, so they cannot be
  // dragged and are not part of the order that is sent.
  return (
    <section class="bg-surface px-4 py-3">
      <h2 class="font-bold text-sm">{lookupMessage('ladder_players_center_skill_title')}</h2>
      {skills.value.length > 1 && (
        <p class="line-clamp-4 text-ink-quiet text-xs">{lookupMessage('ladder_players_center_skill_edit_hint')}</p>
      )}
      <SortableList
        items={skills.value}
        keyOf={({ skillId }) => skillId}
        nameOf={({ skillLocalizedName }) => skillLocalizedName}
        onMove={move}
      >
        {(skill, grip) => (
          <div class="flex min-h-14 items-center gap-3 bg-surface">
            <TapGuard
              class="flex min-h-14 min-w-0 flex-1 items-center justify-between gap-3"
              onTap={() => openPage('ladderPlayers/skillDetail', { uid, collectionId: skill.collectionId })}
            >
              <span class="truncate text-sm">{skill.skillLocalizedName}</span>
              <SkillPriceText price={skill.price} />
            </TapGuard>
            <CompactIconButton label={`${lookupMessage('my_edit')} ${skill.skillLocalizedName}`} onPress={() => edit(skill)}>
              <Picture name="assets/my/ic_edit_grey.webp" class="size-5" />
            </CompactIconButton>
            {skills.value.length > 1 && grip}
          </div>
        )}
      </SortableList>
      {answer.reviewCollectionIds.map((id) => (
        <p key={id} class="flex min-h-14 items-center justify-between gap-3 text-sm">
          <SkillPicture collectionId={id} class="size-8" />
          <span class="text-ink-quiet">{lookupMessage('ladder_players_add_skill_page_skill_reviewing')}</span>
        </p>
      ))}
      {refused && <p class="py-2 text-danger text-xs">{refused}</p>}
      <CapsuleButton wide look="dark" class="mt-2.5" onPress={() => void openPage('ladderPlayers/center/add')}>
        {lookupMessage('ladder_players_add_skill')}
      </CapsuleButton>
    </section>
  );
}

/** Good pictures bring customers. */
const CompanionImageHint = ({ uid, onTap }: { uid: bigint; onTap: () => unknown }) => (
  <TapGuard class="block w-full bg-surface px-4 py-3 text-start" onTap={onTap}>
    <span class="flex min-h-9 items-center justify-between">
      <span class="line-clamp-2 max-w-4/5 font-bold text-sm">{lookupMessage('ladder_players_center_personal_title')}</span>
      <Picture name="assets/my/ic_arrow_gray_normal_bright.webp" class="size-4 shrink-0 text-ink-faint" />
    </span>
    <span class="flex min-h-20 items-center justify-between gap-3 rounded-[15px] bg-fill px-3">
      <span class="line-clamp-2 text-xs">{lookupMessage('ladder_players_center_personal_hint')}</span>
      <AvatarImage uid={uid} size={48} class="shrink-0 rounded-[10px]" />
    </span>
  </TapGuard>
);
