import type { MessageInitShape } from '@bufbuild/protobuf';
import { computed, type ReadonlySignal, signal } from '@preact/signals';
import { logInfo } from '#core/log';
import { routeStackContains } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { setScopedInterval, watch } from '#core/scope';
import { currentUserId } from '#core/session';
import type { Ground } from '#features/room/ground/ground';
import { lookupMessage } from '#l10n';
import { type OperateVideoPlayer_CallCensor, StopReason } from '#proto/channel/video_pb';
import { type PlayPermission, PlayStatus } from '#proto/core/enums_pb';
import {
  type ChannelVideoInfo,
  Media,
  type OperateVideoPlayerReqSchema,
  ReportVideoProgressStatus,
  type Video,
  type VideoOperator,
} from '#proto/media/media_pb';
import { leaveInPeaceWhile } from '#ui/overlay/occupied';
import { showToast } from '#ui/overlay/toast';
import { mayPlayIn } from '../playPermission';
import { reportWatching } from './watching';

/** As often devices and service tell each other how far the film is, unless the service wants it otherwise. */
const REPORT_MS = 5000;

/** How the film stands: so far at that moment, by the service's clock, and going on or not. */
export interface Showing {
  video: Video;
  playId: bigint;
  status: PlayStatus;
  progress: number;
  at: number;
}

/** Where this device shows the film. */
interface Screen {
  /** Unknown while it doesn't play */
  position(): number | undefined;
  picture(): Promise<Blob | undefined>;
}

type Operation = NonNullable<MessageInitShape<typeof OperateVideoPlayerReqSchema>['operation']>;

/** The picture of a film in lists */
export const thumbnailOf = ({ id, cover }: Video): string => cover || `https://i.ytimg.com/vi/${id}/hqdefault.jpg`;

/** A film that a room watches together: the service keeps how far it is, and every device follows. */
export function createFilms({
  id: channelId,
  info,
  on,
  roles,
  scope,
  whenHeard,
}: Pick<Ground, 'id' | 'info' | 'on' | 'roles' | 'scope' | 'whenHeard'>) {
  const showing = signal<Showing | undefined>(undefined);
  const operator = signal<VideoOperator | undefined>(undefined);
  const permission = signal<readonly PlayPermission[]>([]);
  const playlist = signal<readonly Video[]>([]);
  /** Grows whenever the playlist is another: who looks at it fetches it. */
  const playlistChanges = signal(0);
  /** Whoever began the film, or who took over, tells the service how far it is on their device. */
  const playerUid = signal(0n);
  const isMine = computed(() => playerUid.value === currentUserId.value);
  /** How far this device's clock is ahead of the service's. News can only be late: the quickest of all was nearest to the truth. */
  let ahead = Number.POSITIVE_INFINITY;
  let heardAt = 0;
  /** When the service told the latest, by its clock. */
  let latest = 0n;
  let version = 0n;
  let screen: Screen | undefined;
  /** How often this device tells the service how far it is: the longest time that was asked for in this room */
  const reportMs = signal(0);
  /** How often the service tells it */
  let syncMs = REPORT_MS;

  const isRunning = () => showing.peek()?.status === PlayStatus.PLAY_STATUS_PLAYING;
  leaveInPeaceWhile(() => isRunning() && routeStackContains('channel_live'), scope, ['offer']);

  const progressNow = ({ status, progress, at }: Showing): number =>
    progress + (status === PlayStatus.PLAY_STATUS_PLAYING ? performance.now() - ahead - at : 0);

  async function showService(call: OperateVideoPlayer_CallCensor) {
    const { sendPicture } = await import('./sendPicture');
    await sendPicture(call, channelId, showing.peek()?.video.id ?? '', await screen?.picture());
  }

  function hear(told: bigint): number {
    heardAt = performance.now();
    ahead = Math.min(ahead, heardAt - Number(told));
    if (told > latest) latest = told;
    return Number(told);
  }

  on('operateVideoPlayer', ({ operation, operator: by, playStatus: status, playId, version: told, at: toldAt }) => {
    if (operation.case === 'playPermissionChange') {
      permission.value = operation.value.playPermission;
      return;
    }
    if (operation.case === 'playlistChange') {
      playlistChanges.value++;
      return;
    }
    if (operation.case === 'callCensor') {
      showService(operation.value).catch((error) => logInfo('channel_video', `the service sees nothing of the film: ${error}`));
      return;
    }
    const isForbidden = operation.case === 'stop' && operation.value.reason === StopReason.CENSOR_NOT_PASSED;
    if (!operation.case || (told < version && !isForbidden)) return;
    version = told;
    const at = hear(toldAt);
    if ('heartBeatDuration' in operation.value) reportMs.value = Math.max(reportMs.peek(), Number(operation.value.heartBeatDuration));
    if ('syncDuration' in operation.value) syncMs = Number(operation.value.syncDuration) || syncMs;
    if (operation.case === 'playerChange') {
      playerUid.value = operation.value.playerUid;
      return;
    }
    if (operation.case !== 'syncPlaying') operator.value = by;
    if (operation.case === 'play' && operation.value.videoInfo) {
      playerUid.value = by?.uid ?? 0n;
      const video = operation.value.videoInfo;
      showing.value = { video, playId, status, progress: 0, at };
    }
    if (operation.case === 'stop') {
      showing.value = undefined;
      if (isForbidden && roles.isManager.peek()) showToast(lookupMessage('channel_video_forbid_push_toast'));
    }
    const now = showing.peek();
    if (now && 'playingProgress' in operation.value)
      showing.value = { ...now, status, progress: Number(operation.value.playingProgress), at };
    if (operation.case === 'changeProgress' && by && by.uid !== currentUserId.peek())
      showToast(lookupMessage('channel_video_user_change_progress', { name: by.nickname }));
  });

  function take({ videoInfo, playPermission, videoPlayStatus, playingProgress, videoOperator, playId, at: toldAt }: ChannelVideoInfo) {
    permission.value = playPermission;
    const at = hear(toldAt);
    operator.value = videoOperator;
    showing.value = videoInfo?.id
      ? { video: videoInfo, playId, status: videoPlayStatus, progress: Number(playingProgress), at }
      : undefined;
  }
  async function refresh(): Promise<void> {
    const before = latest;
    const { info: now } = await unaryCall(Media.method.getChannelVideoInfo, { channelId }, { silent: true, signal: scope.signal });
    if (now && latest !== before && now.at < latest) return refresh(); // the answer was on its way when something changed
    if (now) take(now);
  }
  whenHeard(refresh);
  reportWatching(channelId, showing, scope);
  // The service tells every few seconds how far the film is. If it doesn't, something got lost.
  setScopedInterval(
    scope,
    () => {
      if (isRunning() && performance.now() - heardAt > 3 * syncMs) refresh().catch(() => {});
    },
    REPORT_MS,
  );

  function report() {
    const position = screen?.position();
    const now = showing.peek();
    if (!isMine.peek() || !now || position === undefined || now.status !== PlayStatus.PLAY_STATUS_PLAYING) return;
    const request = { channelId, videoId: now.video.id, playingProgress: BigInt(Math.round(position)) };
    unaryCall(Media.method.reportVideoProgress, request, { silent: true, signal: scope.signal }).then(
      ({ status }) => {
        if (status === ReportVideoProgressStatus.NOT_PLAYER) playerUid.value = 0n;
      },
      (error) => logInfo('channel_video', `a report got lost: ${error}`),
    );
  }
  watch(scope, () => {
    const timer = setInterval(report, reportMs.value || REPORT_MS);
    return () => clearInterval(timer);
  });

  const operate = (operation: Operation, videoId = showing.peek()?.video.id ?? '') =>
    unaryCall(Media.method.operateVideoPlayer, { channelId, videoId, operation }, { signal: scope.signal });
  const setProgress = (name: 'pause' | 'resume' | 'changeProgress') => (position: number) =>
    operate({ case: name, value: { playingProgress: BigInt(Math.round(position)) } } as Operation);

  async function refreshPlaylist() {
    playlist.value = (await unaryCall(Media.method.getVideoPlaylist, { channelId }, { signal: scope.signal })).videoList;
  }

  return {
    /** Rooms in which people watch. */
    isCinema: computed(() => info.has('films')),
    showing: showing as ReadonlySignal<Showing | undefined>,
    operator: operator as ReadonlySignal<VideoOperator | undefined>,
    permission: permission as ReadonlySignal<readonly PlayPermission[]>,
    playlist: playlist as ReadonlySignal<readonly Video[]>,
    playlistChanges: playlistChanges as ReadonlySignal<number>,
    mayOperate: mayPlayIn(roles, permission),
    progressNow,
    /** Whoever shows the film tells where it is; returns how to stop that. */
    followedBy(shows: Screen) {
      screen = shows;
      return () => {
        if (screen === shows) screen = undefined;
      };
    },
    play: (video: Video, { isReplay = false, fromPlaylist = false } = {}) =>
      operate({ case: 'play', value: { video, isReplay, fromPlaylist } }, video.id),
    pause: setProgress('pause'),
    resume: setProgress('resume'),
    seek: setProgress('changeProgress'),
    stop: () => operate({ case: 'stop', value: {} }),
    /** Told by the device of whoever began it, where the service doesn't know how long the film lasts. */
    finish: () => (isMine.peek() ? operate({ case: 'videoFinished', value: {} }) : undefined),
    /** Tells the room what only the video's own player knows. */
    describe: (video: Video) =>
      isMine.peek()
        ? unaryCall(Media.method.resetVideoInfo, { channelId, videoId: video.id, video }, { silent: true, signal: scope.signal })
        : undefined,
    async setPermission(playPermission: PlayPermission[]) {
      await unaryCall(Media.method.setPermission, { channelId, playPermission });
      permission.value = playPermission;
    },
    refreshPlaylist,
    async enqueue(videoId: string) {
      await unaryCall(Media.method.operateVideoPlaylist, { channelId, operation: { case: 'addVideo', value: { videoId } } });
      await refreshPlaylist();
    },
    async dequeue(playlistRowId: string) {
      await unaryCall(Media.method.operateVideoPlaylist, { channelId, operation: { case: 'delVideo', value: { playlistRowId } } });
      playlist.value = playlist.peek().filter((video) => video.playlistRowId !== playlistRowId);
    },
  };
}

export type Films = ReturnType<typeof createFilms>;
