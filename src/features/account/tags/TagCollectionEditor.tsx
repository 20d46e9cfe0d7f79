/*
 * Shows one field set or text field for each section of a tag collection and hands each change up
 * as a whole new collection. A tap goes through toggleTag, typed text through accept; both build a
 * new section, which replaceSection puts in the place of the old one. Tags are drawn straight from
 * the props, so a choice is seen once the owner passes the new collection back in. Typed text also
 * lives in a signal of its own, which takes its first value from the section. Sections listed as
 * missing are marked, and the first of them is scrolled to.
 */
import { useSignal } from '@preact/signals';
import { useEffect, useRef } from 'preact/hooks';
import { gamePictureUrl, pictureOfTag } from '#features/people/gamePictures';
import { openGame } from '#features/people/openGame';
import { RANKED_GAME } from '#features/people/rankedGame';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { latinDigits } from '#l10n/digits';
import { type Section, type TagCollection, WellKnownType } from '#proto/core/tags/tags_pb';
import { openPictureViewer } from '#ui/media/openPictureViewer';
import { showToast } from '#ui/overlay';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { Chip } from '#ui/press/chips';
import { RequiredMark, TextField } from '#ui/write/TextField';
import { isTagDisabled, replaceSection, toggleTag } from './selection';
import { checkTextInput, isNeeded } from './validity';

interface TagCollectionEditorProps {
  collection: TagCollection;
  /**
   * Gets the entire collection, not the section that changed. Nothing here keeps a copy of the
   * tags, so an owner that ignores the call leaves the chips as they were.
   */
  onChange: (collection: TagCollection) => void;
  /** Sections without an answer that is needed, once the person has tried to go on. */
  missing?: readonly string[];
}

/** Lets people describe themselves for a game: tags to choose and short answers. */
export function TagCollectionEditor({ collection, onChange, missing = [] }: TagCollectionEditorProps) {
  const editor = useRef<HTMLDivElement>(null);
  const missingBefore = useRef(0);
  // Runs after the marks are in the page, so the query finds the new ones. Going from 3 missing to
  // 2 leaves the view still; from 0 to 2, or a new list that again has 2, scrolls to the first.
  useEffect(() => {
    // Whoever answers one question after the other is not led on to the next.
    if (missing.length >= missingBefore.current) {
      editor.current?.querySelector('[data-missing]')?.scrollIntoView({ behavior: 'smooth' });
    }
    // Noted even when nothing was scrolled, or the next comparison would use an outdated count.
    missingBefore.current = missing.length;
  }, [missing]);
  return (
    <div ref={editor} class="flex flex-col gap-3">
      {collection.sections.map((section) => {
        const shared = {
          game: collection.id,
          section,
          // Swaps by id within the collection of this render; the other sections stay the same
          // objects.
          onChange: (next: Section) => onChange(replaceSection(collection, next)),
          isMissing: missing.includes(section.id),
        };
        // Tags win over a text input when a section has both, and an empty tag list counts as
        // none. The key keeps the unfolded state and the typed text with their section.
        if (section.tagsSelectorInput?.tags.length) return <TagSection key={section.id} {...shared} />;
        return section.textInput ? <TextSection key={section.id} {...shared} /> : null;
      })}
    </div>
  );
}

interface SectionProps {
  game: string;
  section: Section;
  isMissing: boolean;
  onChange: (section: Section) => void;
}

/** Of longer lists, only the first ones stand there at once. */
const MOST_AT_ONCE = 12;
const FIRST = 8;

function TagSection({ game, section, onChange, isMissing }: SectionProps) {
  const isWhole = useSignal(false);
  const tags = section.tagsSelectorInput?.tags ?? [];
  // Up to 12 tags are all shown. From 13 on the first 8 remain, plus those chosen further down, so
  // no choice is hidden: with 13 tags and the 11th chosen, 9 are shown.
  const shown = isWhole.value || tags.length <= MOST_AT_ONCE ? tags : tags.filter(({ selected }, place) => selected || place < FIRST);
  function tap(id: string) {
    // Undefined means that the limit is reached, which the hint explains. A tap on a tag out of
    // reach gives back the same section, so no toast appears.
    const next = toggleTag(section, id);
    if (next) onChange(next);
    else showToast(section.localizedHint);
  }
  // False becomes undefined so that the attribute is left out. The editor's query asks whether it
  // is there, not for its value.
  return (
    <fieldset data-missing={isMissing || undefined}>
      <legend class="flex min-h-9 items-center gap-2 font-bold text-sm">
        <span>
          {section.localizedName}
          {isNeeded(game, section) && <RequiredMark />}
        </span>
        {isMissing && <span class="font-normal text-danger text-xs">{lookupMessage('game_card_tile_validate_input_error')}</span>}
      </legend>
      <div class="flex flex-wrap gap-2">
        {shown.map((tag) => {
          const picture = pictureOfTag(game, section, tag);
          return (
            <Chip
              key={tag.id}
              look="accent"
              icon={picture && <Picture name={picture} class="-ms-1.5 size-5 shrink-0 rounded-full" />}
              selected={tag.selected}
              disabled={isTagDisabled(section, tag)}
              onPress={() => tap(tag.id)}
            >
              {tag.localizedName}
            </Chip>
          );
        })}
        {shown.length < tags.length && (
          <Chip
            onPress={() => {
              isWhole.value = true;
            }}
          >
            {lookupMessage('more')}
          </Chip>
        )}
      </div>
    </fieldset>
  );
}

/** Where a game shows the number by which others find somebody */
const whereIdStands: Readonly<Record<string, PlainMessageKey>> = {
  mobile_legends: 'game_info_create_game_id_edit_tips_for_MLBB',
  free_fire: 'game_info_create_game_id_edit_tips_for_FF',
};

function WhereIdStands({ game, text }: { game: string; text: string }) {
  const picture = gamePictureUrl(game, 'bg_game_id_guide');
  return (
    <div class="mt-1.5 flex flex-col gap-2 text-ink-quiet text-xs">
      <button type="button" class="pressable touch-target flex gap-2 text-start" onClick={() => openGame(game)}>
        <span class="min-w-0 flex-1">💡 {text}</span>
        <b>{lookupMessage('go')}</b>
      </button>
      <button
        type="button"
        aria-label={text}
        class="pressable h-28 overflow-hidden rounded-card-small bg-fill"
        onClick={(event) => void openPictureViewer([picture], { from: event.currentTarget })}
      >
        <NetworkImageView address={picture} class="size-full" />
      </button>
    </div>
  );
}

function TextSection({ game, section, onChange, isMissing }: SectionProps) {
  const input = section.textInput!;
  // Seeded once; later renders do not write a changed input.value into it.
  const text = useSignal(input.value);
  const { maxLength = 0 } = input.config ?? {};
  const isId = section.wellKnownType === WellKnownType.GAME_ID;
  const isNumber = isId && game === RANKED_GAME;
  // Digits are turned into Latin ones first, because \D would otherwise drop digits of other
  // scripts. "12345678 (2001)" loses all from the bracket on, then the space, and leaves
  // "12345678".
  function accept(entered: string) {
    // The game writes the number of its server in brackets behind the ID.
    const fitting = isNumber ? latinDigits(entered).replace(/\(.*|\D/g, '') : entered;
    // Cut after the cleaning, so brackets and spaces do not use up the length. A maxLength of 0
    // sets no limit.
    const kept = maxLength ? fitting.slice(0, maxLength) : fitting;
    // Tells of text that was too long; characters dropped by the cleaning pass without a toast.
    if (kept !== fitting) showToast(section.localizedHint);
    onChange({ ...section, textInput: { ...input, value: kept } });
    return kept;
  }
  // The check runs without isRequired, so an empty text counts as valid here and gets the general
  // message. The section's own hint is kept for text that was entered but breaks a rule.
  const error = isMissing
    ? checkTextInput(input) === 'invalid'
      ? section.localizedHint
      : lookupMessage('game_card_tile_validate_input_error')
    : undefined;
  const place = isId ? whereIdStands[game] : undefined;
  return (
    <div data-missing={isMissing || undefined}>
      <TextField
        value={text}
        label={section.localizedName}
        showLabel
        required={isNeeded(game, section)}
        hint={lookupMessage('game_info_create_input_hint')}
        limit={accept}
        error={error}
        inputMode={isNumber ? 'numeric' : undefined}
      />
      {place && <WhereIdStands game={game} text={lookupMessage(place)} />}
    </div>
  );
}
