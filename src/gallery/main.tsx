/*
 * Starts the gallery: it reads the surroundings from the address, waits for the language, then
 * opens the tabbed page as an overlay and renders the root view. Three signals hold the
 * surroundings. The switches write them and Gallery reads them as it draws, so each change redraws
 * it. One tab controller joins the bar with the pages.
 */
import '#ui/theme.css';
import '../app/layers.css';
import { signal } from '@preact/signals';
import { render } from 'preact';
import { openOverlay } from '#core/pages/stack';
import { isRightToLeft, startLanguage } from '#l10n';
import { BadgeTabBar } from '#ui/pages/BadgeTabBar';
import { BadgeTabPageView } from '#ui/pages/BadgeTabPageView';
import { dragStrips } from '#ui/pages/dragStrips';
import { createTabController } from '#ui/pages/tabs';
import { Switch } from '#ui/press/Switch';
import { RootView } from '../app/RootView';
import { sections } from './sections';

/*
 * Every control in every state, for looking at while one builds: `npm run dev`, then /gallery.html. The address keeps the
 * surroundings: ?room=1 (dark), ?rtl=1, ?large=1 (twice the text size), #3 (the fourth section).
 * Only the development server knows this page.
 */
const address = new URL(location.href);
/**
 * Only the presence of the name counts, so ?room=0 turns it on as well.
 */
const room = signal(address.searchParams.has('room'));
const rightToLeft = signal(address.searchParams.has('rtl'));
const largeText = signal(address.searchParams.has('large'));

/**
 * Without a hash this is Number('') = 0, the first section.
 */
const tabs = createTabController(Number(address.hash.slice(1)));

function Gallery() {
  document.documentElement.dir = rightToLeft.value ? 'rtl' : 'ltr';
  // An empty text takes the inline size away again, so that the stylesheet's applies.
  document.documentElement.style.fontSize = largeText.value ? '200%' : '';
  const choices = [
    ['Room', room],
    ['RTL', rightToLeft],
    ['Text × 2', largeText],
  ] as const;
  return (
    <main class={`flex h-full flex-col bg-surface ${room.value ? 'in-room' : ''}`}>
      <div class="flex shrink-0 items-center justify-between px-4 pt-2 text-[12px]">
        {choices.map(([name, on]) => (
          <span key={name} class="flex items-center gap-2">
            {name}
            <Switch
              label={name}
              checked={on.value}
              onChange={(next) => {
                on.value = next;
              }}
            />
          </span>
        ))}
      </div>
      <BadgeTabBar label="Sections" controller={tabs} tabs={sections.map(({ name }) => ({ label: name }))} />
      <BadgeTabPageView
        controller={tabs}
        pages={sections.map(({ view: View }) => () => <View />)}
      />
    </main>
  );
}

await startLanguage();
dragStrips();
// Has to follow startLanguage, which settles the language. A direction asked for in the address
// stays; otherwise the language decides.
rightToLeft.value ||= isRightToLeft.value;
void openOverlay('gallery', { kind: 'page', draw: () => <Gallery /> });
render(<RootView />, document.querySelector('#app')!);
