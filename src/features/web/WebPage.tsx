/*
 * Shows a web address in an iframe, with a bar, tabs, a loading sign and a retry view around it.
 * The address is first made absolute and checked, then led through tabs if it has them, and the
 * address on show gets one chrome and one web page object. The state of the web page object
 * decides what is drawn, while the chrome holds titles, colours and buttons. Leaving goes through
 * a hook set on the app's page, so that a question can hold it back.
 */
import type { ComponentChildren } from 'preact';
import { useEffect, useMemo, useRef, useState } from 'preact/hooks';
import { goBack, type PageProps } from '#core/pages';
import { serviceUrl } from '#core/rpc/serviceUrl';
import { track } from '#core/tracking/track';
import { openShareSheet } from '#features/share';
import { openWallet } from '#features/wallet/openWallet';
import { lookupMessage } from '#l10n';
import { stepBack } from '#platform/browserHistory';
import { isForeground } from '#platform/foreground';
import { frameRights } from '#platform/webFrame';
import { LoadingMark } from '#ui/lists/LoadingMark';
import { LoadingView, StatePlaceholder } from '#ui/lists/StatePlaceholder';
import { useComeback } from '#ui/lists/useComeback';
import { showTwoButtonDialog } from '#ui/overlay';
import { BadgeTabBar } from '#ui/pages/BadgeTabBar';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { createTabController } from '#ui/pages/tabs';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { createChrome, type WebChrome } from './chrome';
import { isShareIcon, pressRightButton } from './rightButton';
import { readWebLook } from './webLook';
import { createWebPage } from './webPage';
import { readTabs, tabAddress, type WebTabs } from './webTabs';

/** A web page inside the app: full, as a sheet, or as a dialog, as its address says. */
export default function WebPage({ parameters: { url = '', video_link_share: isShared = false }, scope, page }: PageProps<'webview'>) {
  // A path such as /wallet/ is resolved against the service; text that can't be parsed becomes ''
  // and fails the next check.
  const address = URL.canParse(url, serviceUrl('/')) ? new URL(url, serviceUrl('/')).href : '';
  const [attempt, setAttempt] = useState(0);
  // Only http and https go on. A javascript: or data: address ends in the view without a retry,
  // whose button leads back.
  if (!/^https?:/.test(address)) return <Failed />;
  const tabs = readTabs(address);
  // The key joins attempt and address, so a retry (0 becomes 1) or another tab mounts a new
  // Content with fresh state and a new frame.
  const content = (of: string) => (
    <Content
      key={`${attempt} ${of}`}
      address={of}
      hasTabs={tabs !== undefined}
      isShared={isShared}
      scope={scope}
      page={page}
      onRetry={() => setAttempt(attempt + 1)}
    />
  );
  return tabs ? <WithTabs {...tabs} address={address} content={content} onClose={() => page.close()} /> : content(address);
}

interface WithTabsProps extends WebTabs {
  address: string;
  content: (address: string) => ComponentChildren;
  onClose: () => void;
}

/** Pages that belong together, such as the tasks of a room: the tabs lead from one to the other. */
function WithTabs({ tabs, selected, address, content, onClose }: WithTabsProps) {
  // Made once: selected sets just the starting tab, and later choices live in the controller.
  const [controller] = useState(() => createTabController(selected));
  const index = controller.index.value;
  function choose(next: number) {
    // A tap on the open tab is neither tracked nor loads anything.
    if (next === index) return;
    track('click_game_entrance', { source: tabs[next]!.url, from: 'tab_select' });
    // This changes index, so the next render asks for the other tab's address. The frame of the
    // tab left behind is removed, along with what was entered there.
    controller.select(next);
  }
  // Tabs other than the starting one get 'tab_select' for their address; a return to the starting
  // tab passes undefined again.
  return (
    <div class="flex size-full flex-col overflow-hidden rounded-t-card bg-[#282142]">
      <div class="in-room flex h-11.75 shrink-0 items-center pe-2">
        <BadgeTabBar tabs={tabs.map(({ name }) => ({ label: name }))} controller={controller} onTap={choose} class="min-w-0 flex-1 px-2" />
        <CompactIconButton label={lookupMessage('close')} onPress={onClose}>
          <Picture name="assets/common/ic_general_close.webp" class="size-6" />
        </CompactIconButton>
      </div>
      <div class="min-h-0 flex-1">{content(tabAddress(tabs[index]!, address, index === selected ? undefined : 'tab_select'))}</div>
    </div>
  );
}

/** Without `onRetry` there is nothing to load. */
const Failed = ({ onRetry }: { onRetry?: () => void }) => {
  useComeback(() => onRetry?.());
  return (
    <div class="grid size-full place-items-center bg-surface">
      <StatePlaceholder
        picture="assets/default/empty_failed.webp"
        title={lookupMessage(onRetry ? 'web_view_load_fail' : 'page_missing')}
        action={lookupMessage(onRetry ? 'page_retry' : 'control_back')}
        onAction={onRetry ?? (() => void goBack())}
      />
    </div>
  );
};

/** Who comes back from paying wants to see their coins. */
const takesPayment = (address: string) => /\.(payermax|codapayments)\.[^.]+$/.test(new URL(address).hostname);

interface ContentProps extends Pick<PageProps<'webview'>, 'scope' | 'page'> {
  address: string;
  /**
   * The row of tabs has its own close button, so the head is left out below it.
   */
  hasTabs: boolean;
  /** The address itself is worth sending on, such as a video's. */
  isShared: boolean;
  /**
   * Raises the attempt in WebPage, which replaces this whole Content instead of reloading the
   * frame.
   */
  onRetry: () => void;
}

/**
 * Draws by the state of the web page object: 'asking' shows only the loading sign, 'loading' has
 * the frame beneath that sign, 'shown' has the frame alone, and 'failed' offers a retry. The frame
 * has to keep its place from 'loading' to 'shown', because mounting it anew would load the page a
 * second time. Its load event is passed on to web.loaded.
 */
function Content({ address, hasTabs, isShared, scope, page, onRetry }: ContentProps) {
  const chrome = useMemo(() => createChrome(address), [address]);
  // Chrome and web object depend on the address alone and stay a pair across renders; building
  // either anew would drop the state of the running page.
  const web = useMemo(() => createWebPage({ address, chrome, scope: scope.child('web'), close: () => page.close() }), [address]);
  const frame = useRef<HTMLIFrameElement>(null);
  useEffect(() => {
    // The dialog goes first: web.mayLeave is asked only while asksToLeave is off. Any result but
    // true from the dialog keeps the page open. The effect follows web, so that the hook doesn't
    // ask an outdated object.
    page.mayLeave = async () => {
      const isSure = chrome.asksToLeave.value
        ? (await showTwoButtonDialog({ message: lookupMessage('exit_current_webviewpage') })) === true
        : await web.mayLeave();
      // The timeout lets the answer get back to the caller before the wallet opens. The host must
      // have a label before the provider's name and exactly one after it.
      if (isSure && takesPayment(address)) setTimeout(() => void openWallet({}));
      return isSure;
    };
  }, [web]);

  // Covered by another page or with the app in the background, it counts as unseen.
  const isSeen = page.isOnTop.value && isForeground.value;
  const wasSeen = useRef(isSeen);
  useEffect(() => {
    // The effect also runs after the first render, where both values are equal, so the web object
    // hears of changes only.
    if (isSeen !== wasSeen.current) web.setSeen(isSeen);
    wasSeen.current = isSeen;
  }, [isSeen]);

  // The time below is kept in state because a new Date.now() at each render would change src and
  // reload the frame. It is put in before a fragment: /a?refreshWebPage=1#b becomes
  // /a?refreshWebPage=1&time=…#b.
  const query = new URL(address).searchParams;
  // Some pages have to come fresh.
  const [time] = useState(() => (query.get('refreshWebPage') === '1' ? `&time=${Date.now()}` : ''));
  const isOverlay = readWebLook({ url: address }).as !== 'page';
  // A missing display_head counts as wanted; only the text 'false' turns the head off.
  const hasHead = query.get('display_head') !== 'false' && !hasTabs;
  // An overlay without a head still gets the bar once chrome.host is filled, since the bar shows
  // the host in place of the title. For a full page, the chrome's mode decides alone.
  const hasBar = isOverlay ? hasHead || chrome.host.value !== '' : chrome.mode.value === 'bar';
  const hasMoved = web.hasMoved.value;
  // After links have been followed, back takes one step in the browser's history; before that, it
  // leaves the app's page.
  const back = hasMoved ? stepBack : goBack;
  const state = web.state.value;
  return (
    <div
      class={`flex size-full flex-col overflow-hidden bg-fill ${isOverlay ? 'rounded-t-sheet' : ''}`}
      style={{ backgroundColor: chrome.background }}
    >
      {hasBar && <Bar chrome={chrome} isOverlay={isOverlay} hasMoved={hasMoved} onBack={back} onClose={() => page.close()} />}
      <div class="relative min-h-0 flex-1">
        {state === 'failed' && <Failed onRetry={onRetry} />}
        {(state === 'loading' || state === 'shown') && (
          <iframe
            ref={frame}
            src={web.source.value.replace(/(?=#|$)/, time)}
            title={chrome.title.value || new URL(address).hostname}
            sandbox={frameRights(address)}
            referrerpolicy="strict-origin"
            class="size-full border-0"
            onLoad={() => frame.current && web.loaded(frame.current)}
          />
        )}
        {(state === 'asking' || state === 'loading') && <LoadingView class="absolute inset-0 grid place-items-center" />}
        {state === 'shown' && chrome.isGameLoading.value && <GameLoading onLate={() => (chrome.isGameLoading.value = false)} />}
        {!hasBar && !isOverlay && chrome.mode.value === 'back' && (
          <div
            class="absolute start-2 grid place-items-center rounded-full bg-surface/80"
            style={{ ...chrome.backFrame.value, top: `calc(env(safe-area-inset-top) + ${chrome.backFrame.value.top ?? 8}px)` }}
          >
            <BackButton chrome={chrome} onBack={back} />
          </div>
        )}
        {isShared && state === 'shown' && (
          <button
            type="button"
            class="pressable absolute end-0 bottom-6 flex h-12 items-center gap-2 rounded-s-full bg-accent ps-5 pe-4 font-semibold text-base text-on-accent shadow-float"
            onClick={() => void openShareSheet({ kind: 'page', link: address, text: chrome.title.peek(), picture: '' })}
          >
            <Picture name="assets/webview/img_web_view_video_share.webp" class="size-6" />
            {lookupMessage('share_dialog_title')}
          </button>
        )}
      </div>
    </div>
  );
}

/** A game that never says that it is ready can be played all the same. */
const READY_MS = 15_000;

function GameLoading({ onLate }: { onLate: () => void }) {
  // The timer starts once, when the sign appears. If the sign goes earlier, the cleanup stops it,
  // so that it can't switch off a later one.
  useEffect(() => {
    const late = setTimeout(onLate, READY_MS);
    return () => clearTimeout(late);
  }, []);
  return (
    <div
      role="status"
      class="absolute inset-0 flex flex-col items-center justify-center gap-4 bg-black/50 font-medium text-sm text-white/70"
    >
      <LoadingMark size={48} />
      {lookupMessage('game_bs_loading_desc')}
    </div>
  );
}

/**
 * Used in the bar and as the round button over the page; the two never show together, as the
 * second needs hasBar to be false.
 */
const BackButton = ({ chrome, onBack }: Pick<BarProps, 'chrome' | 'onBack'>) => (
  <span style={{ color: chrome.backColour.value }}>
    <CompactIconButton label={lookupMessage('control_back')} class="size-10" onPress={onBack}>
      <Picture name="assets/common/general_return.webp" class="size-6" />
    </CompactIconButton>
  </span>
);

interface BarProps {
  chrome: WebChrome;
  isOverlay: boolean;
  /** Links have led on within the page: "back" returns there first, so there is a way out beside it. */
  hasMoved: boolean;
  /**
   * Either stepBack or goBack, as Content has chosen by hasMoved.
   */
  onBack: () => void;
  onClose: () => void;
}

function Bar({ chrome, isOverlay, hasMoved, onBack, onClose }: BarProps) {
  // An empty icon, which setRightButton stores when the page sends no text for it, leaves the
  // button out.
  const right = chrome.rightButton.value;
  // An overlay starts with the cross alone and gets the back button beside it after a move. A full
  // page has the back button from the start, and the cross only after a move or when the page
  // asked for it.
  return (
    <div
      style={{ '--top-bar-ground': chrome.barColour.value, '--color-ink': chrome.titleColour.value }}
      class={`text-ink ${isOverlay ? '[--top-bar-ground:transparent]' : ''}`}
    >
      <ThemedTopBar
        title={chrome.host.value || chrome.title.value}
        leading={isOverlay && !hasMoved ? null : <BackButton chrome={chrome} onBack={onBack} />}
        actions={
          <>
            {right?.icon && (
              <CompactIconButton
                label={isShareIcon(right.icon) ? lookupMessage('share_dialog_title') : chrome.title.value}
                onPress={() => pressRightButton(right)}
              >
                {isShareIcon(right.icon) ? (
                  <Picture name="assets/ugc/ico_nav_dynamic_share.webp" class="size-6" />
                ) : (
                  <NetworkImageView address={right.icon} class="size-6" />
                )}
              </CompactIconButton>
            )}
            {(isOverlay || hasMoved || chrome.hasCloseButton.value) && (
              <CompactIconButton label={lookupMessage('close')} onPress={onClose}>
                <Picture name="assets/common/ic_general_close.webp" class="size-6" />
              </CompactIconButton>
            )}
          </>
        }
      />
    </div>
  );
}
