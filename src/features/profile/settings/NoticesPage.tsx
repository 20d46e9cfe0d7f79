/*
 * Lets the person choose which kinds of notices they want and by which ways these make themselves
 * felt. The page asks for the wanted kinds when it mounts and draws its rows from what `wantsKind`
 * answers. Some answers decide which rows exist at all: without `all` the single switch at the top
 * is left, and the rows for greetings and for inviters hang on the switch above them. A change of
 * kind goes through a promise whose failure is shown, while a way is set on the spot and mirrored
 * in a signal of its own row.
 */
import { useSignal } from '@preact/signals';
import type { ComponentChildren } from 'preact';
import { useEffect } from 'preact/hooks';
import type { PageProps } from '#core/pages';
import { friendsAloneInvite, loadInviters, setFriendsAloneInvite } from '#features/notices/inviters';
import { type Kind, loadWantedKinds, setWantsKind, setWantsWay, type Way, wantsKind, wantsWay } from '#features/notices/wanted';
import { reportDevice } from '#features/notices/whileClosed';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { askPermission } from '#platform/permissions';
import { mayAskForNotices } from '#platform/systemNotice';
import { ChoiceRow, SectionList, SwitchRow } from '#ui/lists/rows';
import { runWithLoading, showLocalizedToast, showRequestError } from '#ui/overlay';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { CapsuleButton } from '#ui/press/CapsuleButton';

/** What the person wants to hear of, and how. */
export default function NoticesPage(_: PageProps<'mySettingNotification'>) {
  // The empty list makes this run once for each mount. The page doesn't wait for it: rows are
  // drawn meanwhile from what `wantsKind` says, and a failed load is shown to the person. `void`
  // keeps the promise from being handed back where a cleanup function is expected.
  useEffect(() => void loadWantedKinds().catch(showRequestError), []);
  return (
    <div class="flex size-full flex-col bg-fill">
      <ThemedTopBar title={lookupMessage('my_notification_setting_title')} />
      <div class="min-h-0 flex-1 overflow-y-auto px-4 pt-4 pb-[max(24px,env(safe-area-inset-bottom))]">
        <SectionList class="overflow-hidden rounded-card">
          <KindSwitch kind="all" title="my_notification_setting_new_alerts" />
          {wantsKind('all') && <DeviceNotices />}
        </SectionList>
        {wantsKind('all') && (
          <>
            <Group title="my_notification_setting_group_title_type" hint="my_notification_setting_group_hint_type">
              <KindSwitch kind="strangers" title="my_notification_setting_stranger_alerts" />
              {wantsKind('strangers') && <KindSwitch kind="greetings" title="my_notification_setting_greeting_and_follow" />}
              <KindSwitch
                kind="interactions"
                title="my_notification_setting_interact_msg"
                caption="my_notification_setting_interact_msg_desc"
              />
              <KindSwitch kind="gameInvitations" title="my_setting_team_title" caption="my_setting_team_hint" />
              {wantsKind('gameInvitations') && <Inviters />}
            </Group>
            <Group title="my_notification_setting_group_title_from">
              <WaySwitch way="banner" title="my_notification_setting_in_app" caption="my_notification_setting_in_app_desc" />
              <WaySwitch way="sound" title="my_notification_setting_prompt_type_beep" />
              <WaySwitch way="vibration" title="my_notification_setting_prompt_type_shock" />
            </Group>
          </>
        )}
      </div>
    </div>
  );
}

/** Who looks elsewhere can be told by the device alone, and it asks the person first. */
function DeviceNotices() {
  // Only the first render's value is kept by `useSignal`, so `ask` has to read the state again
  // itself once the person has answered.
  const isUndecided = useSignal(mayAskForNotices());
  if (!isUndecided.value) return null;
  async function ask() {
    // The question must be answered before the state is read again. The row then goes away without
    // waiting for the report, which is made whatever the answer was; if that fails, a toast says
    // so and the answer stands.
    await askPermission('notifications');
    isUndecided.value = mayAskForNotices();
    await reportDevice().catch(() => showLocalizedToast('my_notification_setting_not_while_closed'));
  }
  return (
    <div class="flex min-h-14 items-center gap-3 px-4 py-2">
      <span class="flex-1 font-semibold text-sm">{lookupMessage('guide_open_notify_dialog_title')}</span>
      <CapsuleButton size="small" onPress={ask}>
        {lookupMessage('guide_open_notify_dialog_turn_on')}
      </CapsuleButton>
    </div>
  );
}

/**
 * Two rows stand for one boolean: true marks the first, false the second. Mounted only while game
 * invitations are wanted, so the load runs again whenever that switch is turned back on.
 */
function Inviters() {
  useEffect(() => void loadInviters().catch(showRequestError), []);
  const friendsOnly = friendsAloneInvite();
  // Compared with undefined and not just tested for falsehood, since false is a real choice that
  // has to be drawn.
  if (friendsOnly === undefined) return null;
  // The mark isn't moved here: it follows `friendsAloneInvite`, so this component holds no copy
  // that would have to be put back after a failure.
  const choose = (next: boolean) => runWithLoading(() => setFriendsAloneInvite(next)).catch(showRequestError);
  return (
    <div role="radiogroup" aria-label={lookupMessage('my_setting_team_title')}>
      <ChoiceRow title={lookupMessage('my_setting_team_friend')} chosen={friendsOnly} onChoose={() => choose(true)} />
      <ChoiceRow title={lookupMessage('my_setting_team_friend_and_focus')} chosen={!friendsOnly} onChoose={() => choose(false)} />
      <p class="px-4 pb-3 text-ink-quiet text-xs">{lookupMessage('my_setting_team_friend_hint')}</p>
    </div>
  );
}

interface GroupProps {
  title: PlainMessageKey;
  hint?: PlainMessageKey;
  children: ComponentChildren;
}

const Group = ({ title, hint, children }: GroupProps) => (
  <section class="pt-8">
    <h2 class="px-4 pb-2 text-ink-quiet text-xs">{lookupMessage(title)}</h2>
    <SectionList class="overflow-hidden rounded-card">{children}</SectionList>
    {hint && <p class="px-4 pt-2 text-ink-quiet text-xs">{lookupMessage(hint)}</p>}
  </section>
);

/**
 * Rows take message keys, not texts, and look them up when they are drawn.
 */
interface RowProps {
  title: PlainMessageKey;
  caption?: PlainMessageKey;
}

const KindSwitch = ({ kind, title, caption }: RowProps & { kind: Kind }) => (
  <SwitchRow
    title={lookupMessage(title)}
    caption={caption && lookupMessage(caption)}
    checked={wantsKind(kind)}
    onChange={(wanted) => setWantsKind(kind, wanted).catch(showRequestError)}
  />
);

/**
 * Unlike `KindSwitch`, which reads its state anew at each render, this one keeps a copy from its
 * first render.
 */
function WaySwitch({ way, title, caption }: RowProps & { way: Way }) {
  const isWanted = useSignal(wantsWay(way));
  return (
    <SwitchRow
      title={lookupMessage(title)}
      caption={caption && lookupMessage(caption)}
      checked={isWanted.value}
      onChange={(wanted) => {
        // Both lines are needed: the first keeps the choice, the second redraws the switch, which
        // looks at the copy alone.
        setWantsWay(way, wanted);
        isWanted.value = wanted;
      }}
    />
  );
}
