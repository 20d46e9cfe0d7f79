/*
 * Lets the person choose one of the kinds of party that the service lists, and then start it. The
 * list, a failed load and the chosen place are signals made once per mounted page; the page reads
 * them while rendering, so a change to one draws it anew. A tap on a tile only moves the choice,
 * and the button below acts on whatever is chosen then. The list is asked for on the first render
 * and again when the language changes.
 */
import { signal } from '@preact/signals';
import { useMemo } from 'preact/hooks';
import { pushRouteLink } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { currentLanguage, lookupMessage } from '#l10n';
import { DisplayScenes } from '#proto/topic_channel/enums_pb';
import type { TabInfo } from '#proto/topic_channel/tab_pb';
import { ListTabByScenesRespSchema } from '#proto/topic_channel/tabs_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { NetworkErrorView } from '#ui/lists/StatePlaceholder';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/press/TapGuard';
import { openOwnRoom } from '../create/ownRoom';
import { showLastVisitFirst } from '../lastVisit';

const PARTY_NOW = 40;
const displayScenes = DisplayScenes.APP_PARTY_TAB_LIST;

function createPartyTypes() {
  const types = signal<readonly TabInfo[]>([]);
  const failure = signal<unknown>(undefined);
  // A place in types, not a tabId: with 0 the first tile is chosen as soon as a list arrives, and
  // a list that comes later keeps the place, not the kind.
  const chosen = signal(0);

  // Serves the first load, a change of language and the retry button alike. The old failure goes
  // first, so that the error view is gone while the new request runs.
  async function load() {
    failure.value = undefined;
    const ask = () => unaryCall(TopicChannel.method.listTabByScenes, { displayScenes });
    await showLastVisitFirst('party_types', ListTabByScenesRespSchema, ask, ({ tabList }) => {
      types.value = tabList;
    }).catch((error) => {
      // A failure is shown only when there are no tiles; otherwise the list on the screen stays
      // usable and the error is dropped. Either way it ends here, so callers needn't catch
      // anything.
      if (!types.value.length) failure.value = error;
    });
  }
  return { types, failure, chosen, load };
}

/** A party of one's own with two taps: what it shall be, and go. */
export default function PartyNowPage() {
  // The empty dependencies keep the same signals from render to render; without them each render
  // would begin with an empty list.
  const { types, failure, chosen, load } = useMemo(createPartyTypes, []);
  // Reading the language here also subscribes the page to it, so another language renders the page
  // and, as the dependency has changed, loads again.
  useMemo(load, [currentLanguage.value]);
  // Undefined as long as there is no tile at the chosen place; the background and the start button
  // are then left out.
  const type = types.value[chosen.value];

  // An odd number would leave a gap in two columns, so the first tile takes the height of two.
  // With 5 kinds, the large one stands beside the second and third, and the other 2 fill a row.
  // With 4 the plain grid comes out even, and a single one stays small.
  const isFirstLarge = types.value.length > 2 && types.value.length % 2 === 1;
  // The place has to be the one in the whole list, since it is compared with the choice and
  // written to it.
  const tile = (one: TabInfo, place: number, large = false) => (
    <PartyTypeTile
      key={one.tabId}
      type={one}
      large={large}
      selected={place === chosen.value}
      onChoose={() => {
        chosen.value = place;
      }}
    />
  );
  // The rest starts at place 3 of the list, which is why 3 is added to its index below.
  const [first, second, third, ...others] = types.value;

  // The background is keyed by tabId, so another kind gets a new image view instead of a changed
  // one. On start, a link that comes with the kind wins over opening a room of one's own.
  return (
    <div class="in-room relative flex size-full flex-col overflow-hidden bg-night pt-[env(safe-area-inset-top)] text-white">
      {type?.partyTabUiInfo?.backgroundImg && (
        <span class="absolute inset-0">
          <NetworkImageView key={type.tabId} address={type.partyTabUiInfo.backgroundImg} class="size-full" />
        </span>
      )}
      <h1 class="relative px-6 pt-6 text-center font-bold text-2xl">{lookupMessage('home_tab_party_title')}</h1>
      <div class="relative flex min-h-0 flex-1 flex-col overflow-y-auto px-6 py-6 [@media(height<720px)]:py-3">
        {failure.value !== undefined && <NetworkErrorView error={failure.value} class="my-auto" onRetry={load} />}
        <div class="mt-auto grid grid-cols-2 gap-3">
          {isFirstLarge && first && second && third ? (
            <>
              {tile(first, 0, true)}
              <div class="flex flex-col gap-3">
                {tile(second, 1)}
                {tile(third, 2)}
              </div>
              {others.map((one, index) => tile(one, index + 3))}
            </>
          ) : (
            types.value.map((one, place) => tile(one, place))
          )}
        </div>
      </div>
      {type && (
        <div class="relative px-6 pb-8 [@media(height<720px)]:pb-5">
          <TapGuard
            class="flex min-h-14 w-full items-center justify-center gap-1 rounded-full bg-accent-bright px-6 font-bold text-lg text-on-accent"
            onTap={() => (type.directOpenUrl ? pushRouteLink(type.directOpenUrl) : openOwnRoom({ tabId: type.tabId }, PARTY_NOW))}
          >
            {type.partyTabUiInfo?.chooseDesc || lookupMessage('playmate_register_info_start')}
            <Picture name="assets/component/party_start_btn_arrow/data.json" class="size-6" />
          </TapGuard>
        </div>
      )}
    </div>
  );
}

interface PartyTypeTileProps {
  type: TabInfo;
  selected: boolean;
  large: boolean;
  onChoose: () => void;
}

/**
 * Keeps no state: the page says whether the tile is selected. Without a look from the service the
 * tile still shows tabName, with neither icon nor gradient.
 */
function PartyTypeTile({ type: { partyTabUiInfo: look, tabName }, selected, large, onChoose }: PartyTypeTileProps) {
  // The colours become the stops of one gradient, joined by commas: "red" and "blue" end it with
  // "red,blue". Fewer than two leave the background unset.
  const colours = look?.radialColor ?? [];
  return (
    <button
      type="button"
      aria-pressed={selected}
      class={`pressable relative isolate flex min-w-0 flex-col items-start justify-end overflow-hidden rounded-card border-2 bg-origin-border! p-2.5 text-start ${large ? 'min-h-57 [@media(height<720px)]:min-h-43' : 'min-h-27 [@media(height<720px)]:min-h-20'} ${selected ? 'border-white' : 'border-transparent'}`}
      style={{ background: colours.length > 1 ? `radial-gradient(circle at 30% 20%, ${colours.join()})` : undefined }}
      onClick={onChoose}
    >
      {look?.icon && (
        <span
          class={`thing-in-light absolute -z-10 ${large ? 'inset-x-0 top-[10%] mx-auto size-30 [@media(height<720px)]:top-[4%] [@media(height<720px)]:size-26' : 'inset-e-1 top-0.5 size-19 [@media(height<720px)]:size-15'}`}
        >
          <NetworkImageView address={look.icon} fit="contain" class="size-full" />
        </span>
      )}
      <span class="absolute inset-x-0 bottom-0 -z-10 h-3/5 bg-linear-to-t from-black/60 to-transparent" />
      <span class={`line-clamp-2 w-full hyphens-auto break-words font-bold leading-tight ${large ? 'text-lg' : 'text-sm'}`}>
        {look?.tabTitle || tabName}
      </span>
    </button>
  );
}
