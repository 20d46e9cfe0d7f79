/*
 * Shows the proposed people as cards to tick, with a button that follows the ticked ones and a bar
 * action that goes on without following. A model from `createRecommendations` holds the users and
 * the choice; the page draws from its signals and hands taps, refreshes and the follow back to it.
 * Both ways out close the page with true, so that value does not tell the opener which one was
 * taken.
 */
import { useEffect, useState } from 'preact/hooks';
import type { PageProps } from '#core/pages';
import { GameGround } from '#features/people/GameGround';
import { RANKED_GAME } from '#features/people/rankedGame';
import { UserAvatar } from '#features/people/UserAvatar';
import { WornMedals } from '#features/people/WornMedals';
import { GameTiles } from '#features/profile/gameCards/GameTiles';
import { lookupMessage } from '#l10n';
import type { RecommendUser } from '#proto/friendship/recommendations_pb';
import { ThemedTopBar, TopBarAction } from '#ui/pages/ThemedTopBar';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { createRecommendations } from './recommendations';

/** Proposes some people who are about to a new person. */
export default function RecommendUserPage({
  parameters: { collectionId = '' },
  page,
}: PageProps<'login/registerRecommendUser' | 'recommendUser'>) {
  // One model serves the page for its whole life, so the ticks outlast renders. A `collectionId`
  // that changed later would not be taken up.
  const [model] = useState(() => createRecommendations(collectionId));
  const { users, chosen, isAsked } = model;
  useEffect(() => void model.refresh(), [model]);
  // Without a collection the text is general. A collection other than the ranked game names how
  // many people are shown, so five users give a count of 5, and the number follows each refresh.
  // For the ranked game the wording depends on which of the two pages that share this component is
  // open.
  function title() {
    if (!collectionId) return lookupMessage('login_reg_recommend_user_desc');
    if (collectionId !== RANKED_GAME) return lookupMessage('attribution_recommend_title_user', { count: users.value.length });
    return lookupMessage(page.name === 'recommendUser' ? 'recommend_user_mlbb_desc' : 'login_reg_recommend_user_mlbb_desc');
  }

  // `includes` compares objects, not uids: a card looks ticked only if `chosen` holds the very
  // object that is in `users`. A copy of the same person would show as not chosen. The refresh
  // button waits for `isAsked`.
  return (
    <div class="in-room relative isolate flex size-full flex-col bg-surface">
      <GameGround game={collectionId} />
      <div class="relative flex min-h-0 flex-1 flex-col">
        <ThemedTopBar
          solid={0}
          actions={<TopBarAction onPress={() => page.close(true)}>{lookupMessage('login_reg_recommend_user_skip')}</TopBarAction>}
        />
        <div class="flex min-h-0 flex-1 flex-col items-center gap-5 overflow-y-auto px-6 py-4">
          <h2 class="line-clamp-3 shrink-0 text-center font-bold text-2xl text-white">{title()}</h2>
          {users.value.map((user) => (
            <UserCard key={user.userInfo?.uid} user={user} isChosen={chosen.value.includes(user)} onTap={() => model.toggle(user)} />
          ))}
          {isAsked.value && (
            <CapsuleButton
              look="quiet"
              size="medium"
              icon={<Picture name="assets/login/ic_refresh.webp" class="size-4" />}
              onPress={model.refresh}
            >
              {lookupMessage('login_reg_recommend_user_refresh')}
            </CapsuleButton>
          )}
        </div>
        <div class="px-7.5 pt-2 pb-[calc(env(safe-area-inset-bottom)+24px)]">
          <CapsuleButton
            wide
            icon={<Picture name="assets/login/im_hi.webp" class="size-6" />}
            onPress={async () => {
              // The page closes only after the following is done; if `followChosen` throws, it
              // stays open.
              await model.followChosen();
              page.close(true);
            }}
          >
            {lookupMessage('follow')}
          </CapsuleButton>
        </div>
      </div>
    </div>
  );
}

/**
 * Holds no state: the parent decides `isChosen`, and a tap anywhere on the card calls `onTap`.
 */
function UserCard({ user, isChosen, onTap }: { user: RecommendUser; isChosen: boolean; onTap: () => void }) {
  const { userInfo, tags, recommendReason, placeName } = user;
  // `|| []` makes `flatMap` drop reasons that are missing or empty: the values 'a', '' and 'b'
  // become two entries, shown as 'a · b'. With none left, the line is not drawn.
  const reasons = recommendReason.flatMap(({ reason }) => reason?.value || []);
  // `userInfo` may be missing, in which case the uid falls back to `0n` and the name stays blank.
  // `dir="auto"` and `bdi` let the nickname and the place take their direction from their own
  // text, whatever the language of the app. The signature stands in only for people without
  // `tags`.
  return (
    <button
      type="button"
      aria-pressed={isChosen}
      class="pressable flex w-full items-center gap-3 rounded-card bg-white/15 p-3 text-start text-white backdrop-blur-sm"
      onClick={onTap}
    >
      <UserAvatar uid={userInfo?.uid ?? 0n} size={56} gender={userInfo?.gender} />
      <span class="min-w-0 flex-1">
        <span class="flex items-center gap-1">
          <WornMedals uid={userInfo?.uid ?? 0n} />
          <span dir="auto" class="min-w-0 flex-1 truncate font-bold text-base">
            {userInfo?.nickname}
          </span>
        </span>
        {placeName && (
          <span class="flex items-center gap-0.5 font-semibold text-2xs text-accent">
            <Picture name="assets/group/ic_positioning.webp" class="size-2.5 shrink-0" />
            <bdi class="truncate">{placeName}</bdi>
          </span>
        )}
        {tags ? (
          <GameTiles card={tags} reasons={recommendReason} class="my-1" />
        ) : (
          <span class="line-clamp-2 text-white/70 text-xs">{userInfo?.signature}</span>
        )}
        {reasons.length > 0 && <span class="line-clamp-2 text-[#ffc56b] text-xs">{reasons.join(' · ')}</span>}
      </span>
      {isChosen ? (
        <Picture name="assets/login/ic_user_selected.webp" class="size-6" />
      ) : (
        <Picture name="assets/login/ic_user_unselected.webp" class="size-6" />
      )}
    </button>
  );
}
