import { useEffect, useLayoutEffect, useRef } from 'preact/hooks';
import { goBack } from '#core/pages';
import { SafePart } from '#ui/lists/SafePart';
import { BannerPlace } from '#ui/overlay/banner';
import { isLoadingShown, LoadingPlace } from '#ui/overlay/loading';
import { ToastPlace } from '#ui/overlay/toast';
import { CallPlace, OrderBubblePlace, RoomBallPlace } from './floats';
import { type Layer, useLayers } from './layers';
import { OfflinePlace } from './OfflinePlace';
import { brokenPage } from './PageNotice';
import { nameByHeading } from './pageTitle';

export function RootView() {
  const layers = useLayers();
  const open = layers.filter((layer) => !layer.gone);
  const top = open.at(-1);
  const topPage = open.findLastIndex((layer) => layer.entry.look.kind === 'page');
  const stateOf = (layer: Layer) => {
    if (layer.gone) return layers.indexOf(layer) < layers.indexOf(top as Layer) ? 'replaced' : 'leaving';
    return open.indexOf(layer) < topPage ? 'covered' : 'shown';
  };
  return (
    <>
      <div class="absolute inset-0 flex flex-col">
        <OfflinePlace />
        <main class="relative min-h-0 flex-1">
          {layers.map((layer) => (
            <LayerView key={layer.entry.key} layer={layer} state={stateOf(layer)} onTop={layer === top && !isLoadingShown()} />
          ))}
        </main>
      </div>
      <SafePart name="floats" instead={() => null}>
        <RoomBallPlace />
        <OrderBubblePlace />
      </SafePart>
      <SafePart name="call" instead={() => null}>
        <CallPlace />
      </SafePart>
      <LoadingPlace />
      <BannerPlace />
      <ToastPlace />
    </>
  );
}

/** So long what has come on top takes no taps: a pane lies before it (`layers.css`). */
const settlesMs = (layer: Element) => Number.parseFloat(getComputedStyle(layer, '::after').animationDelay) * 1000;
/** On a busy phone the pane may go a little before its time. A tap after that was meant for what is there. */
const SURE = 0.5;

interface LayerViewProps {
  layer: Layer;
  state: 'shown' | 'covered' | 'leaving' | 'replaced';
  onTop: boolean;
}

function LayerView({ layer: { entry }, state, onTop }: LayerViewProps) {
  const root = useRef<HTMLDivElement>(null);
  const lastFocus = useRef<HTMLElement>(undefined);
  const onTopSince = useRef(0);
  const { kind, transition = 'cupertino', draw } = entry.look;

  useLayoutEffect(() => {
    if (!onTop) return;
    onTopSince.current = performance.now();
    const wanted = lastFocus.current ?? root.current?.querySelector<HTMLElement>('[autofocus], [role=dialog]') ?? root.current;
    wanted?.focus({ preventScroll: true });
  }, [onTop]);
  useEffect(() => (onTop && kind === 'page' ? nameByHeading(root.current!) : undefined), [onTop]);
  useEffect(() => {
    if (!onTop || kind === 'page') return undefined;
    // The focus falls to the body when what had it goes, and keys with it.
    const close = ({ key, target }: KeyboardEvent) => void (key === 'Escape' && target === document.body && goBack());
    document.addEventListener('keydown', close);
    return () => document.removeEventListener('keydown', close);
  }, [onTop]);

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: "Escape" is a second way beside the buttons inside
    <div
      ref={root}
      role={kind === 'page' ? 'region' : undefined}
      tabIndex={-1}
      // A covered page is out of reach anyhow, and all that is in it would need a new style before the next page is drawn.
      inert={!onTop && state !== 'covered'}
      class="layer"
      data-kind={kind}
      data-page={entry.name}
      data-state={state}
      data-transition={transition}
      onFocusIn={(event) => {
        if (event.target !== root.current) lastFocus.current = event.target as HTMLElement;
      }}
      onMouseDown={(event) => {
        // The pane before a new layer took a tap: what is written in keeps the focus, and no word gets marked.
        if (event.target === root.current) event.preventDefault();
      }}
      onClickCapture={(event) => {
        // A busy phone hears of a tap when the pane has gone. What counts is when the person tapped; keys say 0 for `detail`.
        const isEarly = event.detail > 0 && event.timeStamp < onTopSince.current + SURE * settlesMs(event.currentTarget);
        if (!isEarly) return;
        event.preventDefault();
        event.stopPropagation();
      }}
      onKeyDown={(event) => {
        if (event.key === 'Escape' && kind !== 'page' && !event.defaultPrevented) void goBack();
      }}
    >
      <SafePart name={entry.name} instead={brokenPage}>
        {draw(entry)}
      </SafePart>
    </div>
  );
}
