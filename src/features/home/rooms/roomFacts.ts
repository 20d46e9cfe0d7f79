import { playersWanted } from '#features/room/top/choicesText';
import { ActiveState, TabType } from '#proto/core/enums_pb';
import type { TopicChannelItem } from '#proto/topic_channel/room_pb';
import { GameTagType } from '#proto/topic_channel/tab_pb';

/** What the tiles of all room lists read from a room, each fact in the same way. */
export const idOf = ({ channelInfo }: TopicChannelItem): bigint => channelInfo?.channelId ?? 0n;
export const kindOf = ({ tabInfo }: TopicChannelItem): TabType => tabInfo?.tabType ?? TabType.TAB_TYPE_UNDEFINED;

/** Its seats are places in a game, so that it counts how many are free. */
export const isForPlayers = (room: TopicChannelItem): boolean => [TabType.TEAM_GAME, TabType.MINI_GAME].includes(kindOf(room));

export const freeSeatsOf = ({ channelInfo }: TopicChannelItem): number =>
  Math.max(0, (channelInfo?.micCount ?? 0) - (channelInfo?.onMicCount ?? 0));

const isIn = ({ channelInfo }: TopicChannelItem, ...states: ActiveState[]): boolean =>
  channelInfo?.activeStateList.some((state) => states.includes(state)) ?? false;
export const isPlaying = (room: TopicChannelItem): boolean => isIn(room, ActiveState.ACTIVE_STATE_PLAYING);
export const isPublishing = (room: TopicChannelItem): boolean => isIn(room, ActiveState.ACTIVE_STATE_PUBLISHING);
export const isOffline = (room: TopicChannelItem): boolean =>
  isIn(room, ActiveState.ACTIVE_STATE_SLEEPING, ActiveState.ACTIVE_STATE_RISING);

/** Rooms of a team show what they play instead of a picture, until nobody is there. */
export const hasCover = (room: TopicChannelItem): boolean =>
  kindOf(room) !== TabType.TEAM_GAME || room.channelInfo?.activeState === ActiveState.ACTIVE_STATE_SLEEPING;

export function gameTagsOf({ channelInfo }: TopicChannelItem) {
  const tags = (channelInfo?.gameTagList ?? []).map((tag) =>
    tag.type === GameTagType.GAME_TAG_PLAYERS_NUM ? { ...tag, name: playersWanted(tag.name) } : tag,
  );
  const mode = tags.find((tag) => tag.type === GameTagType.GAME_TAG_MODE);
  return { all: tags, mode, others: tags.filter((tag) => tag !== mode) };
}

const withAuthor = (author: string, name: string) => (author ? `${author} - ${name}` : name);

/** What is on in a room: the film, the topic or the song, as far as rooms of its kind have one. */
export function programmeOf(room: TopicChannelItem): { kind: 'video' | 'topic' | 'music'; text: string } | undefined {
  const kind = kindOf(room);
  const { video, music, channelInfo } = room;
  const song = music?.name && ({ kind: 'music', text: withAuthor(music.author === '<unknown>' ? '' : music.author, music.name) } as const);
  if (kind === TabType.RANK_LOBBY) {
    if (video?.name) return { kind: 'video', text: withAuthor(video.author, video.name) };
    if (channelInfo?.topic) return { kind: 'topic', text: `#${channelInfo.topic}` };
    return song || undefined;
  }
  return ((kind === TabType.ENTERTAINMENT || kind === TabType.MUSIC) && song) || undefined;
}

const lively = [TabType.ENTERTAINMENT, TabType.MINI_GAME, TabType.LOBBY, TabType.RANK_LOBBY, TabType.MUSIC, TabType.CLUB];
export const hasHeat = (room: TopicChannelItem): boolean => lively.includes(kindOf(room));
