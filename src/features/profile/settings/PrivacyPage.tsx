/*
 * Shows who may write to the signed-in person, who may follow them into rooms, and a set of plain
 * switches. `WithPrivacy` holds back the content until the settings are known, so what is drawn
 * below can read them synchronously. Each row reads through `privacyChoice` or `privacySwitch` and
 * writes through the matching setter, whose failure is shown as a request error. A setting for
 * which these give undefined is left out or, for private messages, disabled.
 */
import { openPage, type PageProps } from '#core/pages';
import { myUserInfo } from '#features/account';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { Gender } from '#proto/core/enums_pb';
import { ChoiceValueVal as Choice, PrivacyTypeTyp } from '#proto/profile/privacy_pb';
import { ChoiceRow, SectionList, SettingRow, SwitchRow } from '#ui/lists/rows';
import { runWithLoading, showActionSheet, showRequestError } from '#ui/overlay';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { privacyChoice, privacySwitch, setPrivacyChoice, setPrivacySwitch } from './privacy';
import { WithPrivacy } from './WithPrivacy';

/**
 * The order here is the order in the action sheet. The texts also serve to name the current choice
 * in the row.
 */
const writers = [
  { choice: Choice.IM_ALLOW_FRIENDS_TO_CHAT, text: 'privacy_app_private_message_option_friends' },
  { choice: Choice.IM_ALLOW_FOLLOWING_TO_CHAT, text: 'privacy_app_private_message_option_follow' },
  { choice: Choice.IM_ALLOW_ALL_TO_CHAT, text: 'privacy_app_private_message_option_all' },
] as const;

/**
 * Refusing everybody isn't listed, because the switch above these rows stands for it.
 */
const followers = [
  { choice: Choice.FOLLOW_INTO_CHANNEL_ALLOW_FRIENDS_TO_FOLLOW, text: 'privacy_app_follow_channel_option_friends' },
  { choice: Choice.FOLLOW_INTO_CHANNEL_ALLOW_FRIENDS_AND_FOLLOWERS_TO_FOLLOW, text: 'privacy_app_follow_channel_option_fans' },
  { choice: Choice.FOLLOW_INTO_CHANNEL_ALLOW_ALL_TO_FOLLOW, text: 'privacy_app_follow_channel_option_all' },
] as const;

interface Switch {
  title: PlainMessageKey;
  caption?: PlainMessageKey;
}

/** What is switched on and off here. The others are chosen above, or the service offers no choice. */
const switches: Readonly<Record<PrivacyTypeTyp, Switch | undefined>> = {
  [PrivacyTypeTyp.SHOW_CHANNEL_IN_HOME]: {
    title: 'privacy_app_channel_recommend_title',
    caption: 'privacy_app_channel_recommend_content',
  },
  [PrivacyTypeTyp.VISIT_TRACE]: {
    title: 'privacy_app_show_my_visit_option_title',
    caption: 'privacy_app_show_my_visit_option_description',
  },
  [PrivacyTypeTyp.OVO]: { title: 'am_fix_translation_212' },
  [PrivacyTypeTyp.FOLLOW_INTO_CHANNEL]: undefined,
  [PrivacyTypeTyp.IM]: undefined,
  [PrivacyTypeTyp.ONLINE]: undefined,
  [PrivacyTypeTyp.PLANET_MATCHING]: undefined,
  [PrivacyTypeTyp.PLAYMATE_RECOMMEND]: undefined,
  [PrivacyTypeTyp.VOICE_ON_CALL]: undefined,
};

/** Who may reach the signed-in person, and what they learn. */
const PrivacyPage = (_: PageProps<'myPrivacy'>) => (
  <div class="flex size-full flex-col bg-fill">
    <ThemedTopBar title={lookupMessage('privacy_app_title')} />
    <div class="min-h-0 flex-1 overflow-y-auto pb-[max(24px,env(safe-area-inset-bottom))]">
      <WithPrivacy>{() => <Choices />}</WithPrivacy>
    </div>
  </div>
);
export default PrivacyPage;

function Choices() {
  // Undefined when the setting isn't known or holds a value that `writers` doesn't list. The row
  // then shows no value and can't be tapped.
  const current = writers.find(({ choice }) => choice === privacyChoice(PrivacyTypeTyp.IM));
  const choose = () =>
    showActionSheet(
      writers.map(({ choice, text }) => ({
        label: lookupMessage(text),
        action: () => runWithLoading(() => setPrivacyChoice(PrivacyTypeTyp.IM, choice)).catch(showRequestError),
      })),
      { label: 'privacy_app_private_message' },
    );
  return (
    <>
      <FollowIntoRooms />
      <SectionList class="m-4 rounded-card">
        <SettingRow
          title={lookupMessage('privacy_app_private_message')}
          value={current && lookupMessage(current.text)}
          disabled={!current}
          onTap={choose}
        />
        {Object.entries(switches).map(([key, row]) => {
          // Object keys come back as strings, so the type has to be made a number again before it
          // is compared. Integer keys are also listed in ascending order, so the rows follow the
          // numbers of the enum and not the order in which `switches` is written.
          const type = Number(key) as PrivacyTypeTyp;
          const isOn = privacySwitch(type);
          // False must still draw a row, hence the comparison with undefined. Left out are types
          // without a text here and those for which the service gives no switch or has disabled
          // it.
          if (!row || isOn === undefined) return null;
          return (
            <SwitchRow
              key={type}
              title={lookupMessage(row.title)}
              caption={row.caption && lookupMessage(row.caption)}
              checked={isOn}
              onChange={(next) => setPrivacySwitch(type, next).catch(showRequestError)}
            />
          );
        })}
      </SectionList>
      <SectionList class="mx-4 overflow-hidden rounded-card">
        <SettingRow title={lookupMessage('my_blacklist')} onTap={() => void openPage('mySettingBlackList')} />
      </SectionList>
    </>
  );
}

/** Who may come after the person into the rooms where they are. */
function FollowIntoRooms() {
  const current = privacyChoice(PrivacyTypeTyp.FOLLOW_INTO_CHANNEL);
  if (current === undefined) return null;
  // Any value but the refusal counts as on. One that `followers` doesn't list would therefore show
  // the three rows with none of them marked.
  const isOn = current !== Choice.FOLLOW_INTO_CHANNEL_NOT_ALLOW_FOLLOW;
  const set = (choice: Choice) => setPrivacyChoice(PrivacyTypeTyp.FOLLOW_INTO_CHANNEL, choice);
  // Off and on share one stored value, so turning off overwrites the earlier choice and turning on
  // needs a starting one. Somebody who had chosen fans, then switched off and on, gets this value
  // and not fans. It is everybody for men, and friends for all others, also while the user info
  // isn't there.
  const first =
    myUserInfo.value?.gender === Gender.MALE
      ? Choice.FOLLOW_INTO_CHANNEL_ALLOW_ALL_TO_FOLLOW
      : Choice.FOLLOW_INTO_CHANNEL_ALLOW_FRIENDS_TO_FOLLOW;
  return (
    <SectionList class="mx-4 mt-4 rounded-card">
      <SwitchRow
        title={lookupMessage('privacy_app_follow_channel')}
        checked={isOn}
        onChange={(next) => set(next ? first : Choice.FOLLOW_INTO_CHANNEL_NOT_ALLOW_FOLLOW).catch(showRequestError)}
      />
      {isOn &&
        followers.map(({ choice, text }) => (
          <ChoiceRow
            key={choice}
            title={lookupMessage(text)}
            chosen={choice === current}
            onChoose={() => runWithLoading(() => set(choice)).catch(showRequestError)}
          />
        ))}
    </SectionList>
  );
}
