/*
 * Puts the page for opening a room together from one or two tabs. The person's own room comes
 * first; the agency's rooms join once a quiet request has confirmed an agency. The first tab shows
 * the room the person is in, if there is one, and otherwise a form. Both draw on one form object,
 * which loads at once and carries the input through to publishing.
 */
import { useSignal } from '@preact/signals';
import { useMemo } from 'preact/hooks';
import type { PageProps } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { currentRoom } from '#features/room';
import { lookupMessage } from '#l10n';
import { Anchor } from '#proto/misc_v2/misc_v2_pb';
import { LoadingView, NetworkErrorView } from '#ui/lists/StatePlaceholder';
import { showToast } from '#ui/overlay';
import { BadgeTabBar } from '#ui/pages/BadgeTabBar';
import { BadgeTabPageView } from '#ui/pages/BadgeTabPageView';
import { createTabController } from '#ui/pages/tabs';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { TextField } from '#ui/write/TextField';
import { AgencyRoomList } from './AgencyRoomList';
import { ChoiceSets } from './ChoiceSets';
import { CurrentRoomCard } from './CurrentRoomCard';
import { createRoomForm, LONGEST_NAME, type RoomForm } from './form';
import { choosePrivacy, privacyTexts } from './privacySheet';
import { pickRoomType, RoomTypeGrid } from './RoomTypes';
import { SectionHeaderRow } from './SectionHeaderRow';

const WARNING_MS = 5000;
/**
 * The place of the agency's entry in the views below, and the value of tab_index that asks for it.
 * Both must change together if the order of the views does.
 */
const AGENCY_TAB = 1;

/** An own room in a few seconds: all is filled in, "Start" is enough. Who works with an agency finds its rooms beside. */
export default function CreateRoomPage({ parameters, page }: PageProps<'createRoomAndPost'>) {
  const hasAgency = useSignal(false);
  const tabs = useMemo(createTabController, []);
  // Sent once, during the first render. If it fails, hasAgency stays false and the page goes on
  // with the single tab.
  useMemo(() => {
    unaryCall(Anchor.method.clanInfo, {}, { silent: true }).then(
      ({ id }) => {
        // The id is a bigint, and 0n means no agency.
        hasAgency.value = id > 0n;
        // Selected only after the answer, since before it there is no second page to go to,
        // whatever the parameters ask for.
        if (id && parameters.tab_index === AGENCY_TAB) tabs.select(AGENCY_TAB);
      },
      () => {},
    );
  }, []);
  // Built anew at each render, so the second entry appears as soon as hasAgency turns true. Tab
  // bar and page view both take their entries from here, which keeps labels and pages in the same
  // order.
  const views = [
    { label: lookupMessage('search_room'), view: () => <OwnRoom onDone={page.close} /> },
    ...(hasAgency.value ? [{ label: lookupMessage('clan_channel_list_tab'), view: () => <AgencyRoomList /> }] : []),
  ];
  return (
    <div class="flex size-full flex-col bg-surface">
      <header class="relative flex min-h-14 shrink-0 items-center justify-center px-14 pt-[env(safe-area-inset-top)]">
        <BadgeTabBar controller={tabs} label={lookupMessage('home_create_room')} tabs={views} />
        <CompactIconButton label={lookupMessage('close')} class="absolute! inset-e-4 size-8" onPress={() => page.close()}>
          <Picture name="assets/group/ic_group_general_close.webp" class="size-6" />
        </CompactIconButton>
      </header>
      <BadgeTabPageView controller={tabs} pages={views.map(({ view }) => view)} />
    </div>
  );
}

function OwnRoom({ onDone }: { onDone: () => void }) {
  // Made here, above the choice between card and form, so that the card can look up its kind in
  // the loaded sets and the form has a head start when the person asks for another room.
  const form = useMemo(createRoomForm, []);
  // Turns true by the card's second button and has no way back while this view lives; the form
  // then shows although a room is still open.
  const wantsAnother = useSignal(false);
  // Read by value, so that the view changes over by itself when the person enters or leaves a
  // room.
  const room = currentRoom.value;
  // The empty catch just keeps the rejection from going unhandled; what the person sees of a
  // failure comes from the form's state, with a way to try again.
  useMemo(() => void form.load().catch(() => {}), []);
  return (
    <div class="flex size-full flex-col">
      {room && !wantsAnother.value ? (
        <CurrentRoomCard
          room={room}
          kind={form.sets.value.flatMap((set) => set.tabList).find(({ tabId }) => tabId === room.info.tabId.value)}
          onEnter={onDone}
          onRecreate={() => {
            wantsAnother.value = true;
          }}
        />
      ) : (
        <CreateRoomForm form={form} onDone={onDone} />
      )}
    </div>
  );
}

/**
 * Nothing can be edited until the form has loaded, as its fields would have no choices to offer
 * yet.
 */
function CreateRoomForm({ form, onDone }: { form: RoomForm; onDone: () => void }) {
  if (form.state.value === 'failed') return <NetworkErrorView error={form.failure.value} class="my-auto" onRetry={form.load} />;
  if (form.state.value === 'loading') return <LoadingView class="my-auto" />;

  async function start() {
    // Comes before publishing: any missing choice stops the start. Two missing choices give one
    // message of two lines, which stays for five seconds.
    const missing = await form.missingChoices();
    if (missing.length) return showToast(missing.map((key) => lookupMessage(key)).join('\n'), { ms: WARNING_MS });
    // Closing the page is handed to publish as a callback rather than done here, so the form
    // decides when it is finished.
    await form.publish(onDone);
  }

  return (
    <>
      <div class="min-h-0 flex-1 overflow-y-auto pb-6">
        <div class="px-4 pt-2">
          <TextField
            value={form.name}
            label={lookupMessage('home_create_room_name')}
            showLabel
            maxLength={LONGEST_NAME}
            counter
            end={
              <CompactIconButton label={lookupMessage('home_create_room_name')} class="size-8" onPress={form.suggestName}>
                <Picture name="assets/home/refresh.webp" class="size-5 text-ink-quiet" />
              </CompactIconButton>
            }
          />
        </div>
        <SectionHeaderRow title={lookupMessage('home_create_room_type')} onTap={() => pickRoomType(form)} />
        <RoomTypeGrid tabs={form.row.value} chosen={form.tabId.value} onPick={form.pickTab} />
        <SectionHeaderRow title={lookupMessage('home_create_privacy')} onTap={() => choosePrivacy(form)}>
          {lookupMessage(privacyTexts[form.privacy.value])}
        </SectionHeaderRow>
        <ChoiceSets choices={form.choices} />
      </div>
      <div class="shrink-0 px-6 pt-3 pb-[calc(env(safe-area-inset-bottom)+16px)]">
        <CapsuleButton wide onPress={start}>
          {lookupMessage('playmate_register_info_start')}
        </CapsuleButton>
      </div>
    </>
  );
}
