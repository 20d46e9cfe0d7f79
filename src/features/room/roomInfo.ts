/*
 * Keeps the room's descriptive state as signals that start from the answer to joining and then
 * follow what the service pushes. Room events change the name, password, topic, chat permission,
 * background and microphone mode; the contribution also comes from a request and from gift pushes,
 * which write to the same signal. Values such as the lock, the logo and the game are computed from
 * these signals and have no state of their own.
 */
import { computed, signal } from '@preact/signals';
import { subscribePush } from '#core/push';
import { unaryCall } from '#core/rpc';
import type { Scope } from '#core/scope';
import { type AsyncQueryInfoAfterJoinChannelResp, GameType, type QuickJoinChannelResp } from '#proto/channel/joining_pb';
import { ChannelType, CloseToTalk } from '#proto/core/enums_pb';
import { GiftSrv } from '#proto/gift/gift_srv_pb';
import { GiftPushMessageSchema } from '#proto/gift/pushes_pb';
import { ContributionPeriod } from '#proto/gift/rankings_pb';
import type { OnRoomEvent } from './roomEvents';

/** What the room is called, how it looks and what it allows. */
export function createRoomInfo(joined: QuickJoinChannelResp, on: OnRoomEvent, scope: Scope) {
  // It can be missing, hence the fallback on each value read from it below.
  const { channelInfo } = joined;
  const name = signal(channelInfo?.name ?? '');
  const password = signal(channelInfo?.password ?? '');
  // Here an empty topic has to fall through to the second field, which ?? would not do. The event
  // for a changed topic follows the same rule.
  const topic = signal(channelInfo?.topic || channelInfo?.topicContent || '');
  const welcome = signal(channelInfo?.welcomeMessage ?? '');
  const background = signal(joined.backgroundUrl);
  const micMode = signal(joined.micMode);
  // Chat is closed for exactly one value; a missing channelInfo or any other setting leaves it
  // open.
  const isChatClosed = signal(channelInfo?.closeToTalk === CloseToTalk.NOT_ALLOWED);
  const areFiguresProhibited = signal(channelInfo?.prohibitionOfFigure ?? false);
  const isFavourite = signal(joined.hadFavored);
  const onlineCount = signal(0);
  const contribution = signal(0n);
  /** What the service tells a moment after the entrance. */
  const more = signal<AsyncQueryInfoAfterJoinChannelResp | undefined>();

  // One event carries one case, so at most one of these lines acts and unknown cases change
  // nothing. isLocked is computed from the password, so locking and unlocking need no second
  // signal.
  on('channelOnlineEvent', ({ event }) => {
    if (event.case === 'updateName') name.value = event.value.name;
    if (event.case === 'lock') password.value = event.value.password;
    if (event.case === 'unlock') password.value = '';
    if (event.case === 'updateTopic') topic.value = event.value.topic || event.value.topicContent;
    if (event.case === 'closeToTalk') isChatClosed.value = event.value.closeToTalk === CloseToTalk.NOT_ALLOWED;
    if (event.case === 'prohibitionOfFigure') areFiguresProhibited.value = event.value.prohibitionOfFigure;
  });
  const tabId = signal(joined.tabId);
  const tabName = signal(joined.tabName);
  // The fuller answer wins as soon as it has the feature; until then the one from joining serves.
  // If neither has it, the logo, choices and game below take their defaults.
  const feature = computed(() => more.value?.teamGameTabFeature ?? joined.teamGameTabFeature);

  on('channelBackground', (changed) => {
    background.value = changed.backgroundUri;
    // A changed background may come without a tab; then the zero must not wipe out the known one.
    if (changed.tabId) tabId.value = changed.tabId;
  });
  on('channelContribution', (now) => {
    onlineCount.value = now.onlineCount;
    // A total of 0n counts as not told: with 500n known, an event with 0n leaves 500n. The online
    // count beside it is taken even when it is zero.
    if (now.totalContribution) contribution.value = now.totalContribution;
  });
  const thisWeek = { channelId: joined.channelId, contributionType: ContributionPeriod.WEEK };
  unaryCall(GiftSrv.method.getContributionList, thisWeek, { silent: true, signal: scope.signal }).then(
    ({ total }) => {
      contribution.value = total;
    },
    () => {}, // the next gift brings it
  );
  subscribePush(
    GiftPushMessageSchema,
    ({ event }) => {
      // This subscription isn't bound to a room, unlike the events above, so the id has to be
      // compared or another room's total would be shown here.
      if (event.case === 'contributionChanged' && event.value.channelId === joined.channelId)
        contribution.value = event.value.totalContribution;
    },
    scope,
  );
  on('channelOpMic', ({ operation }) => {
    if (operation.case === 'micModeChange') micMode.value = operation.value.micMode;
  });

  // Signals are handed out as they are, so whoever holds this object can write to them too.
  // Nothing above fills `more`: the owner stays undefined until that is done from outside.
  return {
    displayId: joined.displayId,
    /** A number worth having: it is shown with a badge. */
    hasNiceId: channelInfo?.niceIdStyle !== undefined,
    more,
    /** Who owns the room, as soon as more is known than the id. */
    owner: computed(() => more.value?.channelOwnerFeature?.channelOwnerInfo),
    ownerUid: channelInfo?.ownerUid ?? 0n,
    type: channelInfo?.channelType || ChannelType.PERSONAL,
    /** What the room is for. */
    tabId,
    tabName,
    tabLogo: computed(() => feature.value?.switchLogoUrl ?? ''),
    /** What its owner told about it: mode, ranks, players wanted. */
    choices: computed(() => feature.value?.secondaryTabSet ?? []),
    game: computed(() => feature.value?.gameType ?? GameType.GAME_DEFAULT),
    name,
    /** Empty unless the room is locked and the person may know it. */
    password,
    isLocked: computed(() => password.value !== ''),
    topic,
    welcome,
    background,
    micMode,
    isChatClosed,
    areFiguresProhibited,
    isFavourite,
    onlineCount,
    contribution,
  };
}

export type RoomInfo = ReturnType<typeof createRoomInfo>;
