/*
 * Draws the press controls side by side in fixed states, so that their looks can be compared at a
 * glance. Nothing is stored here: handlers are missing, empty, or borrow wait for a press that
 * takes two or three seconds and fail for one that rejects after 800 ms. Disabled and busy are set
 * by a property, while pending and failed work only come about when somebody presses. Specimen
 * gives each group its name and the class that lays it out.
 */
import { LoadingMark } from '#ui/lists/LoadingMark';
import { ThemedTopBar, TopBarAction } from '#ui/pages/ThemedTopBar';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { TapGuard } from '#ui/press/TapGuard';
import { fail, Specimen, wait } from './Specimen';

/**
 * One group of three buttons is drawn for each entry, so five looks give fifteen buttons. The
 * const assertion keeps the literal names as types, which a property limited to certain names
 * needs; without it they would widen to string.
 */
const looks = ['accent', 'dark', 'quiet', 'outline', 'danger'] as const;

export function Buttons() {
  // The three top bars differ in what surrounds the title: one text action, two icons beside a
  // title too long for the row, then no leading part and a disabled action. Handlers return the
  // promise of wait or fail instead of dropping it, since a control can only follow work whose
  // promise it is given.
  return (
    <>
      <Specimen name="ThemedTopBar" class="-mx-4 grid gap-2">
        <ThemedTopBar title="Edit profile" onBack={() => {}} actions={<TopBarAction onPress={() => wait(2000)}>Save</TopBarAction>} />
        <ThemedTopBar
          title="A long title that has to make room for what stands beside it"
          onBack={() => {}}
          actions={
            <>
              <CompactIconButton label="Search">
                <Picture name="assets/common/ic_search.webp" class="size-6" />
              </CompactIconButton>
              <CompactIconButton label="More">
                <Picture name="assets/common/ic_menu_light.webp" class="size-6" />
              </CompactIconButton>
            </>
          }
        />
        <ThemedTopBar
          title="Nothing to save"
          leading={null}
          actions={
            <TopBarAction disabled onPress={() => {}}>
              Save
            </TopBarAction>
          }
        />
      </Specimen>
      {looks.map((look) => (
        <Specimen key={look} name={`CapsuleButton, ${look}: ready, disabled, busy`} class="grid grid-cols-3 gap-3">
          <CapsuleButton look={look} onPress={() => wait(2000)}>
            Join
          </CapsuleButton>
          <CapsuleButton look={look} disabled>
            Join
          </CapsuleButton>
          <CapsuleButton look={look} busy>
            Join
          </CapsuleButton>
        </Specimen>
      ))}
      <Specimen name="Sizes; fails when pressed; with an icon">
        <CapsuleButton size="small">Follow</CapsuleButton>
        <CapsuleButton size="medium" look="dark" onPress={fail}>
          Try again
        </CapsuleButton>
        <CapsuleButton size="medium" look="quiet" icon={<Picture name="assets/common/ic_photo_add.webp" class="size-5" />}>
          Add
        </CapsuleButton>
        <CapsuleButton wide>As wide as the space, with a text that may need a second line</CapsuleButton>
      </Specimen>
      <Specimen name="CompactIconButton: ready, disabled, busy, fails" class="flex gap-8">
        <CompactIconButton label="Close">
          <Picture name="assets/common/ic_general_close.webp" class="size-6" />
        </CompactIconButton>
        <CompactIconButton label="Close" disabled>
          <Picture name="assets/common/ic_general_close.webp" class="size-6" />
        </CompactIconButton>
        <CompactIconButton label="Refresh" onPress={() => wait(3000)}>
          <Picture name="assets/common/refresh.webp" class="size-6" />
        </CompactIconButton>
        <CompactIconButton label="Refresh" onPress={fail}>
          <Picture name="assets/common/refresh.webp" class="size-6" />
        </CompactIconButton>
      </Specimen>
      <Specimen name="TapGuard: any content, one tap a second" class="grid">
        <TapGuard class="rounded-card bg-fill p-4 text-sm">A card that opens something</TapGuard>
      </Specimen>
      <Specimen name="LoadingMark">
        <LoadingMark size={16} />
        <LoadingMark class="text-accent" />
        <LoadingMark size={48} class="text-accent" />
      </Specimen>
    </>
  );
}
