import { useSignal } from '@preact/signals';
import { lookupMessage } from '#l10n';
import type { MemberRole } from '#proto/group/enums_pb';
import { CapsuleButton } from '#ui/CapsuleButton';
import { showSheet } from '#ui/overlay';
import type { GroupModel } from '../group';
import { PeoplePicker } from './PeoplePicker';

interface PickOptions {
  title: string;
  /** Whose names are offered */
  role: MemberRole;
  max?: number | undefined;
  /** Told when one more than `max` is tapped */
  onLimit: () => void;
}

/** Lets the person choose members of one kind. Gives their ids, or nothing when they leave. */
export const pickMembers = (group: GroupModel, { title, ...options }: PickOptions): Promise<bigint[] | undefined> =>
  showSheet<bigint[]>((sheet) => <MemberPicker group={group} {...options} onDone={sheet.close} />, { title, height: 640 });

function MemberPicker({
  group,
  role,
  max,
  onLimit,
  onDone,
}: Omit<PickOptions, 'title'> & { group: GroupModel; onDone: (uids: bigint[]) => void }) {
  const chosen = useSignal<readonly bigint[]>([]);
  const people = group.members.items.value.flatMap(({ userInfo, role: had }) => (userInfo && had === role ? userInfo : []));
  return (
    <div class="flex h-full flex-col">
      <PeoplePicker
        people={people}
        chosen={chosen}
        max={max}
        onLimit={onLimit}
        empty={lookupMessage('group_member_empty')}
        onEnd={group.members.more.value === 'ready' ? group.members.loadMore : undefined}
      />
      <CapsuleButton look="dark" class="m-4 shrink-0" disabled={!chosen.value.length} onPress={() => onDone([...chosen.value])}>
        {lookupMessage('ok')}
      </CapsuleButton>
    </div>
  );
}
