/*
 * Runs a sheet in which one condition for joining unchecked is chosen and filled in. The sheet
 * works on a signal holding the current condition; tapping a kind sets it, and a further picker
 * supplies its place, power or ranks. Confirming hands back a setting made from that signal, while
 * resetting hands back one with the case 'none', so callers can tell a reset from leaving, which
 * gives undefined.
 */
import { create } from '@bufbuild/protobuf';
import { useSignal } from '@preact/signals';
import { lookupMessage } from '#l10n';
import {
  type AutoValidationSetting,
  AutoValidationSettingSchema,
  type GroupInfo,
  PositionValidationTypeSchema,
  PowerValidationTypeSchema,
  RankValidationTypeSchema,
} from '#proto/group/group_info_pb';
import { runWithLoading, showRequestError, showSheet } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { TapGuard } from '#ui/press/TapGuard';
import { chooseGroupLocation, type GroupPlace, placeText } from '../info/settings';
import { choosePower } from './choosePower';
import { chooseRanks } from './chooseRanks';
import { type Condition, type ConditionKind, ConditionValue, conditionName, kindsFor, loadRanks } from './conditions';

type Group = Pick<GroupInfo, 'groupTags'> & GroupPlace;

const settingOf = (validation: Condition) => create(AutoValidationSettingSchema, { validation });

/**
 * Functions rather than ready values, so each choice starts with a fresh message that can be
 * changed without touching an earlier one.
 */
const emptyConditions = {
  position: (): Condition => ({ case: 'position', value: create(PositionValidationTypeSchema) }),
  power: (): Condition => ({ case: 'power', value: create(PowerValidationTypeSchema) }),
  rank: (): Condition => ({ case: 'rank', value: create(RankValidationTypeSchema) }),
};
/**
 * Text keys shown under a chosen kind as long as nothing has been picked for it.
 */
const empties = {
  position: 'group_verify_condition_no_location',
  power: 'group_verify_condition_no_power',
  rank: 'group_verify_condition_no_rank',
} as const;

/**
 * Decides both whether choosing a kind opens its picker at once and whether the confirm button
 * works. No condition and the case 'none' count as incomplete.
 */
function isComplete(condition: Condition | undefined): boolean {
  switch (condition?.case) {
    case 'position':
      // Either one is enough: a known place by its id, or a place that has only a placeMark. A
      // fresh message has 0n and undefined and so fails.
      return condition.value.placeId !== 0n || condition.value.placeMark !== undefined;
    case 'power':
      // A fresh message has maxPower 0, which stands for not chosen yet.
      return condition.value.maxPower > 0;
    case 'rank':
      return condition.value.ranks.length > 0;
    default:
      return false;
  }
}

/** Lets somebody who looks after a group say who may join it without being checked. Gives nothing when they leave. */
export const chooseApproval = (group: Group, setting: AutoValidationSetting | undefined): Promise<AutoValidationSetting | undefined> =>
  showSheet<AutoValidationSetting>((sheet) => <Approval group={group} setting={setting} onDone={sheet.close} />, {
    title: lookupMessage('group_auto_approval_setting_dialog_title'),
  });

interface ApprovalProps {
  group: Group;
  setting: AutoValidationSetting | undefined;
  onDone: (setting: AutoValidationSetting) => void;
}

function Approval({ group, setting, onDone }: ApprovalProps) {
  // Starts from the saved condition. A saved 'none' matches none of the kinds on offer, so no row
  // is marked and confirming stays disabled until one is chosen.
  const condition = useSignal<Condition | undefined>(setting?.validation.case ? setting.validation : undefined);
  const kinds = kindsFor(group.groupTags);

  /** Opens what the condition is made of. Who leaves it without a choice keeps what was there. */
  async function ask(current: Condition) {
    // Errors from the pickers, including a failed loading of the ranks, end up here and are shown;
    // the sheet stays open.
    const next = await askFor(current).catch(showRequestError);
    if (next) condition.value = next;
  }

  function choose(kind: ConditionKind) {
    const current = condition.value;
    // Tapping the kind that is already chosen keeps its values; another kind starts empty, and
    // what was set for the former one is dropped.
    const next = current?.case === kind ? current : emptyConditions[kind]();
    // A newly chosen position is filled with the group's own place if that has a text to show,
    // which often spares the picker. The test against current protects a place that was chosen
    // before.
    if (next !== current && next.case === 'position' && placeText(group)) {
      const { placeId, placeName, placeMark } = group;
      next.value = create(PositionValidationTypeSchema, { placeId, placeName, placeMark });
    }
    // Stored before the picker opens, so the row is marked at once. Whoever then leaves the picker
    // still sees the kind chosen, with its text for nothing picked and confirming disabled.
    condition.value = next;
    // For example, a new power condition has maxPower 0 and opens its picker, while a position
    // taken over from the group with a placeId does not.
    if (!isComplete(next)) void ask(next);
  }

  return (
    <div class="flex flex-col gap-4 px-4 pb-4">
      <p class="text-balance text-center text-ink-quiet text-sm">{lookupMessage('group_auto_approval_setting_dialog_hint')}</p>
      <div>
        {kinds.map((kind) => {
          // Set for one kind at most; it marks the row and opens the line below it, where a tap
          // asks for the values again.
          const chosen = condition.value?.case === kind ? condition.value : undefined;
          return (
            <div key={kind}>
              <button
                type="button"
                aria-pressed={Boolean(chosen)}
                class="pressable flex min-h-13 w-full items-center justify-between text-start font-semibold text-sm"
                onClick={() => choose(kind)}
              >
                {conditionName(kind)}
                <Picture name={chosen ? 'assets/teammate/ic_choose_on.webp' : 'assets/teammate/ic_choose_off.webp'} class="size-4" />
              </button>
              {chosen && (
                <TapGuard
                  class="flex min-h-11 w-full items-center justify-between gap-4 rounded-card-small bg-fill px-3 text-ink-quiet text-xs"
                  onTap={() => ask(chosen)}
                >
                  <ConditionValue condition={chosen} empty={lookupMessage(empties[kind])} />
                  <Picture name="assets/ugc/ic_general_arrows_right2.webp" class="size-4 shrink-0" />
                </TapGuard>
              )}
            </div>
          );
        })}
      </div>
      <div class="flex gap-4 *:flex-1">
        <CapsuleButton
          look="quiet"
          onPress={() => onDone(create(AutoValidationSettingSchema, { validation: { case: 'none', value: {} } }))}
        >
          {lookupMessage('group_auto_approval_setting_dialog_button_reset')}
        </CapsuleButton>
        <CapsuleButton
          look="dark"
          disabled={!isComplete(condition.value)}
          onPress={() => condition.value && onDone(settingOf(condition.value))}
        >
          {lookupMessage('confirm')}
        </CapsuleButton>
      </div>
    </div>
  );
}

/**
 * Opens the picker that fits the case, starting from the present values, and builds a new
 * condition from the answer. The one passed in is not changed here, and a picker left without an
 * answer gives undefined, which ask ignores.
 */
async function askFor(condition: Condition): Promise<Condition | undefined> {
  switch (condition.case) {
    case 'position': {
      const place = await chooseGroupLocation(condition.value, false);
      return place && { case: 'position', value: create(PositionValidationTypeSchema, place) };
    }
    case 'power': {
      const range = await choosePower(condition.value);
      return range && { case: 'power', value: create(PowerValidationTypeSchema, range) };
    }
    case 'rank': {
      // The ranks have to be loaded before there is anything to choose from, so the loading
      // display comes first and the picker second.
      const chosen = await chooseRanks(await runWithLoading(loadRanks), condition.value.ranks);
      return chosen && { case: 'rank', value: create(RankValidationTypeSchema, { ranks: [...chosen] }) };
    }
  }
  // Reached by a case without a picker; the condition then stays as it is.
  return undefined;
}
