import { CallPanel } from './CallPanel';
import { currentCall } from './currentCall';
import { CallMoney, CallTimeTips } from './money';

/** The voice call with a person, on top of the conversation with them. */
export function CallBar({ uid }: { uid: bigint }) {
  const call = currentCall.value;
  if (!call || call.kind === 'video' || call.peer.uid !== uid || call.state.value === 'isInvited') return null;
  return (
    <div class="flex flex-col gap-2 px-2 pt-2">
      <CallPanel call={call} />
      <CallTimeTips call={call} />
      {call.info.value.paidUntil > 0n && (
        <div class="mx-auto rounded-full bg-deep px-4 py-1">
          <CallMoney call={call} />
        </div>
      )}
    </div>
  );
}
