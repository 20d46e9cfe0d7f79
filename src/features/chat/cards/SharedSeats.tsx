import { unaryCall } from '#core/rpc';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { useFetched } from '#ui/lists/useFetched';
import { avatarUrl } from '#ui/pictures/addresses';
import { Picture } from '#ui/pictures/Picture';

const SHOWN = 5;
const FRESH_MS = 60_000;

/** Those in sight, and how many there are in all */
interface Seated {
  people: readonly bigint[];
  count: number;
}

/** The same room is often shared several times in one conversation. */
const asked = new Map<bigint, { at: number; seated: Promise<Seated> }>();

function seatedIn(channelId: bigint): Promise<Seated> {
  const known = asked.get(channelId);
  if (known && Date.now() < known.at + FRESH_MS) return known.seated;
  const seated = unaryCall(TopicChannel.method.getTopicChannelInfo, { channelId }, { silent: true }).then(
    ({ info }) => ({ people: info?.channelInfo?.onMicUsers.map(({ uid }) => uid) ?? [], count: info?.channelInfo?.onMicCount ?? 0 }),
    () => ({ people: [], count: 0 }), // closed meanwhile, or out of sight
  );
  asked.set(channelId, { at: Date.now(), seated });
  return seated;
}

const circle = 'grid size-6 shrink-0 place-items-center overflow-hidden rounded-full';

/** Who sits in a room that was shared, and which seats are free. The places stand at once, so that nothing moves. */
export function SharedSeats({ channelId, seats }: { channelId: bigint; seats: number }) {
  const { people = [], count = 0 } = useFetched(() => seatedIn(channelId), [channelId]) ?? {};
  return (
    <span class="mt-2 flex justify-between" aria-hidden="true">
      {Array.from({ length: Math.min(SHOWN, seats) }, (_, place) => {
        const uid = people[place];
        return uid ? (
          <img
            key={place}
            src={avatarUrl('user', uid, '', { size: 'small' })}
            alt=""
            draggable={false}
            class={`${circle} border border-white`}
          />
        ) : (
          <span key={place} class={`${circle} bg-white/30`}>
            <Picture name="assets/home/ic_home_vacancy_add_light.webp" class="size-2.5" />
          </span>
        );
      })}
      {seats > SHOWN && (
        <b class="grid h-6 min-w-6 place-items-center rounded-full bg-deep px-1 text-2xs leading-none">
          {count}/{seats}
        </b>
      )}
    </span>
  );
}
