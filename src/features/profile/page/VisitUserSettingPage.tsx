/*
 * Lists the actions open to the viewer for one person, with rows that depend on the current
 * relation. Following and the bond are read from shared contact data, whereas the block state is
 * asked for once on mounting and kept in the page. Unfollowing and blocking go through a
 * confirmation and then close the page, so the local block state needn't be updated afterwards.
 * Given a group, the page puts the member settings above these rows.
 */
import { useSignal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import { logWarn } from '#core/log';
import { openPage, type PageProps } from '#core/pages';
import { areSanctionsShown } from '#core/sanctions';
import { endRelation, relationName } from '#features/chat/relations';
import { contactOf, isFollowing, unfollowUser } from '#features/contacts';
import { hasBlocked, setBlocked } from '#features/contacts/blocking';
import { bondWith } from '#features/contacts/bonds';
import { MemberSettings } from '#features/groups/members/MemberSettings';
import { lookupMessage } from '#l10n';
import { openOutside } from '#platform/openOutside';
import { SectionList, SettingRow } from '#ui/lists/rows';
import { runWithLoading, showLocalizedToast, showRequestError, showTwoButtonDialog } from '#ui/overlay';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';

/** What one can do about another person: part with them, no longer follow them, block them, report them. */
export default function VisitUserSettingPage({ parameters: { uid = 0n, name = '', groupId }, page }: PageProps<'visitUserSetting'>) {
  // Starts as false, so the row offers blocking until the answer arrives.
  const isBlocked = useSignal(false);
  useEffect(() => {
    // The second handler takes the failure: it is logged, and the page goes on as if the person
    // weren't blocked.
    hasBlocked(uid).then(
      (blocked) => {
        isBlocked.value = blocked;
      },
      (error) => logWarn('profile', 'not known whether somebody is blocked', error),
    );
  }, []);
  // Without a bond the row for ending it is left out; with one, its type supplies both the row's
  // value and the argument for endRelation.
  const bond = bondWith(uid);
  const follows = isFollowing(contactOf(uid).value?.relation ?? 0);

  async function unfollow() {
    if (!(await showTwoButtonDialog({ message: lookupMessage('my_cancel_attention_hint') }))) return;
    // Not awaited: the page closes at once, and an error is shown wherever the user is by then.
    unfollowUser(uid).catch(showRequestError);
    page.close();
  }

  async function block() {
    const sure = await showTwoButtonDialog({
      title: lookupMessage('my_join_black_title'),
      message: lookupMessage('my_join_black_hint'),
      danger: true,
    });
    // Cancelling changes nothing and leaves the page open.
    if (sure) await changeBlock(true);
  }
  async function unblock() {
    const sure = await showTwoButtonDialog({
      title: lookupMessage('my_remove_blacklist'),
      message: lookupMessage('my_remove_onfirm'),
    });
    if (sure) await changeBlock(false);
  }
  async function changeBlock(blocked: boolean) {
    // A rejected request becomes false, so failing takes the same path as a falsy result: the
    // matching failure toast, then the page closes. Both directions share this method and differ
    // only in their texts.
    const done = await runWithLoading(() => setBlocked(uid, blocked)).catch(() => false);
    if (blocked) showLocalizedToast(done ? 'my_block_success' : 'my_block_fail');
    else showLocalizedToast(done ? 'my_block_remove_success' : 'my_block_remove_fail');
    page.close();
  }

  // The ternary gives null for a missing group or one of 0n, where && would hand the 0n itself on
  // as a child. The unfollow row also goes away while the person is blocked, and the block row
  // takes its title and its handler from the same signal, so they change together.
  return (
    <div class="flex size-full flex-col bg-fill">
      <ThemedTopBar title={lookupMessage('visit_user_setting_setting')} />
      <div class="min-h-0 flex-1 overflow-y-auto pb-[max(24px,env(safe-area-inset-bottom))]">
        {groupId ? <MemberSettings groupId={groupId} uid={uid} onRemoved={() => page.close()} /> : null}
        <h2 class="px-4.5 pt-4 pb-2 text-ink-quiet text-xs">{lookupMessage('visit_user_setting_personal')}</h2>
        <SectionList class="mx-4 overflow-hidden rounded-card-small">
          {follows && !isBlocked.value && <SettingRow title={lookupMessage('my_cancel_attention')} onTap={unfollow} />}
          {bond && (
            <SettingRow
              title={lookupMessage('relationship_break_up')}
              value={relationName(bond.type)}
              onTap={() => endRelation(uid, name, bond.type).catch(showRequestError)}
            />
          )}
          <SettingRow
            title={lookupMessage(isBlocked.value ? 'my_remove_blacklist' : 'my_join_black')}
            onTap={isBlocked.value ? unblock : block}
          />
          <SettingRow title={lookupMessage('my_report')} onTap={() => void openPage('myReport', { targetId: uid, reportType: 'user' })} />
          {areSanctionsShown() && (
            <SettingRow
              title={lookupMessage('am_fix_translation_222')}
              onTap={() => void openOutside(`${location.origin}/sanctions/user/${uid}`)}
            />
          )}
        </SectionList>
      </div>
    </div>
  );
}
