import { RANKED_GAME } from '#features/people/rankedGame';
import { formatIgnoringPound } from '#l10n/serverText';
import { type Section, type TagCollection, type TagsSelectorInput, type TextInput, WellKnownType } from '#proto/core/tags/tags_pb';

/** Whether what somebody entered is fine, breaks a limit, or is missing though it is needed. */
export type Validity = 'valid' | 'invalid' | 'missing';

function checkTagsSelector({ tags, config }: TagsSelectorInput): Validity {
  const { minSelect = 0, maxSelect = 0 } = config ?? {};
  if (!minSelect && !maxSelect) return 'valid';
  const selected = tags.filter((tag) => tag.selected).length;
  if (selected > maxSelect) return 'invalid';
  return selected < minSelect ? 'missing' : 'valid';
}

export function checkTextInput({ value, config }: TextInput, isRequired = false): Validity {
  if (!value) return isRequired ? 'missing' : 'valid';
  const { minLength = 0, maxLength = 0, regexValidate = '' } = config ?? {};
  const fits = value.length >= minLength && (!maxLength || value.length <= maxLength) && new RegExp(regexValidate).test(value);
  return fits ? 'valid' : 'invalid';
}

export function sectionValidity({ tagsSelectorInput, textInput, config }: Section): Validity {
  if (tagsSelectorInput?.tags.length || tagsSelectorInput?.config) return checkTagsSelector(tagsSelectorInput);
  return textInput ? checkTextInput(textInput, config?.required) : 'valid';
}

/** What the person should hear about a section; empty when it is fine. */
export function sectionValidityMessage(section: Section): string {
  const validity = sectionValidity(section);
  if (validity === 'valid') return '';
  if (validity === 'invalid') return section.localizedHint;
  return formatIgnoringPound(section.localizableRequiredToast);
}

const tellsPlace = ({ wellKnownType: type }: Section) => type === WellKnownType.LANE || type === WellKnownType.ROLE;

/** Whether an answer is asked for there. Of lane and role one is enough. */
export const isNeeded = (game: string, section: Section): boolean =>
  section.config?.required === true || (game === RANKED_GAME && tellsPlace(section));

/** The sections that keep a card from being saved: each by itself, or lane and role together. */
export function unfinishedSections(collection: TagCollection): Section[] {
  const problem = registrationProblem(collection);
  if (problem === 'noLane') return collection.sections.filter(tellsPlace);
  return collection.sections.filter((section) => sectionValidity(section) !== 'valid');
}

export type RegistrationProblem = { section: Section } | 'noGame' | 'noLane';

/** What keeps the tags of a game from being registered. Who plays Mobile Legends also names a lane or a role. */
export function registrationProblem(collection: TagCollection | undefined): RegistrationProblem | undefined {
  if (!collection) return 'noGame';
  const wrong = collection.sections.find((section) => sectionValidity(section) !== 'valid');
  if (wrong) return { section: wrong };
  if (collection.id !== RANKED_GAME) return undefined;
  const places = collection.sections.filter(tellsPlace);
  return places.some(({ tagsSelectorInput }) => tagsSelectorInput?.tags.some((tag) => tag.selected)) ? undefined : 'noLane';
}
