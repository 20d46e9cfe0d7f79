import { useEffect, useMemo, useRef, useState } from 'preact/hooks';
import { goBack, type PageProps } from '#core/pages';
import { serviceUrl } from '#core/rpc/serviceUrl';
import { lookupMessage } from '#l10n';
import { isForeground } from '#platform/foreground';
import { frameRights } from '#platform/webFrame';
import { CompactIconButton } from '#ui/CompactIconButton';
import { showTwoButtonDialog } from '#ui/overlay';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { LoadingView, StatePlaceholder } from '#ui/StatePlaceholder';
import { ThemedTopBar } from '#ui/ThemedTopBar';
import { createChrome } from './chrome';
import { isShareIcon, pressRightButton } from './rightButton';
import { readWebLook } from './webLook';
import { createWebPage } from './webPage';

/** A web page inside the app: full, as a sheet, or as a dialog, as its address says. */
export default function WebPage({ parameters: { url = '' }, scope, page }: PageProps<'webview'>) {
  const address = URL.canParse(url, serviceUrl('/')) ? new URL(url, serviceUrl('/')).href : '';
  const [attempt, setAttempt] = useState(0);
  if (!/^https?:/.test(address)) return <Failed />;
  return <Content key={attempt} address={address} scope={scope} page={page} onRetry={() => setAttempt(attempt + 1)} />;
}

const Failed = ({ onRetry }: { onRetry?: () => void }) => (
  <div class="grid size-full place-items-center bg-surface">
    <StatePlaceholder
      picture={<Picture name="assets/default/no_data.webp" class="size-22.5" />}
      title={lookupMessage('web_view_load_fail')}
      action={onRetry && lookupMessage('page_retry')}
      onAction={onRetry}
    />
  </div>
);

interface ContentProps extends Pick<PageProps<'webview'>, 'scope' | 'page'> {
  address: string;
  onRetry: () => void;
}

function Content({ address, scope, page, onRetry }: ContentProps) {
  const chrome = useMemo(() => createChrome(address), [address]);
  const web = useMemo(() => createWebPage({ address, chrome, scope: scope.child('web'), close: () => page.close() }), [address]);
  const frame = useRef<HTMLIFrameElement>(null);
  useEffect(() => {
    page.mayLeave = () =>
      chrome.asksToLeave.value
        ? showTwoButtonDialog({ message: lookupMessage('exit_current_webviewpage') }).then((answer) => answer === true)
        : web.mayLeave();
  }, [web]);

  const isSeen = page.isOnTop.value && isForeground.value;
  const wasSeen = useRef(isSeen);
  useEffect(() => {
    if (isSeen !== wasSeen.current) web.setSeen(isSeen);
    wasSeen.current = isSeen;
  }, [isSeen]);

  const query = new URL(address).searchParams;
  // Some pages have to come fresh.
  const [source] = useState(() => (query.get('refreshWebPage') === '1' ? `${address}&time=${Date.now()}` : address));
  const isOverlay = readWebLook({ url: address }).as !== 'page';
  const hasBar = isOverlay ? query.get('display_head') !== 'false' || chrome.host.value !== '' : chrome.mode.value === 'bar';
  const state = web.state.value;
  return (
    <div
      class={`flex size-full flex-col overflow-hidden bg-fill ${isOverlay ? 'rounded-t-sheet' : ''}`}
      style={{ backgroundColor: chrome.background }}
    >
      {hasBar && <Bar chrome={chrome} isOverlay={isOverlay} onClose={() => page.close()} />}
      <div class="relative min-h-0 flex-1">
        {state === 'failed' && <Failed onRetry={onRetry} />}
        {(state === 'loading' || state === 'shown') && (
          <iframe
            ref={frame}
            src={source}
            title={chrome.title.value || new URL(address).hostname}
            sandbox={frameRights(address)}
            referrerpolicy="strict-origin"
            class="size-full border-0"
            onLoad={() => frame.current && web.loaded(frame.current)}
          />
        )}
        {(state === 'asking' || state === 'loading') && <LoadingView class="absolute inset-0 grid place-items-center" />}
        {!hasBar && !isOverlay && chrome.mode.value === 'back' && (
          <div class="absolute start-2 top-[calc(env(safe-area-inset-top)+8px)] rounded-full bg-surface/80">
            <CompactIconButton label={lookupMessage('control_back')} class="size-10" onPress={goBack}>
              <Picture name="assets/common/general_return.webp" class="size-6" />
            </CompactIconButton>
          </div>
        )}
      </div>
    </div>
  );
}

function Bar({ chrome, isOverlay, onClose }: { chrome: ReturnType<typeof createChrome>; isOverlay: boolean; onClose: () => void }) {
  const right = chrome.rightButton.value;
  return (
    <div
      style={{ '--top-bar-ground': chrome.barColour.value, '--color-ink': chrome.titleColour.value }}
      class={isOverlay ? '[--top-bar-ground:transparent]' : ''}
    >
      <ThemedTopBar
        title={chrome.host.value || chrome.title.value}
        leading={isOverlay ? null : undefined}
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
            {(isOverlay || chrome.hasCloseButton.value) && (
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
