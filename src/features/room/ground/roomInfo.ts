import { computed, signal } from '@preact/signals';
import { watch } from '#core/scope';
import { currentUserId } from '#core/session';
import { GameType } from '#proto/channel/joining_pb';
import { ChannelType, CloseToTalk, MicMode } from '#proto/core/enums_pb';
import type { WebGameConfig } from '#proto/topic_channel/web_game_pb';
import { showNewAvatar } from '#ui/pictures/addresses';
import { createContributions } from './contributions';
import type { Ground } from './ground';
import { createKind } from './kinds';
import { createMore } from './more';
import { roomPictureKey } from './newPicture';

type Needed = 'id' | 'beat' | 'source' | 'followUid' | 'joined' | 'on' | 'whenHeard' | 'scope';

/** What the room is called, how it looks and what it allows. */
export function createRoomInfo(ground: Pick<Ground, Needed>) {
  const { id: channelId, joined, on, scope } = ground;
  const name = signal('');
  const password = signal('');
  const topic = signal('');
  const welcome = signal('');
  const background = signal('');
  const picture = signal('');
  const tabId = signal(0);
  const micMode = signal(MicMode.MIC_MODE_UNDEFINED);
  const seatCounts = signal<readonly number[]>([]);
  const webGame = signal<WebGameConfig | undefined>(undefined);
  const isChatClosed = signal(false);
  const areFiguresProhibited = signal(false);
  const isFavourite = signal(false);
  const more = createMore(ground);
  const feature = computed(() => more.value?.teamGameTabFeature ?? joined.value.teamGameTabFeature);
  const gameRoomId = signal('');

  watch(scope, () => {
    const { channelInfo, ...rest } = joined.value;
    name.value = channelInfo?.name ?? '';
    password.value = channelInfo?.password ?? '';
    topic.value = channelInfo?.topic || channelInfo?.topicContent || '';
    welcome.value = channelInfo?.welcomeMessage ?? '';
    isChatClosed.value = channelInfo?.closeToTalk === CloseToTalk.NOT_ALLOWED;
    areFiguresProhibited.value = channelInfo?.prohibitionOfFigure ?? false;
    background.value = rest.backgroundUrl;
    tabId.value = rest.tabId;
    micMode.value = rest.micMode;
    seatCounts.value = rest.micCountSet;
    webGame.value = rest.webGameConfig;
    isFavourite.value = rest.hadFavored;
  });
  watch(scope, () => {
    gameRoomId.value = feature.value?.tabRelevantTopic ?? '';
    picture.value = roomPictureKey(channelId, more.value?.avatarObjectKey ?? '');
  });
  on('channelTopicRelevant', ({ tabRelevantTopic }) => {
    gameRoomId.value = tabRelevantTopic;
  });
  on('channelOnlineEvent', ({ event }) => {
    if (event.case === 'updateName') name.value = event.value.name;
    if (event.case === 'updatePicture') {
      picture.value = roomPictureKey(channelId, event.value.objectKey);
      showNewAvatar('channel', channelId, picture.value);
    }
    if (event.case === 'updateWelcome') welcome.value = event.value.welcomeMessage;
    // It comes hidden, so who has just chosen it keeps theirs.
    if (event.case === 'lock' && !(password.peek() && event.value.opUid === currentUserId.peek())) password.value = event.value.password;
    if (event.case === 'unlock') password.value = '';
    if (event.case === 'updateTopic') topic.value = event.value.topic || event.value.topicContent;
    if (event.case === 'closeToTalk') isChatClosed.value = event.value.closeToTalk === CloseToTalk.NOT_ALLOWED;
    if (event.case === 'prohibitionOfFigure') areFiguresProhibited.value = event.value.prohibitionOfFigure;
  });
  on('channelBackground', (changed) => {
    background.value = changed.backgroundUri;
    if (changed.tabId) tabId.value = changed.tabId;
  });
  on('channelOpMic', ({ operation }) => {
    if (operation.case !== 'micModeChange') return;
    micMode.value = operation.value.micMode;
    seatCounts.value = operation.value.micCountSet;
    webGame.value = operation.value.webGameConfig;
  });
  on('webGameRoomConfig', (config) => {
    webGame.value = config;
  });

  const { displayId, channelInfo } = joined.peek();
  const type = channelInfo?.channelType || ChannelType.PERSONAL;
  return {
    displayId,
    /** A number worth having: it is shown with a badge. */
    hasNiceId: channelInfo?.niceIdStyle !== undefined,
    more,
    /** Who owns the room, as soon as more is known than the id. */
    owner: computed(() => more.value?.channelOwnerFeature?.channelOwnerInfo),
    ownerUid: channelInfo?.ownerUid ?? 0n,
    type,
    /** Made for one occasion: it has no settings of its own, and nobody keeps it. */
    isPassing: type === ChannelType.TEMPORARY_CHANNEL || type === ChannelType.COMPETITION,
    /** What the room is for. */
    tabId,
    tabName: computed(() => feature.value?.tabName || joined.value.tabName),
    tabLogo: computed(() => feature.value?.switchLogoUrl ?? ''),
    /** What its owner told about it: mode, ranks, players wanted. */
    choices: computed(() => feature.value?.secondaryTabSet ?? []),
    game: computed(() => feature.value?.gameType ?? GameType.GAME_DEFAULT),
    /** The room of that game in which these people meet, as the game numbers it */
    gameRoomId,
    /** Where people get the game when they play it outside, by the shops' own names for it */
    shops: computed(() => ({ android: feature.value?.androidPackageId ?? '', apple: feature.value?.iosAppId ?? '' })),
    /** The web page on which the room plays, and how the room looks around it */
    webGame,
    name,
    /** Empty unless the room is locked and the person may know it. */
    password,
    isLocked: computed(() => password.value !== ''),
    topic,
    welcome,
    background,
    /** Names the room's picture, so that a new one has an address of its own. */
    picture,
    /** With which house the owner works, if any */
    agency: computed(() => more.value?.clanInfo),
    micMode,
    ...createKind(micMode),
    /** How many seats the room may have. */
    seatCounts,
    isChatClosed,
    areFiguresProhibited,
    isFavourite,
    ...createContributions(ground),
  };
}

export type RoomInfo = ReturnType<typeof createRoomInfo>;
