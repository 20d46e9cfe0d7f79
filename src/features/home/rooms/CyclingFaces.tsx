import { useSignal } from '@preact/signals';
import { useEffect, useMemo } from 'preact/hooks';
import { wantsStillness } from '#ui/motion';
import { VisibilityWatch } from '#ui/VisibilityWatch';
import { FaceStack } from './FaceStack';

interface CyclingFacesProps {
  uids: readonly bigint[];
  size: number;
  step: number;
  most: number;
}

/** Where more people are than fit, one after the other comes to the front. Each row has a pace of its own. */
export function CyclingFaces({ uids, size, step, most }: CyclingFacesProps) {
  const first = useSignal(0);
  const isSeen = useSignal(false);
  const pace = useMemo(() => 2000 + Math.random() * 2000, []);
  const turns = isSeen.value && uids.length > most && !wantsStillness();
  useEffect(() => {
    if (!turns) return;
    const timer = setInterval(() => {
      first.value--;
    }, pace);
    return () => clearInterval(timer);
  }, [turns]);
  const start = ((first.value % uids.length) + uids.length) % uids.length || 0;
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
