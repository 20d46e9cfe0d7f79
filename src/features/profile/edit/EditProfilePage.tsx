/*
 * Shows the signed-in person's profile as a list of rows and saves nickname, birthday and bio from
 * here; the other rows lead to a page or to a module of their own. Each of the three edit
 * functions waits for the value sheet, decides whether the answer counts, and passes save a change
 * holding just that field. No edited value is kept in this component: the rows read the account's
 * shared state, which save reloads after the update.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import { twoDigits } from '#core/clock';
import { openPage, type PageProps } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { myProfile, myUserInfo, refreshMyProfile } from '#features/account';
import { longestName } from '#features/account/register/signUp';
import { comma, lookupMessage, type PlainMessageKey } from '#l10n';
import { Profile, type UpdateProfileRequestSchema } from '#proto/profile/profile_pb';
import { SectionList, SettingRow } from '#ui/lists/rows';
import { runWithLoading, showLocalizedToast, showRequestError } from '#ui/overlay';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { showValueEditSheet } from '#ui/write/ValueEditSheet';
import { chosenTags } from '../gameCards/gameCard';
import { tagsInOrder } from '../tags/personality';
import { editPicture } from './editPicture';

const LONGEST_BIO = 50;

/**
 * Update and reload share one loading step, so the toast appears only after both have succeeded.
 * An error from either is shown here and goes no further, so the promise resolves in both cases.
 */
async function save(change: MessageInitShape<typeof UpdateProfileRequestSchema>, toast: PlainMessageKey = 'my_edit_success_hint') {
  try {
    await runWithLoading(async () => {
      await unaryCall(Profile.method.updateProfile, change);
      await refreshMyProfile();
    });
    showLocalizedToast(toast);
  } catch (error) {
    showRequestError(error);
  }
}

/** Lets people change how others see them. */
export default function EditProfilePage(_: PageProps<'my'>) {
  const me = myUserInfo.value;
  if (!me) return null;
  const { uid, nickname, signature, birthday } = me;
  // While no profile is loaded the count falls back to 0, and the country row then gets no tap
  // handler.
  const { personalityTag, userOtherTags, leftCountryModifyTimes = 0 } = myProfile.value ?? {};
  const day = birthday ? [birthday.year, birthday.month, birthday.day].map(twoDigits).join('-') : '';

  async function editName() {
    const name = await showValueEditSheet({
      title: lookupMessage('my_nickname'),
      value: nickname,
      kind: 'text',
      maxLength: longestName,
    });
    // An undefined answer and an empty name are both falsy, so neither is sent.
    if (name) await save({ nickname: name }, 'ladder_players_save_success');
  }
  async function editBirthday() {
    const chosen = await showValueEditSheet({ title: lookupMessage('my_birthday'), value: day, kind: 'date' });
    // "2001-03-09" becomes 2001, 3 and 9. No answer becomes "", which splits into one empty part
    // and gives year 0, so nothing is sent. Month and day are undefined in that case, which is why
    // they may be asserted only behind the check of the year.
    const [year, month, date] = (chosen ?? '').split('-').map(Number);
    if (year) await save({ birthday: { year, month: month!, day: date! } });
  }
  async function editBio() {
    const title = lookupMessage('my_description');
    const hint = lookupMessage('my_description_hint');
    const bio = await showValueEditSheet({
      title,
      hint,
      value: signature,
      kind: 'text',
      lines: 3,
      maxLength: LONGEST_BIO,
      mayBeEmpty: true,
    });
    // Compares with undefined instead of testing for truth, because an empty bio is a valid answer
    // here and clears the old one.
    if (bio !== undefined) await save({ signature: bio }, 'ladder_players_save_success');
  }

  return (
    <div class="flex size-full flex-col bg-fill">
      <ThemedTopBar title={lookupMessage('my_edit')} />
      <SectionList>
        <SettingRow title={lookupMessage('my_avatar')} value={<AvatarImage uid={uid} size={40} />} onTap={editPicture} />
        <SettingRow title={lookupMessage('my_photo_new_title')} onTap={() => openPage('myPhoto')} />
        <SettingRow title={lookupMessage('my_nickname')} value={nickname} onTap={editName} />
        <SettingRow title={lookupMessage('my_birthday')} value={day} onTap={editBirthday} />
        <SettingRow title={lookupMessage('my_description')} value={signature} onTap={editBio} />
        <SettingRow
          title={lookupMessage('my_tag')}
          value={tagsInOrder(personalityTag)
            .map((tag) => tag.localizedName)
            .join(comma())}
          onTap={async () => (await import('../tags/editPersonality')).editPersonality()}
        />
        <SettingRow
          title={lookupMessage('my_daily_game_time')}
          value={chosenTags(userOtherTags).join('/')}
          onTap={async () => (await import('../gameCards/editGameCard')).editCardOf('user_other')}
        />
        <SettingRow
          title={lookupMessage('my_country')}
          value={myProfile.value?.country?.localizedName}
          onTap={leftCountryModifyTimes > 0 ? () => openPage('login/phone/country', { source: 2 }) : undefined}
        />
      </SectionList>
    </div>
  );
}
