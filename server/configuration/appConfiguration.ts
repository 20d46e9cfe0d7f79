import type { MessageInitShape } from '@bufbuild/protobuf';
import { ConfigType, EnterToastType, type GetConfigRespSchema, ShareMode, TimesLimitTimeType } from '#proto/app/configuration_pb';
import { ballFilm } from '#server/room/media/cinema';
import { lightsUrl } from '#server/room/media/studio/lights';
import { commonQuestions } from './commonQuestions';
import { named } from './names';

const perDay = (times: number) => ({ times, timeType: TimesLimitTimeType.DAY, timeCount: 1 });
const everySeconds = (timeCount: number) => ({ times: 1, timeType: TimesLimitTimeType.DURATION, timeCount });

/** How much memory a device of each tier has. What a room may ask of it is the app's to know. */
const androidTiers = [
  { tierName: 'high', minMemoryMb: 6144n },
  { tierName: 'mid', minMemoryMb: 4096n },
  { tierName: 'low', minMemoryMb: 0n },
];

/** The tab that the app opens on: rooms, Discover, what goes on now, messages or Me, counted from 0 */
const mainTabPosition = 0;

/** To which apps things can be shared, beside the phone's own way */
const { SHARE_MODE_FACEBOOK, SHARE_MODE_TWITTER, SHARE_MODE_WHATSAPP, SHARE_MODE_LINK } = ShareMode;
const shareModes = [SHARE_MODE_FACEBOOK, SHARE_MODE_TWITTER, SHARE_MODE_WHATSAPP, SHARE_MODE_LINK] as const;

/** What people can say to a player whom they don't know, as the app words it */
const appText = (id: string) => ({ namespace: 'app', id });
const toWomen = [appText('teammate_matching_say_hi_to_woman')];
const toMen = [appText('teammate_matching_say_hi_to_man')];
const firstWords = { maleToFemaleMsg: toWomen, femaleToFemaleMsg: toWomen, maleToMaleMsg: toMen, femaleToMaleMsg: toMen };

/** What the app asks for section by section, in somebody's language. */
export function appConfigurationIn(language: string): { readonly [Section in ConfigType]?: MessageInitShape<typeof GetConfigRespSchema> } {
  const text = (english: string) => ({ defaultValue: named(english, language) });
  const topic = (feedbackTopicKey: string, name: string) => ({ feedbackTopicKey, localizableTopicName: text(name) });
  // The app searches GIPHY itself: its key is no secret.
  const { GIPHY_API_KEY } = process.env;
  return {
    [ConfigType.SIGN_UP]: { signUpConfig: { showGender: true } },
    [ConfigType.SHARE]: { shareConfig: { shareAmountLimit: 99, shareModeList: [...shareModes] } },
    [ConfigType.IM_RANDOM_MSG]: { imRandomMsgConfig: { imRandomMsgHomeConfig: firstWords, imRandomMsgRegisterConfig: firstWords } },
    [ConfigType.CHANNEL]: {
      channelConfig: {
        ktvBgVideoUrlV2: lightsUrl,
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
        questionGroupList: Object.entries(commonQuestions).map(([group, questions]) => ({
          groupKey: group,
          localizableGroupName: text(group),
          questionsAndAnswers: questions.map(({ question, answer }) => ({
            questionKey: question,
            localizableQuestion: text(question),
            localizableAnswer: text(answer),
          })),
        })),
        feedbackTopicList: [
          topic('sound', 'Sound and microphone'),
          topic('payment', 'Coins and payment'),
          topic('behaviour', 'Somebody’s behavior'),
          topic('voice-ball-topic', 'Quick chat'),
          topic('other', 'Something else'),
        ],
      },
    },
    [ConfigType.USER_GUIDE]: {
      userGuideConfig: {
        userGameTogetherFail: { leaveChannelTimes: 3 },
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
    [ConfigType.ONCE]: { onceConfig: { mainTabPosition, performance: { androidTiers }, voiceBallVideoUrl: ballFilm } },
    [ConfigType.CHAT_QUICK_MSG]: {
      chatQuickMsgConfig: {
        quickMsg: ['Hello!', 'Nice to meet you', 'Shall we play?', 'Come to my room', 'See you later'].map(text),
      },
    },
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
