/*
 * Lists the games a person can be hired for, each with its rating and price. Tapping a row opens
 * the details of that skill, while the button beside it goes straight to confirming an order. On
 * one's own profile the button is missing but the rows still open. The caller's `from` is passed
 * on to the order page to say where the order began.
 */
import { openPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { currentUserId } from '#core/session';
import { lookupMessage } from '#l10n';
import { GameAccompany } from '#proto/game_accompany/game_accompany_pb';
import { useFetched } from '#ui/lists/useFetched';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { TapGuard } from '#ui/press/TapGuard';
import { Rating } from './Stars';
import { SkillPriceText } from './skillFacts';

/** For what games somebody can be hired, and the way to do it; nothing for most people. */
export function CompanionSkills({ uid, from, class: className }: { uid: bigint; from: string; class: string }) {
  // `uid` is listed as a dependency because the component can be given another person while it
  // stays mounted.
  const answer = useFetched(() => unaryCall(GameAccompany.method.getSkillIntroduction, { uid }, { silent: true }), [uid]);
  // Covers both the time before the answer and a person without skills, so no empty heading
  // appears.
  if (!answer?.skillIntroduction.length) return null;
  return (
    <section class={`bg-surface px-4 py-3 ${className}`}>
      <h3 class="font-semibold text-sm">{lookupMessage('ladder_profile_entrance_title')}</h3>
      {answer.skillIntroduction.map((skill) => (
        <div key={skill.skillId} class="flex items-center gap-3">
          <TapGuard
            class="flex min-h-12 min-w-0 flex-1 flex-col justify-center py-1 text-start"
            onTap={() => void openPage('ladderPlayers/skillDetail', { uid, collectionId: skill.collectionId })}
          >
            <span class="truncate text-sm">{skill.skillLocalizedName}</span>
            <Rating skill={skill} />
            <SkillPriceText price={skill.price} />
          </TapGuard>
          {uid !== currentUserId.value && (
            <CapsuleButton
              size="small"
              onPress={() => void openPage('orderConfirm', { id: skill.collectionId, uid, from: 'from_person_card', from_function: from })}
            >
              {lookupMessage('play_mate_card_order')}
            </CapsuleButton>
          )}
        </div>
      ))}
    </section>
  );
}
