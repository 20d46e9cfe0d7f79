import type { MessageInitShape } from '@bufbuild/protobuf';
import { computed, signal } from '@preact/signals';
import { logInfo } from '#core/log';
import { catchUp } from '#core/push';
import { ServiceError, StatusCode, unaryCall } from '#core/rpc';
import { setScopedTimeout } from '#core/scope';
import { currentUserId } from '#core/session';
import { lookupMessage } from '#l10n';
import { Channel } from '#proto/channel/channel_pb';
import type { CouplePositionInfo } from '#proto/channel/couple_pb';
import { HugUpType, MicSpaceMode, MicStatus } from '#proto/channel/enums_pb';
import type { ChannelOperateMic } from '#proto/channel/mic_events_pb';
import { type MicSpace, MicType } from '#proto/channel/mic_space_pb';
import type { GetMicListResp, OperateMicReqSchema } from '#proto/channel/seats_pb';
import { type TagCollection, WellKnownType } from '#proto/core/tags/tags_pb';
import { showLocalizedToast } from '#ui/overlay/toast';
import type { Ground } from './ground';

type Operation = MessageInitShape<typeof OperateMicReqSchema>['operation'];

const REFETCH_MS = 3_000;

/** The cards of a player who is found by another number now */
const withGameId = ([card, ...others]: readonly TagCollection[], value: string): TagCollection[] =>
  card
    ? [
        {
          ...card,
          sections: card.sections.map((section) =>
            section.wellKnownType === WellKnownType.GAME_ID && section.textInput
              ? { ...section, textInput: { ...section.textInput, value } }
              : section,
          ),
        },
        ...others,
      ]
    : [];

/**
 * The numbered seats of one room. The service owns them and counts every change: what is older than what is known
 * changes nothing, and a number that was skipped means that the list has to be fetched again.
 */
export function createSeats(ground: Pick<Ground, 'id' | 'firstSeats' | 'game' | 'on' | 'whenHeard' | 'scope'>) {
  const { id: channelId, firstSeats, game, on, whenHeard, scope } = ground;
  const all = signal<readonly MicSpace[]>([]);
  const isLoaded = signal(false);
  const autoLock = signal(false);
  const autoInvite = signal(true);
  const spaceMode = signal(MicSpaceMode.FIXED_MODE);
  /** Partners who sit side by side */
  const couples = signal<readonly CouplePositionInfo[]>([]);
  let version = 0n;
  /** What was pushed while the list is being fetched, to be applied to it again. */
  let meanwhile: ChannelOperateMic[] | undefined;
  let cancelRefetch = () => {};

  const mine = computed(() => all.value.find((seat) => seat.micUid === currentUserId.value && seat.micUid > 0n));

  /** Nobody sits there, and they aren't locked. */
  const free = computed(() => all.value.filter(({ micUid, micStatus }) => !micUid && micStatus !== MicStatus.LOCK));
  /** Whether a listener finds a seat: those of the hosts are not for them. */
  const hasFree = computed(() => free.value.some(({ micType }) => micType !== MicType.HOST_MIC));

  function put(changed: readonly (MicSpace | undefined)[]) {
    const byNumber = new Map(changed.flatMap((seat) => (seat ? [[seat.micId, seat] as const] : [])));
    all.value = all.peek().map((seat) => byNumber.get(seat.micId) ?? seat);
  }

  const replace = (seats: readonly MicSpace[]) => {
    if (seats.length) all.value = [...seats].sort((one, other) => one.micId - other.micId);
  };

  /** The room is laid out anew, perhaps without the person's seat. */
  function layOut(seats: readonly MicSpace[]) {
    const wasSeated = mine.peek() !== undefined;
    replace(seats);
    if (wasSeated && !mine.peek()) showLocalizedToast('channel_self_be_remove_from_mic');
  }

  function apply({ operation }: ChannelOperateMic) {
    if (operation.case === 'holdMic') put([operation.value.space]);
    if (operation.case === 'releaseMic') put([operation.value.space, ...operation.value.allSpaces]);
    if (operation.case === 'kickMic' || operation.case === 'hugUpMic') put([operation.value.targetSpace]);
    if (operation.case === 'changeMic') put([operation.value.fromSpace, operation.value.targetSpace]);
    if (operation.case === 'micStateChange' || operation.case === 'pkMicCounterChange') put(operation.value.spaces);
    if (operation.case === 'autoLockMic') replace(operation.value.spaces);
    if (operation.case === 'micModeChange' || operation.case === 'switchMicSpaceMode') layOut(operation.value.spaces);
  }

  /** What holds for all seats is told by these pushes alone, so it counts also when the seats are known better already. */
  function applySettings({ operation }: ChannelOperateMic) {
    if (operation.case === 'autoInviteMic') autoInvite.value = operation.value.autoInvite;
    if (operation.case === 'autoLockMic') autoLock.value = operation.value.autoLock;
    if (operation.case === 'switchMicSpaceMode') spaceMode.value = operation.value.micSpaceMode;
  }

  on('channelOpMic', (push) => {
    if (push.channelId !== channelId) return;
    meanwhile?.push(push);
    const removed = push.operation.case === 'kickMic' && push.operation.value.oldSpace?.micUid;
    if (removed && removed === currentUserId.peek()) showLocalizedToast('channel_self_be_remove_from_mic');
    applySettings(push);
    if (push.version < version) return;
    if (push.version > version + 1n && isLoaded.peek()) {
      logInfo('channel_live_manager', `retry getMicList after 3s, for (${push.version} - ${version} > 1)`);
      cancelRefetch();
      cancelRefetch = setScopedTimeout(scope, () => void refresh(), REFETCH_MS);
    }
    version = push.version;
    apply(push);
  });

  on('coupleMicUserShowInfo', ({ Infos }) => {
    couples.value = Infos;
  });

  on('channelMicInfo', ({ channelId: where, info }) => {
    if (where !== channelId || !info.case) return;
    const seat = all.peek().find(({ micUid }) => micUid === info.value.uid);
    if (!seat) return;
    const tagCollection = info.case === 'tagsInfo' ? info.value.tagCollections : withGameId(seat.tagCollection, info.value.gameId);
    put([{ ...seat, tagCollection }]);
  });

  let fetching: Promise<void> | undefined;
  function fetchOnce(): Promise<void> {
    fetching ??= fetchAll().finally(() => {
      fetching = undefined;
    });
    return fetching;
  }
  /** Asks the service for all seats, once for all who ask at the same time; and again by itself where no answer came. */
  const refresh = (): Promise<void> => catchUp(fetchOnce, scope);

  function takeList(list: GetMicListResp) {
    autoLock.value = list.autoLock;
    autoInvite.value = list.autoInvite;
    spaceMode.value = list.micSpaceMode;
    couples.value = list.Infos;
    replace(list.spaces);
    if (list.version > version) version = list.version;
    isLoaded.value = true;
  }

  async function fetchAll() {
    const pushed: ChannelOperateMic[] = [];
    meanwhile = pushed;
    try {
      const list = await unaryCall(Channel.method.getMicList, { channelId }, { silent: true, signal: scope.signal });
      takeList(list);
      for (const push of pushed.filter(({ version }) => version > list.version)) {
        applySettings(push);
        apply(push);
      }
    } finally {
      meanwhile = undefined;
    }
  }

  if (firstSeats) takeList(firstSeats);
  whenHeard(refresh);

  /** Tells the service a wish about seats. Its answer holds all seats as they are then. */
  async function operate(operation: Operation) {
    try {
      const answer = await unaryCall(Channel.method.operateMic, { channelId, operation }, { signal: scope.signal });
      if (answer.version >= version) {
        version = answer.version;
        replace(answer.spaces);
      }
    } catch (error) {
      // Somebody was faster, and the person saw a free seat: show who sits there.
      if (error instanceof ServiceError && error.reason === 'MIC_OTHER_USER_HOLDING') void refresh();
      throw error;
    }
  }

  function needFreedomOf(uid: bigint | undefined) {
    if (uid && game.isPlaying(uid)) throw new ServiceError(StatusCode.refusedByApp, lookupMessage('channel_mic_can_not_operate'));
  }

  const setStatus = (micId: number, newStatus: MicStatus) =>
    operate({ case: 'setMicStatusReq', value: { micSpace: { micId }, newStatus } });

  /** Takes the seat, or moves to it; 0 is for any that suits the person. Managers open a locked one with it. */
  async function take(micId: number): Promise<void> {
    const from = mine.peek();
    if (from?.micId === micId) return;
    needFreedomOf(from?.micUid);
    if (from) await operate({ case: 'changeMicReq', value: { fromSpace: { micId: from.micId }, targetSpace: { micId }, unlock: true } });
    else await operate({ case: 'holdMicReq', value: { micId, unlock: true } });
  }

  return {
    all,
    isLoaded,
    mine,
    free,
    hasFree,
    autoLock,
    autoInvite,
    spaceMode,
    /** Whether these two are partners, and the room shows it while they sit side by side. */
    isCouple: (one: bigint, other: bigint): boolean =>
      couples.value.some(({ showCp, cpUserMic }) => showCp && `${one}` in cpUserMic && `${other}` in cpUserMic),
    refresh,

    take,
    leave: async () => {
      const seat = mine.peek();
      needFreedomOf(seat?.micUid);
      if (seat) await operate({ case: 'releaseMicReq', value: { micId: seat.micId } });
    },
    lock: (micId: number) => setStatus(micId, MicStatus.LOCK),
    mute: (micId: number) => setStatus(micId, MicStatus.MUTE),
    /** Opens a locked or muted seat again. */
    restore: (micId: number) => setStatus(micId, MicStatus.NORMAL),
    setAll: (newStatus: MicStatus) => operate({ case: 'multiSetMicStatusReq', value: { newStatus } }),
    /** Brings somebody of the room onto a seat, the first free one unless it is named. They are asked whether they want to talk. */
    bringUp: (targetUid: bigint, micId = 0) => operate({ case: 'hugUpMicReq', value: { micId, targetUid, hugUpType: HugUpType.INVITE } }),
    /** The same for who has queued for a seat, and so wants to. */
    bringUpFromQueue: (targetUid: bigint) => operate({ case: 'hugUpMicReq', value: { targetUid, hugUpType: HugUpType.RANK } }),
    /** Takes whoever sits there off the seat. */
    removeFrom: async (micId: number) => {
      needFreedomOf(all.peek().find((seat) => seat.micId === micId)?.micUid);
      await operate({ case: 'kickMicReq', value: { targetSpace: { micId } } });
    },
    setAutoLock: (wanted: boolean) => operate({ case: 'autoLockReq', value: { autoLock: wanted } }),
    setAutoInvite: (wanted: boolean) => operate({ case: 'autoInviteReq', value: { autoInvite: wanted } }),
    setCount: (micCount: number) => operate({ case: 'setMicCountReq', value: { micCount } }),
    setSpaceMode: (micSpaceMode: MicSpaceMode, fixedMicCount = 0) =>
      operate({ case: 'setMicSpaceModeReq', value: { micSpaceMode, fixedMicCount } }),

    /** The service knows of this version, perhaps from a time when no push could arrive. */
    expectVersion: (known: bigint) => void (known > version && refresh()),
  };
}

export type Seats = ReturnType<typeof createSeats>;
