/*
 * Shows what stands in for content that is loading, empty or failed. Retrying is given fail, so it
 * rejects after 800 ms each time.
 */
import { SafePart } from '#ui/lists/SafePart';
import { EmptyStateView, LoadingView, NetworkErrorView } from '#ui/lists/StatePlaceholder';
import { fail, Specimen } from './Specimen';

/**
 * Throws whenever it is drawn. The paragraphs before and after it show whether SafePart keeps the
 * failure to itself.
 */
function Broken(): never {
  throw new Error('A part to look at');
}

export function States() {
  return (
    <>
      <Specimen name="LoadingView" class="grid">
        <LoadingView />
      </Specimen>
      <Specimen name="EmptyStateView" class="grid">
        <EmptyStateView text="No friends yet" action="Invite friends" onAction={() => {}} />
      </Specimen>
      <Specimen name="NetworkErrorView" class="grid">
        <NetworkErrorView error={undefined} onRetry={fail} />
      </Specimen>
      <Specimen name="SafePart: a part that fails between two that don't" class="grid">
        <p>Before</p>
        <SafePart name="specimen">
          <Broken />
        </SafePart>
        <p>After</p>
      </Specimen>
    </>
  );
}
