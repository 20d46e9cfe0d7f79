/*
 * Draws the parts of the tab that the service decides on: an invitation row, a list of menu rows
 * and the banners. ServiceRows returns a bare fragment, so that its rows sit directly in the
 * SectionList of MeTab among the fixed ones. Its data is fetched anew as the home tab changes,
 * while MeBanners takes its list from useBanners.
 */
import { useComputed } from '@preact/signals';
import { pushRouteLink } from '#core/pages';
import { currentHomeTab } from '#core/pages/home';
import { unaryCall } from '#core/rpc';
import { useBanners } from '#features/home/banners';
import { PartyBanners } from '#features/home/party/PartyBanners';
import { lookupMessage } from '#l10n';
import { Base } from '#proto/vemo/base/base_pb';
import { SettingRow } from '#ui/lists/rows';
import { useFetched } from '#ui/lists/useFetched';
import { MarkupView } from '#ui/markup/MarkupView';
import { RollingBand } from '#ui/pages/RollingBand';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';

const MESSAGE_CENTER = 16;

/** The way to invite friends, and what else the service wants to stand here. It may change each time somebody looks. */
export function ServiceRows() {
  // Reduces the tab to a yes or no, so that a move between two other tabs causes neither a new
  // draw nor a new fetch.
  const isSeen = useComputed(() => currentHomeTab.value === 'me');
  const more = useFetched(() => unaryCall(Base.method.getProfileExtInfo, {}, { silent: true }), [isSeen.value]);
  // RollingBand gets the signal isSeen itself, not its present value. A menu without items to show
  // has no value at all, and a tap on one whose url has another scheme than the app's own does
  // nothing.
  return (
    <>
      {more?.inviteInfo?.enabled && (
        <SettingRow
          icon={<Picture name="assets/home/ic_invite_friends.png" class="size-6 shrink-0" />}
          title={lookupMessage('my_invite')}
          value={<Picture name="assets/home/ic_invite_awards.png" class="h-5 w-12 rtl:-scale-x-100" />}
          onTap={() => void pushRouteLink('ombrel://invite_friend')}
        />
      )}
      {more?.menus.map(({ index, icon, name, url, showItems }) => (
        <SettingRow
          key={index}
          icon={<NetworkImageView address={icon} class="size-6 shrink-0" />}
          title={name}
          value={
            showItems.length ? (
              <RollingBand items={showItems} isSeen={isSeen} eachMs={5000} class="h-[1lh] w-28 text-end">
                {({ contentHtml }) => <MarkupView key={contentHtml} html={contentHtml} class="truncate" />}
              </RollingBand>
            ) : undefined
          }
          onTap={() => (url.startsWith('ombrel://') ? void pushRouteLink(url) : undefined)}
        />
      ))}
    </>
  );
}

/** What the service announces here */
export function MeBanners() {
  const banners = useBanners(MESSAGE_CENTER);
  // With null instead of an empty box, the column in MeTab doesn't add a second gap here.
  return banners.length ? <PartyBanners banners={banners} /> : null;
}
