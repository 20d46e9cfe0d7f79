import { useSignal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import { openPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { lookupMessage } from '#l10n';
import type { PlaceMark } from '#proto/core/place_pb';
import type { Tag } from '#proto/core/tags/tag_pb';
import { JoinRefuseReason, type JoinSource } from '#proto/group/applications_pb';
import { InviteSource, JoinStatus } from '#proto/group/enums_pb';
import { Group } from '#proto/group/group_pb';
import { runWithLoading, showAppDialog, showLocalizedToast, showRequestError, showTwoButtonDialog } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { createLocator } from '#ui/write/locator';
import { TextField } from '#ui/write/TextField';
import { type Condition, ConditionValue, conditionName, GAME, loadRanks } from '../approval/conditions';
import { fetchGroupInfo } from '../groups';
import { placeMarkOf } from '../placeMark';
import { tellAboutFamily } from '../tellAboutFamily';

type Source = Partial<Pick<JoinSource, 'inviteSource' | 'inviteId'>>;

/**
 * The one way into a group. One that checks who comes asks the person for a reason, unless they meet its condition.
 * Gives how it stands now, or nothing when the person has changed their mind or was refused.
 */
export async function joinGroup(groupId: bigint, joinSource: Source = {}): Promise<JoinStatus | undefined> {
  const invitation = joinSource.inviteSource === InviteSource.INVITE_SOURCE_DEEP_LINK ? joinSource.inviteId : undefined;
  const ask = (more: { joinReason?: string; location?: PlaceMark } = {}) =>
    unaryCall(Group.method.joinGroupWithValidation, { groupId, joinSource, needJoinReason: true, ...more });
  try {
    let answer = await runWithLoading(ask);
    const lacks = (reason: JoinRefuseReason) => answer.joinStatus === JoinStatus.JOIN_REFUSE && answer.refuseReason === reason;
    if (lacks(JoinRefuseReason.REFUSE_IP_POSITION_NOT_MATCH)) {
      const found = await createLocator().locate();
      if (found) answer = await ask({ location: placeMarkOf(found) });
    } else if (lacks(JoinRefuseReason.REFUSE_NO_GAME_CARD)) {
      const { editCardOf } = await import('#features/profile/gameCards/editGameCard');
      if (await editCardOf(GAME)) answer = await runWithLoading(ask);
    } else if (lacks(JoinRefuseReason.REFUSE_NO_AI_CERT)) {
      if ((await offerCheck()) && (await openPage('gameORCGuide', { source: 'group' }))) answer = await runWithLoading(ask);
    }
    if (answer.joinStatus === JoinStatus.JOIN_REFUSE) {
      const isAsked = answer.refuseReason !== JoinRefuseReason.REFUSE_DEFAULT;
      const condition = isAsked ? (await fetchGroupInfo(groupId, invitation)).autoValidationSetting?.validation : undefined;
      const joinReason = await askForReason(condition?.case ? condition : undefined);
      if (!joinReason) return undefined;
      answer = await ask({ joinReason });
    }
    const info = await fetchGroupInfo(groupId, invitation);
    if (info.isFamily) void tellAboutFamily(info, answer.joinStatus);
    else if (answer.joinStatus === JoinStatus.JOIN_VALIDATION) showLocalizedToast('join_group_status_validation');
    return answer.joinStatus;
  } catch (error) {
    showRequestError(error);
    return undefined;
  }
}

/** Tells who hasn't shown how strong they are that this opens the group. */
const offerCheck = () =>
  showTwoButtonDialog({
    title: lookupMessage('group_verify_no_power_dialog_title'),
    message: <Picture name="assets/group/pop_power.webp" class="mx-auto w-61.75 max-w-full rounded-card-small" />,
    confirmLabel: lookupMessage('group_verify_no_power_dialog_go_orc'),
  });

const LONGEST_REASON = 90;

const askForReason = (unmet: Condition | undefined) =>
  showAppDialog<string>((dialog) => <ReasonForm unmet={unmet} onDone={dialog.close} />, {
    name: 'JoinApplicationDialog',
    label: lookupMessage('group_verify_dialog_title_normal'),
  });

const hints = {
  position: 'group_verify_dialog_hint_position',
  power: 'group_verify_dialog_hint_power',
  rank: 'group_verify_dialog_hint_rank',
} as const;

interface ReasonFormProps {
  /** What would have opened the group at once, had the person met it */
  unmet: Condition | undefined;
  /** Nothing means that the person doesn't apply. */
  onDone: (reason?: string) => void;
}

function ReasonForm({ unmet, onDone }: ReasonFormProps) {
  const reason = useSignal('');
  const ranks = useSignal<readonly Tag[]>([]);
  const kind = unmet?.case === 'none' ? undefined : unmet?.case;
  useEffect(() => {
    if (kind !== 'rank') return;
    loadRanks().then((loaded) => {
      ranks.value = loaded;
    }, showRequestError);
  }, [kind]);
  const title = lookupMessage(kind ? 'group_verify_dialog_title_auto_verify' : 'group_verify_dialog_title_normal');
  return (
    <div class="flex w-80 max-w-[calc(100cqw-64px)] flex-col gap-5 rounded-sheet bg-surface p-6">
      <h2 class="text-balance text-center font-bold text-base">{title}</h2>
      {unmet && kind && (
        <div class="flex flex-col gap-2 text-center">
          <p class="flex flex-wrap items-center justify-center gap-1 font-semibold text-base">
            {conditionName(kind)}: <ConditionValue condition={unmet} ranks={ranks.value} />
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
        <CapsuleButton
          look="dark"
          onPress={() => (reason.value ? onDone(reason.value) : showLocalizedToast('group_verify_dialog_toast_application_empty'))}
        >
          {lookupMessage('group_verify_dialog_button_apply')}
        </CapsuleButton>
      </div>
    </div>
  );
}
