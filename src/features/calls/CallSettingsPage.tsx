/*
 * Draws the settings for video calls: a switch tied to one privacy value, and a row that opens the
 * call page in its mode for choosing how one looks. The page itself holds just the frame and hands
 * WithPrivacy a function that renders the settings. The switch keeps no state of its own: it shows
 * what privacySwitch returns, and a change goes out through setPrivacySwitch.
 */
import { openPage, type PageProps } from '#core/pages';
import { privacySwitch, setPrivacySwitch } from '#features/profile/settings/privacy';
import { WithPrivacy } from '#features/profile/settings/WithPrivacy';
import { lookupMessage } from '#l10n';
import { PrivacyTypeTyp } from '#proto/profile/privacy_pb';
import { SectionList, SettingRow, SwitchRow } from '#ui/lists/rows';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';

/** Whether the person takes video calls, and how they look in them. */
export default function CallSettingsPage(_: PageProps<'myVideo1v1Setting'>) {
  return (
    <div class="flex size-full flex-col bg-fill">
      <ThemedTopBar title={lookupMessage('am_fix_translation_215')} />
      <WithPrivacy>{() => <CallSettings />}</WithPrivacy>
    </div>
  );
}

function CallSettings() {
  // Undefined is not the same as off: with no value the whole switch section is left out, while
  // false still draws it unchecked. The beauty row does not depend on it.
  const takesCalls = privacySwitch(PrivacyTypeTyp.OVO);
  return (
    <>
      {takesCalls !== undefined && (
        <SectionList class="m-4 mb-0 rounded-card">
          <SwitchRow
            title={lookupMessage('am_fix_translation_218')}
            checked={takesCalls}
            onChange={(next) => setPrivacySwitch(PrivacyTypeTyp.OVO, next)}
          />
        </SectionList>
      )}
      <SectionList class="m-4 rounded-card">
        <SettingRow
          title={lookupMessage('am_fix_translation_216')}
          value={lookupMessage('am_fix_translation_217')}
          onTap={() => void openPage('channel_video_1v1', { video_1v1_is_setting_beauty: 1 })}
        />
      </SectionList>
    </>
  );
}
