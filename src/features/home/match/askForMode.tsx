import { unaryCall } from '#core/rpc';
import { lookupMessage } from '#l10n';
import { DisplayScenes } from '#proto/topic_channel/enums_pb';
import { GameTagType } from '#proto/topic_channel/tab_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { runWithLoading, showRequestError, showSheet } from '#ui/overlay';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { ChoiceSets } from '../create/ChoiceSets';
import { createTabChoices } from '../create/tabChoices';
import type { MatchWish } from './findRoom';
import { keepModes, lastModes } from './lastModes';

/**
 * Asks in which mode and among which ranks the person wants to play, where that can be told of a kind of room. What they
 * chose last is on. Nothing comes back when they think better of it.
 */
export async function askForMode({ tabId = 0, title }: MatchWish): Promise<readonly number[] | undefined> {
  const config = await runWithLoading(() => unaryCall(TopicChannel.method.getQuickMatchConfig, { tabId })).catch(showRequestError);
  if (!config) return undefined;
  // How many others a room still wants is for its owner to say.
  const sets = (config.secondaryInfo?.secondaryTabSet ?? []).filter(({ gameTagType }) => gameTagType !== GameTagType.GAME_TAG_PLAYERS_NUM);
  if (!sets.length) return [];
  const choices = createTabChoices(DisplayScenes.APP_HOME_QUICK_MATCH);
  const known = lastModes(tabId);
  choices.show(sets, known.length ? known : config.secondaryIdList);
  const isAsked = await showSheet<boolean>(
    (sheet) => (
      <>
        <ChoiceSets choices={choices} />
        <div class="flex flex-col items-center gap-3 px-6 pt-6 pb-6">
          <div class="flex justify-center" aria-hidden="true">
            {config.displayUidList.map((uid) => (
              <AvatarImage key={String(uid)} uid={uid} size={32} class="-mx-1 rounded-full ring-2 ring-surface" />
            ))}
          </div>
          <CapsuleButton wide onPress={() => sheet.close(true)}>
            {lookupMessage('home_fast_match')}
          </CapsuleButton>
        </div>
      </>
    ),
    { name: 'match_mode', title: title || lookupMessage('home_fast_match') },
  );
  if (!isAsked) return undefined;
  keepModes(tabId, choices.ids());
  return choices.ids();
}
