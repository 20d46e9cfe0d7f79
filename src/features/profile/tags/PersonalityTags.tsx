/*
 * Shows a short selection of somebody's tags on their profile, together with their identities and
 * the wish of whom to meet. The tags come in their owner's order; for another viewer, those that
 * both have chosen move to the front and get a highlight. A press leads the owner to the editor
 * and others to a full-screen list built from the same matches.
 */
import type { ComponentChildren } from 'preact';
import { myProfile } from '#features/account';
import { IdentityTagChip } from '#features/people/badges';
import { lookupMessage } from '#l10n';
import type { TagCollection } from '#proto/core/tags/tags_pb';
import type { IdentityTag } from '#proto/core/user_pb';
import { showAppDialog } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { commonTags, type TagMatch, tagsInOrder, wishIn } from './personality';

/**
 * Counts identities and tags together. With 2 identities and 7 tags, 2 and 4 are shown, and the
 * dots tell that there is more. With 8 identities, 6 are shown and no tags, since the remaining
 * room is kept from going below 0.
 */
const MOST_SHOWN = 6;
/**
 * Used by the short labels and by the full list, so that a shared tag looks alike in both.
 */
const sharedLook = 'bg-linear-to-r from-[#64F4EE]/75 via-[#939BFF]/35 to-[#FF65DB]/10';

interface PersonalityTagsProps {
  name: string;
  isMine: boolean;
  /**
   * Undefined is treated like a collection with nothing chosen.
   */
  tags: TagCollection | undefined;
  /** What they are in Vemo comes first. */
  identities: readonly IdentityTag[];
}

/**
 * The editor is imported when somebody first asks for it, so showing a profile doesn't load its
 * code.
 */
const edit = async () => (await import('./editPersonality')).editPersonality();

/** What somebody is like, in a few words; those that the viewer has said as well come first and shine. */
export function PersonalityTags({ name, isMine, tags, identities }: PersonalityTagsProps) {
  // On one's own profile each tag would match, so none is marked as shared. For others the
  // viewer's tags are read from the myProfile signal, so the marks follow when that profile is
  // refreshed.
  const matches = isMine ? tagsInOrder(tags).map((tag) => ({ tag, shared: false })) : commonTags(myProfile.value?.personalityTag, tags);
  // A wish can be found only where tags exist and hold the section of wishes. The paragraph below
  // relies on this when it looks up that section's title without checking again.
  const wish = wishIn(tags)?.localizedName;
  // The full list gets all matches, not just the ones that fit on the profile.
  const open = isMine ? edit : () => showAllTags(name, matches);
  // With neither identities nor tags, a placeholder label stands here. It is a button for the
  // owner, to whom it opens the editor, and is disabled for anybody else.
  return (
    <section class="mt-4">
      <div class="flex items-center justify-between">
        <h3 class="font-bold text-sm">{lookupMessage('profile_tag_title')}</h3>
        {isMine && (
          <CompactIconButton label={lookupMessage('my_tag')} onPress={edit}>
            <Picture name="assets/my/ic_edit_grey.webp" class="size-4" />
          </CompactIconButton>
        )}
      </div>
      {wish && (
        <p class="mt-2 text-ink-quiet text-xs">{`${tags!.sections.find(({ id }) => id === 'want_to_find')!.localizedName}: ${wish}`}</p>
      )}
      {matches.length + identities.length ? (
        <button type="button" class="mt-2 flex flex-wrap gap-2 text-start" onClick={() => void open()}>
          {identities.slice(0, MOST_SHOWN).map((tag) => (
            <IdentityTagChip key={tag.id} tag={tag} />
          ))}
          {matches.slice(0, Math.max(MOST_SHOWN - identities.length, 0)).map(({ tag, shared }) => (
            <TagLabel key={tag.id} shared={shared}>
              {tag.localizedName}
            </TagLabel>
          ))}
          {matches.length + identities.length > MOST_SHOWN && <TagLabel>··</TagLabel>}
        </button>
      ) : (
        <button type="button" disabled={!isMine} class="mt-2 text-ink-quiet" onClick={() => void edit()}>
          <TagLabel>{lookupMessage('profile_tag_empty')}</TagLabel>
        </button>
      )}
    </section>
  );
}

/**
 * Leaving shared out gives the plain look, as for the dots and the placeholder.
 */
const TagLabel = ({ shared, children }: { shared?: boolean; children: ComponentChildren }) => (
  <span class={`inline-flex min-h-6.5 items-center rounded-full px-3 font-semibold text-xs ${shared ? sharedLook : 'bg-ink/5'}`}>
    {children}
  </span>
);

/** All that somebody tells about themselves, over the whole screen. */
const showAllTags = (name: string, matches: readonly TagMatch[]) =>
  showAppDialog(
    (dialog) => (
      <div class="relative flex size-full flex-col gap-6 overflow-y-auto bg-surface/90 px-8 pt-33 pb-8 backdrop-blur-sm">
        <div class="absolute end-4 top-[max(16px,env(safe-area-inset-top))]">
          <CompactIconButton label={lookupMessage('cancel')} onPress={() => dialog.close()}>
            <Picture name="assets/common/ic_general_close.webp" class="size-6" />
          </CompactIconButton>
        </div>
        <h2 class="line-clamp-4 font-semibold text-2xl">{lookupMessage('user_personal_label_hint', { nickname: name })}</h2>
        <ul class="flex flex-wrap gap-3">
          {matches.map(({ tag, shared }) => (
            <li
              key={tag.id}
              class={`flex min-h-8 items-center rounded-full px-4 font-semibold text-base ${shared ? sharedLook : 'bg-ink/10'}`}
            >
              {tag.localizedName}
            </li>
          ))}
        </ul>
      </div>
    ),
    { label: lookupMessage('profile_tag_title'), place: 'full' },
  );
