/*
 * Lets the person tick targets in foldable sections, or search for them by name or id. While the
 * search field is blank, the sections given by the caller are shown; otherwise matches from those
 * sections appear at once and are joined by what the service finds. What is ticked lives in the
 * choice that the caller passes in, not here, so it outlasts a change of the keyword. Whoever has
 * a note from the caller is listed with that note and without a checkbox.
 */
import { signal, useSignal } from '@preact/signals';
import type { ComponentChildren } from 'preact';
import { useState } from 'preact/hooks';
import { followKeyword } from '#core/followKeyword';
import type { Scope } from '#core/scope';
import { sessionIdOf } from '#features/chat';
import { lookupMessage } from '#l10n';
import { PeerType } from '#proto/messenger/peer_pb';
import { EmptyStateView, LoadingView } from '#ui/lists/StatePlaceholder';
import { showRequestError, showToast } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { SearchField } from '#ui/write/SearchField';
import type { Choice } from './choice';
import { TargetFace } from './TargetList';
import { findTargets, type Target } from './targets';

/**
 * The title is also the key of the rendered section, so two sections shown together need different
 * titles.
 */
export interface TargetSection {
  title: string;
  targets: readonly Target[];
}

interface ChooseTargetsProps {
  choice: Choice;
  sections: readonly TargetSection[];
  scope: Scope;
  /** Whether somebody who is found by their name can be chosen, too */
  accepts?: (target: Target) => boolean;
  /** What is said of somebody in place of the tick: "Joined" */
  instead?: (target: Target) => string | undefined;
  /** What is played where they are invited to: tells how well they do. */
  game?: string | undefined;
  /** Scrolls away with the people */
  children?: ComponentChildren;
}

const isPerson = ({ peer }: Target) => peer.type === PeerType.USER;
/**
 * A later target with the same session replaces the earlier one but keeps its place: a1, b, a2
 * becomes a2, b. With the person's own lists put first, their order stays while the details come
 * from the search.
 */
const unique = (targets: readonly Target[]) => [...new Map(targets.map((target) => [sessionIdOf(target.peer), target])).values()];

/**
 * Keyword and follower are made once, in the initializer of the state. Made anew at each render,
 * they would lose what was typed. The scope of the first render is the one that stays in use.
 */
function useSearch(scope: Scope) {
  const [search] = useState(() => {
    const keyword = signal('');
    const find = async (text: string) => {
      // A failed search is reported and then counts as one that found nobody, so the list doesn't
      // go on loading.
      const found = await findTargets(text).catch(showRequestError);
      // The text goes along with the result, so that matches can tell which keyword it answers.
      return { text, targets: found ? [...found.people, ...found.groups] : [] };
    };
    return { keyword, found: followKeyword(keyword, find, scope) };
  });
  return search;
}

/** People and groups, to be ticked one by one or a list at once, and found by their names: in these lists, then anywhere. */
export function ChooseTargets({
  choice,
  sections,
  scope,
  accepts = () => true,
  instead = () => undefined,
  game,
  children,
}: ChooseTargetsProps) {
  const { keyword, found } = useSearch(scope);
  // A keyword of nothing but spaces counts as none and leaves the sections in place.
  const text = keyword.value.trim();

  /** Nobody means all who happen to have a name. */
  const list = (shown: readonly TargetSection[], areFound = false) =>
    shown.map(
      ({ title, targets }) =>
        targets.length > 0 && (
          <Section key={title} title={title} targets={targets} choice={choice} insteadOf={instead} game={game} hasAll={!areFound} />
        ),
    );

  function matches() {
    // Part of a name is enough, in upper or lower case, but an id has to be complete: "12" finds
    // the id 12 and not 123.
    const isMeant = ({ name, peer }: Target) => name.toLowerCase().includes(text.toLowerCase()) || String(peer.id) === text;
    const own = sections.flatMap(({ targets }) => targets).filter(isMeant);
    // Results for an earlier keyword are ignored. Undefined means that the answer to this one is
    // still to come, an empty list that nobody was found. Only what the service found goes through
    // accepts; the sections are taken as the caller gave them.
    const others = found.value?.text === text ? found.value.targets.filter(accepts) : undefined;
    const all = unique([...own, ...(others ?? [])]);
    // With no match at all, the undefined from above decides between loading and the empty state.
    // Own matches are shown without waiting for the service.
    if (!all.length) return others ? <EmptyStateView text={lookupMessage('search_empty')} /> : <LoadingView />;
    const people = { title: lookupMessage('search_user'), targets: all.filter(isPerson) };
    const groups = { title: lookupMessage('search_group'), targets: all.filter((target) => !isPerson(target)) };
    // The flag takes away the checkbox for a whole section, so found targets are ticked one by
    // one.
    return list([people, groups], true);
  }

  return (
    <>
      <SearchField value={keyword} hint={lookupMessage('search_input_tips')} class="mx-4 mb-2 shrink-0" />
      <div class="flex min-h-0 flex-1 flex-col gap-4 overflow-y-auto px-4 pb-4">
        {text ? (
          matches()
        ) : (
          <>
            {children}
            {sections.some(({ targets }) => targets.length) ? (
              list(sections)
            ) : (
              <EmptyStateView picture="assets/default/empty_messages.webp" text={lookupMessage('channel_share_no_recent')} />
            )}
          </>
        )}
      </div>
    </>
  );
}

interface SectionProps extends TargetSection {
  choice: Choice;
  insteadOf: (target: Target) => string | undefined;
  game: string | undefined;
  /** Whether all can be ticked at once */
  hasAll: boolean;
}

/** People or groups of one kind. */
function Section({ title, targets, choice, insteadOf, game, hasAll }: SectionProps) {
  // Each section keeps its own fold and starts open. One that loses all its targets is no longer
  // rendered, and is open again when it comes back.
  const isOpen = useSignal(true);
  // Those with a note can't be ticked, so they must not be part of ticking all, nor keep the upper
  // checkbox from showing that all are chosen.
  const free = targets.filter((target) => insteadOf(target) === undefined);
  // The length is checked because every gives true for an empty list, which would show a tick
  // where nobody can be chosen. The method has is passed on its own, so it must work without its
  // object as this.
  const areAllChosen = free.length > 0 && free.every(choice.has);
  // A false from add means that the limit is reached, and the toast names that limit. Taking
  // somebody away is possible at the limit, too.
  function toggle(target: Target) {
    if (choice.has(target)) choice.remove([target]);
    else if (!choice.add([target]))
      showToast(lookupMessage('invite_join_group_member_limit_with_numbers', { number: choice.limit.peek() }));
  }
  return (
    <section aria-label={title} class="shrink-0 rounded-sheet bg-fill">
      <h3 class="sticky top-0 z-1 flex min-h-12 items-center gap-3 rounded-sheet bg-fill px-4">
        <button
          type="button"
          aria-expanded={isOpen.value}
          class="pressable flex min-h-12 flex-1 items-center gap-2 text-start font-bold text-sm"
          onClick={() => {
            isOpen.value = !isOpen.value;
          }}
        >
          {title}
          <Picture name={isOpen.value ? 'assets/share/ic_16_list_unfold.webp' : 'assets/share/ic_16_list_fold.webp'} class="size-4" />
        </button>
        {hasAll && (
          <input
            type="checkbox"
            aria-label={title}
            checked={areAllChosen}
            disabled={!free.length}
            class="size-5 accent-accent"
            onChange={() => (areAllChosen ? choice.remove(free) : choice.add(free))}
          />
        )}
      </h3>
      {isOpen.value && (
        <ul class="pb-2">
          {targets.map((target) => {
            // Compared with undefined as in the list of free targets above, so both agree on who
            // gets a checkbox.
            const note = insteadOf(target);
            const face = <TargetFace target={target} game={game} />;
            return (
              <li key={sessionIdOf(target.peer)}>
                {note === undefined ? (
                  <label class="flex min-h-14 cursor-pointer items-center gap-3 px-4 py-1.5">
                    {face}
                    <input type="checkbox" checked={choice.has(target)} class="size-5 accent-accent" onChange={() => toggle(target)} />
                  </label>
                ) : (
                  <div class="flex min-h-14 items-center gap-3 px-4 py-1.5">
                    {face}
                    <span class="text-ink-quiet text-xs">{note}</span>
                  </div>
                )}
              </li>
            );
          })}
        </ul>
      )}
    </section>
  );
}
