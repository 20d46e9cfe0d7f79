/*
 * Puts together the tab of the signed-in person from the account signals and from parts that fetch
 * their own data. The title stays in place while the column below it scrolls. Header, AgencyRow
 * and HostRow draw nothing while what they need is missing, so the page closes up around them and
 * fills in as replies arrive. Most rows only open a page by its route name; the host row also asks
 * for its news again after the host centre was opened.
 */
import { useSignal } from '@preact/signals';
import { openPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { currentUserId } from '#core/session';
import { myProfile, myUserInfo } from '#features/account';
import { missionPeers } from '#features/chat/spark/missions';
import { openHostCentre } from '#features/chat/spark/welcomeHost';
import { myContactsCount } from '#features/contacts';
import { CheckInBox } from '#features/home/checkIn/CheckInBox';
import { PersonName } from '#features/people/PersonName';
import { UserAvatar } from '#features/people/UserAvatar';
import { WalletCard } from '#features/wallet/WalletCard';
import { lookupMessage } from '#l10n';
import { IdentityTagType } from '#proto/core/user_pb';
import { Anchor } from '#proto/misc_v2/misc_v2_pb';
import { SectionList, SettingRow } from '#ui/lists/rows';
import { useFetched } from '#ui/lists/useFetched';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { GameCardStrip } from '../gameCards/GameCardStrip';
import { recordOfCard } from '../gameCards/gameCard';
import { isIdentified } from '../gameCards/tiles';
import { isHelpAnswerNew } from '../help/customerService';
import { ContactCounts } from '../page/ContactCounts';
import { Ride } from '../page/Ride';
import { EvaluatePower } from '../strength/EvaluatePower';
import { myGameCard } from '../strength/strengthCheck';
import { UserIdPill } from '../UserIdPill';
import { LevelCards } from './LevelCards';
import { MeBanners, ServiceRows } from './ServiceRows';

/** The signed-in person's own page: who they are, what they have, and the way to what they can set. */
export default function MeTab() {
  // One tag of this type is enough. Without user info the result is undefined, so the row for the
  // companion centre stays away until the tags are known.
  const isCompanion = myUserInfo.value?.identityTags.some(({ type }) => type === IdentityTagType.GAME_PROS);
  // The counts have a negative top margin of the same size as the gap of the column, which sets
  // them right under Header. The strip of game cards cancels the side padding in the same way to
  // reach the edges. EvaluatePower stands here only while the person's own game card doesn't count
  // as identified.
  return (
    <div class="relative flex size-full flex-col bg-linear-to-b from-accent/20 to-30% to-fill pt-[env(safe-area-inset-top)]">
      <h1 class="flex min-h-12 shrink-0 items-center px-4 font-bold text-xl">{lookupMessage('tab_me')}</h1>
      {myUserInfo.value && <Ride uid={myUserInfo.value.uid} name={myUserInfo.value.nickname} bare />}
      <div class="flex min-h-0 flex-1 flex-col gap-3 overflow-y-auto px-4 pb-10">
        <Header />
        <div class="-mt-3">
          <ContactCounts counts={myContactsCount.value} isMine />
        </div>
        <LevelCards />
        <GameCardStrip cards={myProfile.value?.gameTags ?? []} uid={currentUserId.value} isMine class="-mx-4" />
        {!isIdentified(recordOfCard(myGameCard.value)) && <EvaluatePower source="me" />}
        <CheckInBox />
        <WalletCard />
        <MeBanners />
        <SectionList class="shrink-0 overflow-hidden rounded-card-small">
          <SettingRow
            icon={<Picture name="assets/ladder_players/ic_sk_list_order.webp" class="size-6 shrink-0" />}
            title={lookupMessage('ladder_player_orders_records')}
            onTap={() => void openPage('orderList', { type: 'order' })}
          />
          {isCompanion && (
            <SettingRow
              icon={<Picture name="assets/home/ic_pro_gamer.webp" class="size-6 shrink-0" />}
              title={lookupMessage('ladder_players_center_title')}
              onTap={() => void openPage('ladderPlayers/center')}
            />
          )}
          <AgencyRow />
          <HostRow />
          <ServiceRows />
          <SettingRow
            icon={<Picture name="assets/home/ic_privacy.webp" class="size-6 shrink-0" />}
            title={lookupMessage('my_drawer_privacy')}
            onTap={() => void openPage('myPrivacy')}
          />
          <SettingRow
            icon={<Picture name="assets/home/ic_costumer.webp" class="size-6 shrink-0" />}
            title={lookupMessage('my_feedback')}
            dot={isHelpAnswerNew.value}
            onTap={() => void openPage('mySettingHelpAndFeedback')}
          />
          <SettingRow
            icon={<Picture name="assets/home/ic_setting.webp" class="size-6 shrink-0" />}
            title={lookupMessage('my_setting')}
            onTap={() => void openPage('mySetting')}
          />
        </SectionList>
      </div>
    </div>
  );
}

function Header() {
  const me = myUserInfo.value;
  // The signal has been read before this return, so Header is drawn as soon as the user info
  // arrives.
  if (!me) return null;
  // The button fills the whole header and is a sibling of the words, not their parent. The words
  // take no pointer events, so a tap on the name or the avatar reaches the button and opens the
  // person's page; the pill alone switches pointer events on again. A profile that hasn't loaded
  // counts as having no nice id, since its style is undefined too.
  return (
    <div class="relative isolate flex items-center gap-3 py-3">
      <button
        type="button"
        aria-label={me.nickname}
        class="pressable absolute inset-0"
        onClick={() => void openPage('myHome', { uid: me.uid })}
      />
      <span class="pointer-events-none flex min-w-0 flex-1 items-center gap-3">
        <UserAvatar uid={me.uid} size={56} />
        <span class="flex min-w-0 flex-1 flex-col items-start gap-1">
          <span class="line-clamp-2 font-bold text-base">
            <PersonName uid={me.uid} name={me.nickname} />
          </span>
          <span class="pointer-events-auto">
            <UserIdPill id={me.username} isNice={myProfile.value?.niceidStyle !== undefined} />
          </span>
        </span>
        <Picture name="assets/home/ic_arrow_grey_normal_new.webp" class="size-6 shrink-0 text-ink-faint" />
      </span>
    </div>
  );
}

/** What a host has earned, and an agency's invitation to become one. */
function HostRow() {
  // Counts returns from openHostCentre. The number itself is never shown; it only has to differ,
  // as from 0 to 1, to make the fetch below run again and bring the dot up to date.
  const looks = useSignal(0);
  const isHost = missionPeers.value !== undefined;
  // Asks again when the person becomes a host or stops being one, too. Both hooks must stay above
  // the early return, so that they run in the same order on each draw.
  const news = useFetched(() => unaryCall(Anchor.method.getClanCenterRedDot, {}, { silent: true }), [isHost, looks.value]);
  // A host keeps the row with or without news. Anybody else sees it only while the reply has its
  // red dot set, and nothing until that reply is there.
  if (!isHost && !news?.redDot) return null;
  // The red dot decides whether a label appears at all, and newAward only which one: a reward
  // without the red dot shows none.
  return (
    <SettingRow
      icon={<Picture name="assets/im/chat_spark_coin_ic.png" class="size-6 shrink-0" />}
      title={lookupMessage('my_drawer_t_mate_center')}
      value={news?.redDot && <News isReward={news.newAward} />}
      onTap={() => openHostCentre().then(() => looks.value++)}
    />
  );
}

/** What waits in the host center: something to decide, or what has been earned */
const News = ({ isReward }: { isReward: boolean }) => (
  <span class={`block rounded-full px-2 py-0.5 font-semibold text-2xs text-white ${isReward ? 'bg-[#C25400]' : 'bg-danger'}`}>
    {lookupMessage(isReward ? 'profile_home_tab_clan_center_new_reward' : 'profile_home_tab_clan_center_wait_deal')}
  </span>
);

/** The agency that the person works with, and the way to its rooms; nothing for most people. */
function AgencyRow() {
  const agency = useFetched(() => unaryCall(Anchor.method.clanInfo, {}, { silent: true }));
  // Covers both a reply that hasn't come and one whose id is empty or zero, which stands for no
  // agency.
  if (!agency?.id) return null;
  const { name, icon } = agency;
  return (
    <SettingRow
      icon={<NetworkImageView address={icon} class="size-6 shrink-0" />}
      title={lookupMessage('my_myclan')}
      value={name}
      onTap={() => void openPage('createRoomAndPost', { tab_index: 1 })}
    />
  );
}
