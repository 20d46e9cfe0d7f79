import { openPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { lookupMessage } from '#l10n';
import { GameAccompany } from '#proto/game_accompany/game_accompany_pb';
import { TapGuard } from '#ui/TapGuard';
import { useFetched } from '#ui/useFetched';
import { Rating } from './Stars';
import { SkillPriceText } from './skillFacts';

/** For what games somebody can be hired; nothing for most people. */
export function CompanionSkills({ uid }: { uid: bigint }) {
  const answer = useFetched(() => unaryCall(GameAccompany.method.getSkillIntroduction, { uid }, { silent: true }), [uid]);
  if (!answer?.skillIntroduction.length) return null;
  return (
    <section class="mb-2 bg-surface px-4 py-3">
      <h3 class="font-semibold text-sm">{lookupMessage('ladder_profile_entrance_title')}</h3>
      {answer.skillIntroduction.map((skill) => (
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
