import { unaryCall } from '#core/rpc';
import { shareAnswers } from '#core/rpc/shareAnswers';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { useFetched } from '#ui/lists/useFetched';
import { avatarUrl } from '#ui/pictures/addresses';
import { Picture } from '#ui/pictures/Picture';

const SHOWN = 5;

/** Those who sit in a room, and how many they are. The same room is often shared several times in one conversation. */
const seatedIn = shareAnswers(async (channelId: bigint) => {
  const { info } = await unaryCall(TopicChannel.method.getTopicChannelInfo, { channelId }, { silent: true });
  return { people: info?.channelInfo?.onMicUsers.map(({ uid }) => uid) ?? [], count: info?.channelInfo?.onMicCount ?? 0 };
}, 60_000);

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
