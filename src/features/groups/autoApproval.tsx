/*
 * Shows a settings row with the ranks whose players join a group unchecked, and lets somebody
 * change them in a sheet. The row appears only for a group about the game, once its ranks have
 * loaded. A tap opens the sheet with the ranks of the current setting, and what comes back is
 * turned into a new setting for `onChange`. The row keeps no choice of its own: it shows what
 * `setting` says.
 */
import { create } from '@bufbuild/protobuf';
import { useSignal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import { logWarn } from '#core/log';
import { unaryCall } from '#core/rpc';
import { lookupMessage } from '#l10n';
import type { Tag } from '#proto/core/tags/tag_pb';
import { type AutoValidationSetting, AutoValidationSettingSchema, type GroupTag } from '#proto/group/group_info_pb';
import { Profile } from '#proto/profile/profile_pb';
import { CapsuleButton } from '#ui/CapsuleButton';
import { Chip } from '#ui/chips';
import { showSheet } from '#ui/overlay';
import { SettingRow } from '#ui/rows';

const GAME = 'mobile_legends';
/** The chosen ranks lie within so many that follow each other. */
const WIDEST = 3;

/**
 * Gives an empty list when the answer has no rank section. The order of the list matters, since
 * the sheet measures distance between ranks by their place in it.
 */
async function loadRanks(): Promise<readonly Tag[]> {
  const { tagCollection } = await unaryCall(Profile.method.getMyTags, { collectionId: GAME });
  return tagCollection?.sections.find(({ id }) => id === 'rank')?.tagsSelectorInput?.tags ?? [];
}

interface AutoApprovalRowProps {
  /** What the group is about: only players of the game have a rank in it. */
  topics: readonly GroupTag[];
  setting: AutoValidationSetting | undefined;
  onChange: (setting: AutoValidationSetting) => unknown;
}

/** Who joins a group without being checked: players of some ranks. */
export function AutoApprovalRow({ topics, setting, onChange }: AutoApprovalRowProps) {
  const ranks = useSignal<readonly Tag[]>([]);
  const isAboutGame = topics.some(({ gameId }) => gameId === GAME);
  // Depends on the boolean and not on `topics`, so a new array with the same meaning loads nothing
  // again. After a failure `ranks` stays empty and the row stays hidden.
  useEffect(() => {
    if (!isAboutGame) return;
    loadRanks().then(
      (loaded) => {
        ranks.value = loaded;
      },
      (error) => logWarn('group_im', 'the ranks are not known', error),
    );
  }, [isAboutGame]);
  if (!isAboutGame || !ranks.value.length) return null;

  const chosen = (setting?.validation?.case === 'rank' && setting.validation.value.ranks) || [];
  // Names follow the order of the loaded ranks, not that of the setting, and ids without a loaded
  // rank are left out.
  const names = ranks.value.filter(({ id }) => chosen.includes(id)).map(({ localizedName }) => localizedName);
  async function choose() {
    const next = await showSheet<readonly string[]>((sheet) => <Ranks all={ranks.value} chosen={chosen} onDone={sheet.close} />, {
      title: lookupMessage('group_auto_approval_setting_dialog_title'),
    });
    // Leaving the sheet gives undefined and changes nothing. The reset button gives an empty list,
    // which is truthy, so it gets past here and becomes the case 'none'.
    if (!next) return;
    await onChange(
      create(AutoValidationSettingSchema, {
        validation: next.length ? { case: 'rank', value: { ranks: [...next] } } : { case: 'none', value: {} },
      }),
    );
  }
  return (
    <SettingRow
      title={lookupMessage('group_auto_approval_setting')}
      value={names.join(', ') || lookupMessage('group_verify_condition_no_rank')}
      onTap={choose}
    />
  );
}

interface RanksProps {
  all: readonly Tag[];
  chosen: readonly string[];
  onDone: (ranks: readonly string[]) => void;
}

function Ranks({ all, chosen: before, onDone }: RanksProps) {
  const chosen = useSignal(before);
  // Places of the chosen ranks in `all`, in ascending order whatever the order of the taps, so
  // confirming hands over the ids in that order too.
  const places = all.flatMap(({ id }, place) => (chosen.value.includes(id) ? place : []));
  // With places 2 and 3 chosen, 4 fits because 4 - 2 is 2, but 5 does not because 5 - 2 is 3.
  // Including `place` itself keeps the result finite when nothing is chosen.
  const fits = (place: number) => Math.max(...places, place) - Math.min(...places, place) < WIDEST;
  function toggle(id: string) {
    // Sets a new array instead of changing the old one, since a signal only notifies when its
    // value is replaced.
    chosen.value = chosen.value.includes(id) ? chosen.value.filter((other) => other !== id) : [...chosen.value, id];
  }
  return (
    <div class="flex flex-col gap-6 p-4">
      <p class="text-center text-ink-quiet text-sm">{lookupMessage('group_verify_set_rank_hint')}</p>
      <div class="flex flex-wrap gap-x-2 gap-y-3">
        {all.map(({ id, localizedName }, place) => (
          <Chip key={id} selected={chosen.value.includes(id)} disabled={!fits(place)} onPress={() => toggle(id)}>
            {localizedName}
          </Chip>
        ))}
      </div>
      <div class="flex gap-4">
        <CapsuleButton look="quiet" class="flex-1" onPress={() => onDone([])}>
          {lookupMessage('group_auto_approval_setting_dialog_button_reset')}
        </CapsuleButton>
        <CapsuleButton look="dark" class="flex-1" disabled={!places.length} onPress={() => onDone(places.map((place) => all[place]!.id))}>
          {lookupMessage('group_verify_dialog_button_confirm')}
        </CapsuleButton>
      </div>
    </div>
  );
}
