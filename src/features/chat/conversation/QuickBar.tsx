import { useComputed, useSignal } from '@preact/signals';
import { useEffect, useMemo } from 'preact/hooks';
import { logWarn } from '#core/log';
import { unaryCall } from '#core/rpc';
import { userSettingGetBool, userSettingSet } from '#core/store/userSettings';
import { myUserInfo } from '#features/account';
import { openGameCard } from '#features/profile/gameCards/openGameCard';
import { chosenTags } from '#features/teams/greeting';
import { lookupMessage } from '#l10n';
import { Gender } from '#proto/core/enums_pb';
import { type GetProfileResponse, Profile } from '#proto/profile/profile_pb';
import { CompactIconButton } from '#ui/CompactIconButton';
import { hasPicture } from '#ui/pictures/drawings';
import { Picture } from '#ui/pictures/Picture';
import { sendText } from '../sending/sendText';
import { isMine } from '../store/message';
import type { Conversation } from './conversation';
import { pickOpeners } from './openers';

const shortNames: Readonly<Record<string, string>> = { mobile_legends: 'MLBB', lol: 'LOL', cod: 'COD' };

/** What helps to begin a conversation with somebody: the games that they play, and first lines to send with a tap. */
export function QuickBar({ chat, uid }: { chat: Conversation; uid: bigint }) {
  const profile = useSignal<GetProfileResponse | undefined>(undefined);
  useEffect(() => {
    unaryCall(Profile.method.getProfile, { user: { case: 'uid', value: uid }, requestGameTags: true }, { silent: true }).then(
      (found) => {
        profile.value = found;
      },
      (error) => logWarn('chat', 'the other side is not known', error),
    );
  }, []);
  const closedKey = `im_random_${uid}`;
  const isClosed = useSignal(userSettingGetBool(closedKey));
  const hasWritten = useComputed(
    () => !chat.isLoaded.value || chat.messages.value.some((message) => isMine(message) && message.kind !== 'tip'),
  );
  const reader = profile.value?.userInfo?.gender;
  const openers = useMemo(
    () => (reader === undefined ? [] : pickOpeners(myUserInfo.peek()?.gender ?? Gender.GENDER_UNDEFINED, reader)),
    [reader],
  );
  const games = profile.value?.gameTags ?? [];
  const offersLines = openers.length > 0 && !isClosed.value && !hasWritten.value;
  if (!games.length && !offersLines) return null;

  return (
    <div class="scrollbar-none flex shrink-0 items-center gap-2 overflow-x-auto px-4 py-1.5 text-xs *:shrink-0">
      {games.map((card) => {
        const picture = `assets/tag/${card.id}.webp`;
        return (
          <button
            key={card.id}
            type="button"
            class="pressable touch-target relative flex h-7.5 items-center gap-1.5 rounded-full bg-surface ps-1 pe-3 font-semibold"
            onClick={() => void openGameCard(card, uid)}
          >
            {hasPicture(picture) && <Picture name={picture} class="size-5.5 rounded-full" />}
            {[shortNames[card.id] ?? card.localizedName, ...chosenTags(card, 'rank')].join(' · ')}
          </button>
        );
      })}
      {offersLines &&
        openers.map((line) => (
          <button
            key={line}
            type="button"
            class="pressable touch-target relative h-7.5 rounded-full bg-accent/20 px-3"
            onClick={() => void sendText(chat, lookupMessage(line))}
          >
            {lookupMessage(line)}
          </button>
        ))}
      {offersLines && (
        <CompactIconButton
          label={lookupMessage('cancel')}
          onPress={() => {
            userSettingSet(closedKey, true);
            isClosed.value = true;
          }}
        >
          <Picture name="assets/im/im_random_msg_close.webp" class="size-7.5" />
        </CompactIconButton>
      )}
    </div>
  );
}
