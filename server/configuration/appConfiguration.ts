import type { MessageInitShape } from '@bufbuild/protobuf';
import { ConfigType, EnterToastType, type GetConfigRespSchema, ShareMode, TimesLimitTimeType } from '#proto/app/configuration_pb';
import { named } from './names';

const perDay = (times: number) => ({ times, timeType: TimesLimitTimeType.DAY, timeCount: 1 });
const everySeconds = (timeCount: number) => ({ times: 1, timeType: TimesLimitTimeType.DURATION, timeCount });

/** How much memory a device of each tier has. What a room may ask of it is the app's to know. */
const tiers = (high: bigint, mid: bigint) => [
  { tierName: 'high', minMemoryMb: high },
  { tierName: 'mid', minMemoryMb: mid },
  { tierName: 'low', minMemoryMb: 0n },
];

type Section = Exclude<ConfigType, ConfigType.TYPE_UNDEFINED | ConfigType.ALL>;

/** What the app asks for section by section, in somebody's language. */
export function appConfigurationIn(language: string): Record<Section, MessageInitShape<typeof GetConfigRespSchema>> {
  const text = (english: string) => ({ defaultValue: named(english, language) });
  const topic = (feedbackTopicKey: string, name: string) => ({ feedbackTopicKey, localizableTopicName: text(name) });
  // The app searches GIPHY itself: its key is no secret.
  const { GIPHY_API_KEY } = process.env;
  return {
    [ConfigType.SIGN_UP]: { signUpConfig: { showGender: true, showBirthday: true } },
    [ConfigType.SHARE]: {
      shareConfig: {
        shareModeList: [
          ShareMode.SHARE_MODE_LINK,
          ShareMode.SHARE_MODE_WHATSAPP,
          ShareMode.SHARE_MODE_FACEBOOK,
          ShareMode.SHARE_MODE_TWITTER,
        ],
        shareAmountLimit: 99,
      },
    },
    [ConfigType.MINIGAME]: { minigameWindowConfig: { open: true } },
    [ConfigType.CHANNEL]: {
      channelConfig: {
        musicCopyrightStatement: text('Play only music that you may share. The room’s owner answers for it.'),
        enterToastItemList: [
          // Of what somebody brings along, the first is shown.
          { enterToastType: EnterToastType.ENTER_TOAST_RIDE, priority: 1 },
          { enterToastType: EnterToastType.ENTER_TOAST_CONTRIBUTION, priority: 2 },
          { enterToastType: EnterToastType.ENTER_TOAST_COMMON, priority: 3 },
        ],
        gameHelperDuration: 30,
      },
    },
    [ConfigType.FEEDBACK]: {
      feedbackConfig: {
        feedbackTopicList: [
          topic('sound', 'Sound and microphone'),
          topic('payment', 'Coins and payment'),
          topic('behaviour', 'Somebody’s behaviour'),
          topic('other', 'Something else'),
        ],
      },
    },
    [ConfigType.USER_GUIDE]: {
      userGuideConfig: {
        userGameTogetherFail: { timesLimit: [perDay(1)], leaveChannelTimes: 3, gameSuccessDuration: 300 },
        userGameTogetherSuccess: {
          timesLimit: [perDay(1)],
          leaveChannelTimes: 1,
          endMinigameTimes: 1,
          minigameDuration: 120,
          gameSuccessDuration: 600,
        },
        userNoAct: { newUserNoActDur: 15, oldUserNoActDur: 60 },
        userFollowGuide: { chatRoom: 180, partyRoom: 300 },
        autoInviteHoldMic: {
          dayLimit: perDay(3),
          differenceRoom: everySeconds(600),
          sameRoom: everySeconds(3600),
          delayInvite: 10,
          gameChannelDayLimit: perDay(3),
        },
      },
    },
    [ConfigType.EMOJI]: { emojiConfig: { enableGiphy: Boolean(GIPHY_API_KEY), giphyToken: GIPHY_API_KEY } },
    [ConfigType.WANTED]: { wantedConfig: { wordCount: 120 } },
    [ConfigType.ONCE]: { onceConfig: { performance: { androidTiers: tiers(6144n, 4096n), iosTiers: tiers(5120n, 3072n) } } },
    [ConfigType.CHAMPION]: { championConfig: { allowCountryList: ['ID', 'PH', 'MY', 'TH', 'BR', 'EG', 'SA', 'TR'] } },
    [ConfigType.CHAT_QUICK_MSG]: {
      chatQuickMsgConfig: {
        quickMsg: ['Hello!', 'Nice to meet you', 'Shall we play?', 'Come to my room', 'See you later'].map(text),
      },
    },
    [ConfigType.IM_RANDOM_MSG]: {},
    [ConfigType.SVIP]: { svipConfig: {} },
  };
}

/** Why somebody or something can be reported. */
export const reportReasons = {
  insult: 'Insults or threats',
  sexual: 'Sexual content',
  fraud: 'Fraud or begging for coins',
  minor: 'A child is in danger',
  spam: 'Advertising',
  other: 'Something else',
};
