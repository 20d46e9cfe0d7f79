/*
 * Lets the person choose a group's tags, place, labels and privacy, and gives the texts that name
 * these choices. Where limits or lists come from the service, the shared configuration is awaited
 * before anything opens. Each sheet keeps a draft in a signal of its own component and hands it to
 * the sheet's close function on confirmation, which completes the caller's promise. Saving the
 * choice to a group is left to the caller.
 */
import { type Signal, useSignal } from '@preact/signals';
import { openPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { shareAnswers } from '#core/rpc/shareAnswers';
import { currentLanguage, lookupMessage } from '#l10n';
import { formatIgnoringPound } from '#l10n/serverText';
import { GroupAttribute } from '#proto/group/enums_pb';
import type { GroupInfo, GroupTag } from '#proto/group/group_info_pb';
import { type GetGroupConfigResp, Group, GroupConfigReqType } from '#proto/group/group_pb';
import { runWithLoading, showSheet, showToast } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { Chip } from '#ui/press/chips';
import { TextField } from '#ui/write/TextField';

// What a group can be set to, and the sheets where it is chosen. Each completes with the choice, or nothing.

export const LONGEST_NAME = 24;

/**
 * The language isn't part of the request. It is an argument so that a change of language asks
 * shareAnswers for something different, and answers in one language aren't taken for those in
 * another.
 */
const configurationIn = shareAnswers(
  (_language: string) => unaryCall(Group.method.getGroupConfig, { reqType: GroupConfigReqType.REQ_TYPE_SETTING_CATEGORY }),
  Number.POSITIVE_INFINITY,
);
/** The topics and places that the service knows, in the current language. */
export const groupConfiguration = (): Promise<GetGroupConfigResp> => configurationIn(currentLanguage.peek());

export const tagText = ({ text }: GroupTag): string => formatIgnoringPound(text);
/**
 * Whatever isn't PRIVATE gets the public text, an unknown value included.
 */
export const attributeText = (attribute: GroupAttribute): string =>
  lookupMessage(attribute === GroupAttribute.PRIVATE ? 'chat_group_privacy_setting_private' : 'chat_group_privacy_setting_public');

interface ChoicesProps<T> {
  chosen: Signal<readonly T[]>;
  all: readonly T[];
  keyOf: (item: T) => bigint;
  textOf: (item: T) => string;
  max: number;
  /** With fewer nothing can be confirmed. */
  least?: number;
  onDone: (chosen: readonly T[]) => void;
}

function Choices<T>({ chosen, all, keyOf, textOf, max, least = 0, onDone }: ChoicesProps<T>) {
  // Items are matched by key and not by identity: a tag from the group and the same tag from the
  // configuration are different objects, yet must count as one.
  const isChosen = (item: T) => chosen.value.some((other) => keyOf(other) === keyOf(item));
  // With least 1 and max 3, a tap on the single chosen item changes nothing, a tap on one of two
  // removes it, and a tap on a fourth item shows the toast. With max 1 another item takes the
  // place of the chosen one, so nobody has to deselect first.
  function toggle(item: T) {
    if (isChosen(item)) {
      // What is needed stays chosen, also for who taps twice.
      if (chosen.value.length > least) chosen.value = chosen.value.filter((other) => keyOf(other) !== keyOf(item));
    } else if (max === 1) chosen.value = [item];
    else if (chosen.value.length < max) chosen.value = [...chosen.value, item];
    else showToast(lookupMessage('group_tag_select_limit_toast', { msg: max }));
  }
  return (
    <div class="flex flex-col gap-8 p-4">
      <div class="flex flex-wrap gap-x-2 gap-y-3">
        {all.map((item) => (
          <Chip key={String(keyOf(item))} selected={isChosen(item)} onPress={() => toggle(item)}>
            {textOf(item)}
          </Chip>
        ))}
      </div>
      <CapsuleButton look="dark" wide disabled={chosen.value.length < least} onPress={() => onDone(chosen.value)}>
        {lookupMessage('confirm')}
      </CapsuleButton>
    </div>
  );
}

export async function openGroupCategoryDialog(current: readonly GroupTag[]): Promise<readonly GroupTag[] | undefined> {
  // The sheet waits for the limits, so a failed request rejects here and nothing opens. A
  // minSelect of 0 is raised to 1 below, which means that at least one tag is needed to confirm.
  const { groupTags, minSelect, maxSelect } = await groupConfiguration();
  // The component is made once per call, outside the function that renders the sheet. Were it made
  // anew in each render, Preact would take it for another component, mount it again and lose the
  // draft.
  const Categories = ({ onDone }: { onDone: (tags: readonly GroupTag[]) => void }) => {
    const chosen = useSignal(current);
    return (
      <Choices
        chosen={chosen}
        all={groupTags}
        keyOf={({ tagId }) => tagId}
        textOf={tagText}
        max={maxSelect}
        least={minSelect || 1}
        onDone={onDone}
      />
    );
  };
  return showSheet<readonly GroupTag[]>((sheet) => <Categories onDone={sheet.close} />, { title: lookupMessage('group_tag') });
}

/** Where a group is at home: a listed city, or where somebody was. Without both it is nowhere. */
export type GroupPlace = Partial<Pick<GroupInfo, 'placeId' | 'placeName' | 'placeMark'>>;

/**
 * A listed name goes before the city of a place mark. The empty text for neither is also how
 * chooseGroupLocation recognises that there is no place to clear.
 */
export const placeText = ({ placeName, placeMark }: GroupPlace): string => placeName || placeMark?.cityName || '';

/** `mayClear` also offers to have no place. */
export async function chooseGroupLocation(groupLocation: GroupPlace, mayClear = true): Promise<GroupPlace | undefined> {
  const { placeConfig, hotPlaceConfig } = await runWithLoading(groupConfiguration);
  // Resetting is offered only if the caller allows it and there is a place to remove: for an empty
  // groupLocation show_reset is false even when mayClear is true.
  const chosen = await openPage('group_location_page', {
    groupHotPlace: hotPlaceConfig?.place ?? [],
    groupPlace: placeConfig?.place ?? [],
    groupLocation,
    show_reset: mayClear && placeText(groupLocation) !== '',
  });
  // The cast checks nothing at run time, so the page has to complete with a GroupPlace or with
  // undefined.
  return chosen as GroupPlace | undefined;
}

export async function openGroupLabelDialog(current: readonly string[]): Promise<readonly string[] | undefined> {
  // Without a labelConfig both limits are 0. The list then counts as full from the start, and
  // confirming gives back the current labels.
  const { maxSelect = 0, maxCharLength = 0 } = (await groupConfiguration()).labelConfig ?? {};
  const options = { most: maxSelect, longest: maxCharLength };
  return showSheet<readonly string[]>((sheet) => <Labels current={current} {...options} onDone={sheet.close} />, {
    title: lookupMessage('group_info_label'),
  });
}

interface LabelsProps {
  current: readonly string[];
  most: number;
  longest: number;
  onDone: (labels: readonly string[]) => void;
}

/**
 * Keeps two drafts, the labels and the text being written. The trimmed text and the fullness are
 * worked out again in each render, so add and the confirm button judge what is currently shown.
 */
function Labels({ current, most, longest, onDone }: LabelsProps) {
  const labels = useSignal(current);
  const text = useSignal('');
  const label = text.value.trim();
  const isFull = labels.value.length >= most;
  // Fullness is checked first, so a full list shows the toast even when the field is empty. A
  // label that is already there isn't added again, but the field is still cleared. This keeps
  // labels unique, which the chips rely on, as the label is their key and removal filters by it.
  function add() {
    if (isFull) return showToast(lookupMessage('group_label_input_dialog_up_toast', { n: most }));
    if (!label) return;
    if (!labels.value.includes(label)) labels.value = [...labels.value, label];
    text.value = '';
  }
  return (
    <div class="flex flex-col gap-4 p-4">
      <p class="text-ink-quiet text-xs">{lookupMessage('group_label_input_dialog_tip', { n: most })}</p>
      <TextField
        value={text}
        label={lookupMessage('group_info_label')}
        hint={lookupMessage('chat_group_create_group_hint')}
        maxLength={longest}
        counter
        onEnter={add}
        end={
          <button
            type="button"
            class={`pressable touch-target font-semibold text-sm ${label && !isFull ? 'text-accent' : 'text-ink-quiet'}`}
            onClick={add}
          >
            {lookupMessage('add')}
          </button>
        }
      />
      <h3 class="font-semibold text-sm">
        {lookupMessage('group_label_input_dialog_pre')} {labels.value.length}/{most}
      </h3>
      <div class="flex min-h-8 flex-wrap gap-2">
        {labels.value.map((each) => (
          <Chip
            key={each}
            selected
            onPress={() => {
              labels.value = labels.value.filter((other) => other !== each);
            }}
          >
            <span dir="auto">{each}</span>
            <Picture name="assets/my/icon_line_Close.webp" class="size-3" />
          </Chip>
        ))}
      </div>
      <CapsuleButton
        look="dark"
        wide
        onPress={() => {
          // What was written and not added is meant too.
          const isMeant = label && !isFull && !labels.value.includes(label);
          // With room for 3, the labels a and b and the written text ' c ' complete as a, b, c. If
          // a, b and c are already there, a written d is left out without a toast, and a written a
          // adds nothing.
          onDone(isMeant ? [...labels.value, label] : labels.value);
        }}
      >
        {lookupMessage('confirm')}
      </CapsuleButton>
    </div>
  );
}

/**
 * The order is that of the buttons, and the first entry is also the fallback for a current value
 * that isn't listed.
 */
const attributes = [
  {
    attribute: GroupAttribute.PUBLIC,
    icon: 'assets/group/ic_group_me_language.webp',
    meaning: 'chat_group_create_group_privacy_section_public_description',
    look: 'bg-accent/20 ring-2 ring-accent',
  },
  {
    attribute: GroupAttribute.PRIVATE,
    icon: 'assets/group/ic_group_lock.webp',
    meaning: 'chat_group_create_group_privacy_section_private_description',
    look: 'bg-violet/20 ring-2 ring-violet',
  },
] as const;

/** Whether all may find and join a group, or invited people alone. */
export const chooseAttribute = (current: GroupAttribute): Promise<GroupAttribute | undefined> =>
  showSheet<GroupAttribute>((sheet) => <Attributes current={current} onDone={sheet.close} />, {
    title: lookupMessage('chat_group_privacy_setting'),
  });

function Attributes({ current, onDone }: { current: GroupAttribute; onDone: (attribute: GroupAttribute) => void }) {
  // The signal holds an entry of the list itself and not a copy, because the buttons find the
  // chosen one by identity.
  const chosen = useSignal(attributes.find(({ attribute }) => attribute === current) ?? attributes[0]);
  return (
    <div class="flex flex-col gap-5 p-4">
      <div class="flex gap-4 *:flex-1">
        {attributes.map((choice) => {
          const isChosen = choice === chosen.value;
          return (
            <button
              key={choice.attribute}
              type="button"
              aria-pressed={isChosen}
              class={`pressable flex flex-col items-center gap-2 rounded-card p-5 font-semibold text-sm ${isChosen ? choice.look : 'bg-fill text-ink-quiet'}`}
              onClick={() => {
                chosen.value = choice;
              }}
            >
              <Picture name={choice.icon} class="size-8" />
              {attributeText(choice.attribute)}
            </button>
          );
        })}
      </div>
      <p class="text-balance text-center text-ink-quiet text-sm">{lookupMessage(chosen.value.meaning)}</p>
      <CapsuleButton look="dark" wide onPress={() => onDone(chosen.value.attribute)}>
        {lookupMessage('ok')}
      </CapsuleButton>
    </div>
  );
}
