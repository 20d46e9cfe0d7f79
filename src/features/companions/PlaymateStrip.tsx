import { openPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { OnlineAvatar } from '#features/contacts/OnlineAvatar';
import { GameAccompany } from '#proto/game_accompany/game_accompany_pb';
import { TapGuard } from '#ui/TapGuard';
import { useFetched } from '#ui/useFetched';
import { Amount } from './skills/skillFacts';

/** Some people who can be hired to play, side by side; nothing when there are none. */
export function PlaymateStrip({ title, class: className = '' }: { title: string; class?: string }) {
  const answer = useFetched(() => unaryCall(GameAccompany.method.getSkillList, {}, { silent: true }));
  if (!answer?.skillCover.length) return null;
  return (
    <section class={className}>
      <h3 class="px-4 pb-2 font-bold text-sm">{title}</h3>
      <div class="scrollbar-none flex gap-3 overflow-x-auto px-4 pt-1 pb-2">
        {answer.skillCover.map(({ uid, nickname, currentSkillIntroduction: skill }) => (
          <TapGuard
            key={skill!.skillId}
            class="flex w-20 shrink-0 flex-col items-center gap-1"
            onTap={() => void openPage('ladderPlayers/skillDetail', { uid, collectionId: skill!.collectionId })}
          >
            <OnlineAvatar uid={uid} size={56} />
            <bdi class="max-w-full truncate text-xs">{nickname}</bdi>
            <span class="max-w-full truncate text-2xs text-ink-quiet">{skill!.skillLocalizedName}</span>
            <Amount value={skill!.price?.discountedPrice ?? 0} class="text-gold text-sm" />
          </TapGuard>
        ))}
      </div>
    </section>
  );
}
