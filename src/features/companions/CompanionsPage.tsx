import { useComputed } from '@preact/signals';
import { useEffect, useMemo } from 'preact/hooks';
import { openPage, type PageProps } from '#core/pages';
import { OnlineAvatar } from '#features/contacts/OnlineAvatar';
import { FilterButton, showFilterSheet } from '#features/home/filters/FilterSheet';
import { countActive, newGroup } from '#features/home/filters/filters';
import { GenderSign } from '#features/people/GenderSign';
import { PersonName } from '#features/people/PersonName';
import { games, loadGames } from '#features/teams';
import { lookupMessage } from '#l10n';
import type { SkillCover } from '#proto/game_accompany/skills_pb';
import { CapsuleButton } from '#ui/CapsuleButton';
import { CompactIconButton } from '#ui/CompactIconButton';
import { Chip } from '#ui/chips';
import { PullRefreshList } from '#ui/PullRefreshList';
import { Picture } from '#ui/pictures/Picture';
import { EmptyStateView } from '#ui/StatePlaceholder';
import { TapGuard } from '#ui/TapGuard';
import { ThemedTopBar } from '#ui/ThemedTopBar';
import { createCompanionList } from './companionList';
import { Rating } from './skills/Stars';
import { levelMarks, promisesWin, SkillPriceText, WinMark } from './skills/skillFacts';

/** Who can be hired for a game, for the whole app or one game of it. */
export default function CompanionsPage({ parameters = {} }: Partial<PageProps<'ladderPlayersV2'>>) {
  const companions = useMemo(
    () => createCompanionList(parameters.tabId?.replace(/^accompany_/, '') ?? '', parameters.secondaryTabId ?? ''),
    [],
  );
  const { list, game, wish, groups } = companions;
  useEffect(() => {
    void loadGames();
    void companions.loadFilters();
  }, []);
  const choices = useComputed(() => [
    { id: '', localizedName: lookupMessage('order_filter_all') },
    ...games.value,
    { id: 'chat', localizedName: lookupMessage('home_curhat_enter_title') },
    { id: 'lover', localizedName: lookupMessage('home_pacar_sewaan_enter_title') },
  ]);

  async function openFilters() {
    const next = await showFilterSheet(groups.peek());
    if (next) companions.choose(next);
  }

  return (
    <div class="flex size-full flex-col">
      <ThemedTopBar
        title={lookupMessage('ladder_player_list_page_title')}
        actions={
          <CompactIconButton
            label={lookupMessage('ladder_player_orders_records')}
            class="size-10"
            onPress={() => void openPage('orderList', { type: 'order' })}
          >
            <Picture name="assets/ladder_players/ic_sk_list_order.webp" class="size-6" />
          </CompactIconButton>
        }
      />
      <PullRefreshList
        list={list}
        class="min-h-0 flex-1"
        header={
          <>
            <div class="grid grid-cols-2 gap-2.5 px-4 py-2">
              <Way
                title={lookupMessage('ladder_quick_order_button')}
                caption={lookupMessage('ladder_order_match_tips')}
                class="from-violet to-link"
                onTap={() => openPage('flashOrderMatch')}
              />
              <Way
                title={lookupMessage('playmate_center_order_take')}
                caption={lookupMessage('flash_order_center_title')}
                class="from-pink to-gold"
                onTap={() => openPage('ladderPlayers/quickOrderList')}
              />
              <Way
                title={lookupMessage('home_paid_voice_call_entrance_title')}
                caption={lookupMessage('home_paid_voice_call_entrance_subtitle')}
                class="col-span-2 from-[#FF619A] to-[#B85FFF]"
                onTap={() => openPage('paidVoiceCallUserList')}
              />
            </div>
            <div class="flex items-center">
              <div class="scrollbar-none fading-end flex min-w-0 flex-1 gap-2 overflow-x-auto px-4 py-2">
                {wish.value && (
                  <Chip selected look="accent" onPress={companions.forgetWish}>
                    {lookupMessage(wish.value.startsWith('price') ? 'home_diskon_enter_title' : 'home_pro_gamer_enter_title')} ✕
                  </Chip>
                )}
                {choices.value.map(({ id, localizedName }) => (
                  <Chip key={id} selected={game.value === id} onPress={() => companions.chooseGame(id)}>
                    {localizedName}
                  </Chip>
                ))}
              </div>
              {groups.value.length > 0 && <FilterButton groups={groups.value} onPress={openFilters} />}
            </div>
          </>
        }
        empty={
          countActive(groups.value) ? (
            <EmptyStateView
              text={lookupMessage('home_select_person_empty')}
              action={lookupMessage('in_room_gamers_filter_reset')}
              onAction={() => companions.choose(groups.peek().map(({ filter }) => newGroup(filter)))}
            />
          ) : (
            <EmptyStateView />
          )
        }
      >
        {(companion) => <CompanionRow companion={companion} />}
      </PullRefreshList>
    </div>
  );
}

const Way = ({ title, caption, class: colours, onTap }: { title: string; caption: string; class: string; onTap: () => unknown }) => (
  <TapGuard
    class={`flex min-h-18 flex-col justify-center rounded-card bg-linear-to-r px-4 py-2 text-white rtl:bg-linear-to-l ${colours}`}
    onTap={() => void onTap()}
  >
    <span class="font-bold text-base">{title}</span>
    <span class="line-clamp-2 text-white/80 text-xs">{caption}</span>
  </TapGuard>
);

function CompanionRow({ companion: { uid, nickname, currentSkillIntroduction, userInfo, accompanyLevel } }: { companion: SkillCover }) {
  const skill = currentSkillIntroduction!;
  const level = levelMarks[accompanyLevel?.type ?? 0];
  const words = skill.companionDesc?.input;
  const { openBuyN, buyN = 0 } = skill.orderConfig ?? {};
  const way = { uid, collectionId: skill.collectionId };
  return (
    <div class="flex items-center gap-3 px-4 py-3">
      <TapGuard class="flex min-w-0 flex-1 items-center gap-3" onTap={() => void openPage('ladderPlayers/skillDetail', way)}>
        <span class="relative shrink-0">
          <OnlineAvatar uid={uid} size={64} />
          {level && <Picture name={level} class="absolute -start-1 -top-1 size-6" />}
        </span>
        <span class="flex min-w-0 flex-1 flex-col gap-0.5">
          <span class="flex items-center gap-1 font-semibold text-base">
            <span class="min-w-0 truncate">
              <PersonName uid={uid} name={nickname} />
            </span>
            <GenderSign gender={userInfo?.gender} class="size-4 shrink-0" />
          </span>
          <span class="flex flex-wrap items-center gap-1 text-ink-quiet text-xs">
            {skill.skillLocalizedName}
            {promisesWin(skill) && <WinMark />}
          </span>
          {words && (
            <span class="truncate text-ink-quiet text-xs">
              <bdi class="own-end">“{words}”</bdi>
            </span>
          )}
          <Rating skill={skill} />
          <SkillPriceText price={skill.price} />
          {openBuyN && <span class="text-danger text-xs">{lookupMessage('ladder_order_config_buy_n_send', { n: buyN })}</span>}
        </span>
      </TapGuard>
      <CapsuleButton
        size="small"
        class="min-w-16 shrink-0"
        onPress={() => void openPage('orderConfirm', { uid, id: skill.collectionId, from_function: 'playmate_list' })}
      >
        {lookupMessage('ladder_players_order')}
      </CapsuleButton>
    </div>
  );
}
