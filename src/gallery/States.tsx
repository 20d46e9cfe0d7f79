import { EmptyStateView, LoadingView, NetworkErrorView } from '#ui/StatePlaceholder';
import { fail, Specimen } from './Specimen';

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
    </>
  );
}
