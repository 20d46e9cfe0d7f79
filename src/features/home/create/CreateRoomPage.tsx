import { useSignal } from '@preact/signals';
import { useMemo } from 'preact/hooks';
import type { PageProps } from '#core/pages';
import { currentRoom } from '#features/room';
import { lookupMessage } from '#l10n';
import { CapsuleButton } from '#ui/CapsuleButton';
import { CompactIconButton } from '#ui/CompactIconButton';
import { showToast } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { LoadingView, NetworkErrorView } from '#ui/StatePlaceholder';
import { TextField } from '#ui/TextField';
import { ThemedTopBar } from '#ui/ThemedTopBar';
import { ChoiceSets } from './ChoiceSets';
import { CurrentRoomCard } from './CurrentRoomCard';
import { createRoomForm, LONGEST_NAME, type RoomForm } from './form';
import { choosePrivacy, privacyTexts } from './privacySheet';
import { pickRoomType, RoomTypeGrid } from './RoomTypes';
import { SectionHeaderRow } from './SectionHeaderRow';

const WARNING_MS = 5000;

/** An own room in a few seconds: all is filled in, "Start" is enough. */
export default function CreateRoomPage({ page }: PageProps<'createRoomAndPost'>) {
  const form = useMemo(createRoomForm, []);
  const wantsAnother = useSignal(false);
  const room = currentRoom.value;
  useMemo(() => void form.load().catch(() => {}), []);

  const close = (
    <CompactIconButton label={lookupMessage('cancel')} class="size-8" onPress={() => page.close()}>
      <Picture name="assets/group/ic_group_general_close.webp" class="size-6" />
    </CompactIconButton>
  );
  return (
    <div class="flex size-full flex-col bg-surface">
      <ThemedTopBar title={lookupMessage('home_create_room')} leading={null} actions={close} />
      {room && !wantsAnother.value ? (
        <CurrentRoomCard
          room={room}
          logoOf={(tabId) => logoOf(form, tabId)}
          onEnter={page.close}
          onRecreate={() => {
            wantsAnother.value = true;
          }}
        />
      ) : (
        <CreateRoomForm form={form} onDone={page.close} />
      )}
    </div>
  );
}

function logoOf(form: RoomForm, tabId: number): string {
  const tab = form.sets.value.flatMap((set) => set.tabList).find((one) => one.tabId === tabId);
  return tab?.createBigLogoUriV2 || tab?.createLogoUriV2 || '';
}

function CreateRoomForm({ form, onDone }: { form: RoomForm; onDone: () => void }) {
  if (form.state.value === 'failed') return <NetworkErrorView class="my-auto" onRetry={form.load} />;
  if (form.state.value === 'loading') return <LoadingView class="my-auto" />;

  async function start() {
    if (form.isRankMissing()) return showToast(lookupMessage('publish_channel_ranking_empty'), { ms: WARNING_MS });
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
        <ChoiceSets form={form} />
      </div>
      <div class="shrink-0 px-6 pt-3 pb-[calc(env(safe-area-inset-bottom)+16px)]">
        <CapsuleButton wide onPress={start}>
          {lookupMessage('playmate_register_info_start')}
        </CapsuleButton>
      </div>
    </>
  );
}
