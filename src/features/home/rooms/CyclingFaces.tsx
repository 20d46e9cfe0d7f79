import { useSignal } from '@preact/signals';
import { useEffect, useMemo } from 'preact/hooks';
import { isScrolling, wantsStillness } from '#ui/motion';
import { VisibilityWatch } from '#ui/VisibilityWatch';
import { FaceStack } from './FaceStack';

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
  const start = ((first.value % uids.length) + uids.length) % uids.length;
  return (
    <VisibilityWatch
      onChange={(visible) => {
        isSeen.value = visible;
      }}
    >
      <FaceStack uids={[...uids.slice(start), ...uids.slice(0, start)]} size={size} step={step} most={most} />
    </VisibilityWatch>
  );
}
