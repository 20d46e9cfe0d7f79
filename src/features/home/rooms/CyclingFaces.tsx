import { useSignal } from '@preact/signals';
import { useEffect, useLayoutEffect, useMemo, useRef } from 'preact/hooks';
import { isScrolling, wantsStillness } from '#ui/motion';
import { VisibilityWatch } from '#ui/tell/VisibilityWatch';
import { FaceStack } from './FaceStack';

const SLIDE_MS = 500;

interface CyclingFacesProps {
  uids: readonly bigint[];
  size: number;
  step: number;
  most: number;
}

/** Where more people are than fit, one after the other comes to the front. Long lists are full of these: most need nothing of it. */
export const CyclingFaces = (props: CyclingFacesProps) =>
  props.uids.length > props.most && !wantsStillness() ? <Turning {...props} /> : <FaceStack {...props} />;

/** Each row has a pace of its own, and rests while its list scrolls. */
function Turning({ uids, size, step, most }: CyclingFacesProps) {
  const first = useSignal(0);
  const isSeen = useSignal(false);
  const pace = useMemo(() => 2000 + Math.random() * 2000, []);
  useEffect(() => {
    if (!isSeen.value) return;
    const timer = setInterval(() => {
      if (!isScrolling()) first.value--;
    }, pace);
    return () => clearInterval(timer);
  }, [isSeen.value]);
  const row = useRef<HTMLSpanElement>(null);
  useLayoutEffect(() => {
    if (!first.value || !row.current) return;
    const back = getComputedStyle(row.current).direction === 'rtl' ? step : -step;
    for (const [place, face] of [...row.current.children].entries()) {
      face.animate({ translate: [`${back}px`, '0'], ...(!place && { opacity: [0, 1] }) }, { duration: SLIDE_MS, easing: 'ease-out' });
    }
  }, [first.value]);
  const start = ((first.value % uids.length) + uids.length) % uids.length;
  return (
    <VisibilityWatch
      onChange={(visible) => {
        isSeen.value = visible;
      }}
    >
      <FaceStack row={row} uids={[...uids.slice(start), ...uids.slice(0, start)]} size={size} step={step} most={most} />
    </VisibilityWatch>
  );
}
