import { useSignal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import { logWarn } from '#core/log';
import { openPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { lookupMessage } from '#l10n';
import { GameAccompany } from '#proto/game_accompany/game_accompany_pb';
import type { SkillIntroduction } from '#proto/gameaccompany/companion_pb';
import { TapGuard } from '#ui/TapGuard';
import { Rating } from './Stars';
import { SkillPriceText } from './skillFacts';

/** For what games somebody can be hired; nothing for most people. */
export function CompanionSkills({ uid }: { uid: bigint }) {
  const skills = useSignal<readonly SkillIntroduction[]>([]);
  useEffect(() => {
    unaryCall(GameAccompany.method.getSkillIntroduction, { uid }, { silent: true }).then(
      (answer) => {
        skills.value = answer.skillIntroduction;
      },
      (error) => logWarn('companions', 'what somebody offers is not known', error),
    );
  }, [uid]);
  if (!skills.value.length) return null;
  return (
    <section class="mb-2 bg-surface px-4 py-3">
      <h3 class="font-semibold text-sm">{lookupMessage('ladder_profile_entrance_title')}</h3>
      {skills.value.map((skill) => (
        <TapGuard
          key={skill.skillId}
          class="flex min-h-12 w-full items-center justify-between gap-3"
          onTap={() => void openPage('ladderPlayers/skillDetail', { uid, collectionId: skill.collectionId })}
        >
          <span class="flex min-w-0 flex-col">
            <span class="truncate text-sm">{skill.skillLocalizedName}</span>
            <Rating skill={skill} />
          </span>
          <SkillPriceText price={skill.price} />
        </TapGuard>
      ))}
    </section>
  );
}
