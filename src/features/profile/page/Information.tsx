/*
 * Lays out the details of one profile as rows of icon and text, followed by the personality tags.
 * Everything comes from the fetched profile, except that on one's own page the play times and
 * personality tags held by the account module go first. Rows without content stay in place and
 * show a hint instead.
 */
import type { ComponentChildren } from 'preact';
import { openPage } from '#core/pages';
import { myProfile } from '#features/account';
import { lookupMessage } from '#l10n';
import type { GetProfileResponse } from '#proto/profile/profile_pb';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { chosenTags } from '../gameCards/gameCard';
import { PersonalityTags } from '../tags/PersonalityTags';
import { CityChip } from './CityChip';

interface InformationProps {
  profile: GetProfileResponse;
  isMine: boolean;
}

/** What somebody tells about themselves: where they live, how old they are, what they write and when they play, what they are like. */
export function Information({ profile, isMine }: InformationProps) {
  const { userInfo: user, country, personalityTag, userOtherTags } = profile;
  if (!user) return null;
  // A missing place becomes '', which the region row's condition treats as no city. Visitors then
  // see no chip, while the owner still gets one.
  const city = user.placeInfo?.placeName ?? '';
  // For others the first operand is false, so their fetched tags are used. On one's own page the
  // account's list wins as soon as it exists, even when it is empty, because an empty array is
  // truthy; tags just removed therefore don't come back from the older response.
  const playTimes = chosenTags((isMine && myProfile.value?.userOtherTags) || userOtherTags, 'user_game_time');
  return (
    <div class="min-h-80 bg-surface px-4 pt-3 pb-24">
      <section>
        <div class="flex min-h-9 items-center justify-between">
          <h3 class="font-bold text-sm">{lookupMessage('profile_user_title')}</h3>
          {isMine && (
            <CompactIconButton label={lookupMessage('my_edit')} onPress={() => void openPage('my', { source: 'edit' })}>
              <Picture name="assets/my/ic_edit_grey.webp" class="size-4" />
            </CompactIconButton>
          )}
        </div>
        {(country?.localizedName || city || isMine) && (
          <Fact icon="assets/my/ic_me_region.webp">
            <span class="flex flex-wrap items-center gap-2">
              {country?.localizedName && `${country.flag} ${country.localizedName}`}
              {(city || isMine) && <CityChip name={city} isMine={isMine} />}
            </span>
          </Fact>
        )}
        <Fact icon="assets/my/ic_me_cake.webp">{user.age || ''}</Fact>
        <Fact icon="assets/my/ic_me.webp">
          {user.signature && (
            <span dir="auto" class="block w-fit whitespace-pre-wrap break-words">
              {user.signature}
            </span>
          )}
        </Fact>
        <Fact icon="assets/my/ic_me_time.webp">{playTimes.join('/')}</Fact>
      </section>
      <PersonalityTags
        name={user.nickname}
        isMine={isMine}
        tags={(isMine && myProfile.value?.personalityTag) || personalityTag}
        identities={user.identityTags}
      />
    </div>
  );
}

/**
 * Falsy children bring up the hint in a quieter colour: an age of 0, an empty signature, or no
 * play times, since joining an empty list gives ''. The region row passes an element, which is
 * truthy even with nothing in it, so that row needs its own condition before it is drawn.
 */
const Fact = ({ icon, children }: { icon: PictureName; children: ComponentChildren }) => (
  <div class="flex min-h-10 items-start gap-3 py-2 text-sm">
    <Picture name={icon} class="size-6 shrink-0" />
    <div class={`min-w-0 flex-1 pt-0.5 ${children ? '' : 'text-ink-quiet'}`}>
      {children || lookupMessage('profile_sign_description_hint')}
    </div>
  </div>
);
