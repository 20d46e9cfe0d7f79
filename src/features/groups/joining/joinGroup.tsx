import { useSignal } from '@preact/signals';
import { openPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { lookupMessage } from '#l10n';
import type { PlaceMark } from '#proto/core/place_pb';
import { type JoinGroupResp, JoinRefuseReason, type JoinSource } from '#proto/group/applications_pb';
import { InviteSource, JoinStatus } from '#proto/group/enums_pb';
import type { AutoValidationSetting } from '#proto/group/group_info_pb';
import { Group } from '#proto/group/group_pb';
import { runWithLoading, showAppDialog, showLocalizedToast, showRequestError, showTwoButtonDialog } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { createLocator } from '#ui/write/locator';
import { TextField } from '#ui/write/TextField';
import { type Condition, ConditionValue, conditionName, GAME } from '../approval/conditions';
import { fetchGroupInfo } from '../groups';
import { placeMarkOf } from '../placeMark';
import { tellAboutFamily } from '../tellAboutFamily';

type Source = Partial<Pick<JoinSource, 'inviteSource' | 'inviteId'>>;
type Ask = (more?: { joinReason?: string; location?: PlaceMark }) => Promise<JoinGroupResp>;

/**
 * The one way into a group. One that checks who comes asks the person for a reason, unless they meet its condition.
 * Gives how it stands now, or nothing when the person has changed their mind or was refused.
 */
export async function joinGroup(groupId: bigint, joinSource: Source = {}): Promise<JoinStatus | undefined> {
  const invitation = joinSource.inviteSource === InviteSource.INVITE_SOURCE_DEEP_LINK ? joinSource.inviteId : undefined;
  const ask: Ask = (more = {}) => unaryCall(Group.method.joinGroupWithValidation, { groupId, joinSource, needJoinReason: true, ...more });
  try {
    const first = await runWithLoading(ask);
    const conditionOf = async () => (await fetchGroupInfo(groupId, invitation)).autoValidationSetting?.validation;
    let answer = (await meetCondition(first, ask, conditionOf)) ?? first;
    if (answer.joinStatus === JoinStatus.JOIN_REFUSE) {
      const isAsked = answer.refuseReason !== JoinRefuseReason.REFUSE_DEFAULT;
      const condition = isAsked ? await conditionOf() : undefined;
      const applied = await applyWithReason(ask, condition?.case ? condition : undefined);
      if (!applied) return undefined;
      answer = applied;
    }
    const info = await fetchGroupInfo(groupId, invitation).catch(() => undefined); // they are in, or have asked, all the same
    if (info?.isFamily) void tellAboutFamily(info, answer.joinStatus);
    else if (answer.joinStatus === JoinStatus.JOIN_VALIDATION) showLocalizedToast('join_group_status_validation');
    return answer.joinStatus;
  } catch (error) {
    showRequestError(error);
    return undefined;
  }
}

/** Some groups take in at once who shows where they are, or how they play. Gives nothing when the person doesn't. */
async function meetCondition(
  { joinStatus, refuseReason }: JoinGroupResp,
  ask: Ask,
  conditionOf: () => Promise<AutoValidationSetting['validation'] | undefined>,
) {
  if (joinStatus !== JoinStatus.JOIN_REFUSE) return undefined;
  switch (refuseReason) {
    case JoinRefuseReason.REFUSE_IP_POSITION_NOT_MATCH: {
      const found = await createLocator().locate();
      return found && ask({ location: placeMarkOf(found) });
    }
    case JoinRefuseReason.REFUSE_NO_GAME_CARD: {
      const condition = await conditionOf();
      if (condition?.case && !(await offerCard(condition))) return undefined;
      const { editCardOf } = await import('#features/profile/gameCards/editGameCard');
      return (await editCardOf(GAME)) ? runWithLoading(ask) : undefined;
    }
    case JoinRefuseReason.REFUSE_NO_AI_CERT:
      return (await offerCheck()) && (await openPage('gameORCGuide', { source: 'group' })) ? runWithLoading(ask) : undefined;
    default:
      return undefined;
  }
}

/** Tells who hasn't said how they play which ranks the group takes in at once. */
const offerCard = (condition: Condition) =>
  showTwoButtonDialog({
    title: lookupMessage('group_verify_dialog_title_auto_verify'),
    message: (
      <span class="flex flex-wrap items-center justify-center gap-1">
        {conditionName(condition.case)}: <ConditionValue condition={condition} />
      </span>
    ),
    confirmLabel: lookupMessage('my_add_game_card'),
  });

/** Tells who hasn't shown how strong they are that this opens the group. */
const offerCheck = () =>
  showTwoButtonDialog({
    title: lookupMessage('group_verify_no_power_dialog_title'),
    message: <Picture name="assets/group/pop_power.webp" class="mx-auto w-61.75 max-w-full rounded-card-small" />,
    confirmLabel: lookupMessage('group_verify_no_power_dialog_go_orc'),
  });

const LONGEST_REASON = 90;

/** Asks the person why they want to join, and stays open until that has arrived. Gives nothing when they change their mind before they send it. */
async function applyWithReason(ask: Ask, unmet: Condition | undefined): Promise<JoinGroupResp | undefined> {
  let sent: Promise<JoinGroupResp> | undefined;
  const send: Ask = (more) => {
    sent = ask(more);
    return sent;
  };
  const answer = await showAppDialog<JoinGroupResp>((dialog) => <ReasonForm ask={send} unmet={unmet} onDone={dialog.close} />, {
    name: 'JoinApplicationDialog',
    label: lookupMessage('group_verify_dialog_title_normal'),
  });
  return answer ?? sent?.catch(() => undefined); // the form has told why it failed
}

const hints = {
  position: 'group_verify_dialog_hint_position',
  power: 'group_verify_dialog_hint_power',
  rank: 'group_verify_dialog_hint_rank',
} as const;

interface ReasonFormProps {
  ask: Ask;
  /** What would have opened the group at once, had the person met it */
  unmet: Condition | undefined;
  /** Nothing means that the person doesn't apply. */
  onDone: (answer?: JoinGroupResp) => void;
}

function ReasonForm({ ask, unmet, onDone }: ReasonFormProps) {
  const reason = useSignal('');
  const kind = unmet?.case === 'none' ? undefined : unmet?.case;
  async function apply() {
    const joinReason = reason.value.trim();
    if (joinReason) onDone(await ask({ joinReason }));
    else showLocalizedToast('group_verify_dialog_toast_application_empty');
  }
  const title = lookupMessage(kind ? 'group_verify_dialog_title_auto_verify' : 'group_verify_dialog_title_normal');
  return (
    <div class="flex w-80 max-w-[calc(100cqw-64px)] flex-col gap-5 rounded-sheet bg-surface p-6">
      <h2 class="text-balance text-center font-bold text-base">{title}</h2>
      {unmet && kind && (
        <div class="flex flex-col gap-2 text-center">
          <p class="flex flex-wrap items-center justify-center gap-1 font-semibold text-base">
            {conditionName(kind)}: <ConditionValue condition={unmet} />
          </p>
          <p class="text-ink-quiet text-xs">{lookupMessage(hints[kind])}</p>
        </div>
      )}
      <TextField
        value={reason}
        label={lookupMessage('group_verify_dialog_title_normal')}
        hint={lookupMessage('group_verify_dialog_input_hint')}
        lines={4}
        maxLength={LONGEST_REASON}
      />
      <div class="flex gap-4 *:flex-1">
        <CapsuleButton look="quiet" onPress={() => onDone()}>
          {lookupMessage('cancel')}
        </CapsuleButton>
        <CapsuleButton look="dark" onPress={apply}>
          {lookupMessage('group_verify_dialog_button_apply')}
        </CapsuleButton>
      </div>
    </div>
  );
}
