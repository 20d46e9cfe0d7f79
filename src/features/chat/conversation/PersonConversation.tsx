/*
 * Lays out a conversation with one person: the title bar and call bar on top, then rows of offers,
 * the messages over their background, and the input with its limits at the bottom. Whether the
 * account is deleted decides much of this. The messages stay either way, but the settings, the
 * offers tied to the person and the input give way to a line of text. One limit object, made at
 * the first render, is shared by ChatInput and Limits.
 */
import { useState } from 'preact/hooks';
import { openPage } from '#core/pages';
import { setScopedTimeout } from '#core/scope';
import { CallBar } from '#features/calls/CallBar';
import { contactOf, hasDeletedAccount, presenceOf, roomIdOf } from '#features/contacts';
import { lookupMessage } from '#l10n';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { partOnDemand } from '#ui/partOnDemand';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { ChatInput } from '../input/ChatInput';
import { createChatLimit } from '../limits/chatLimit';
import { Limits } from '../limits/Limits';
import { NoticePrompt } from '../notices/NoticePrompt';
import { Background } from './Background';
import { ChatTitle } from './ChatTitle';
import type { ConversationProps } from './ConversationPage';
import { Besides, Frame, Middle } from './Frame';
import { GettingCloser } from './GettingCloser';
import { InRoomRow } from './InRoomRow';
import { MessageList } from './MessageList';

/**
 * The dynamic imports keep the code of these two parts out of the first load; it is fetched when
 * it is needed.
 */
const SparkBadge = partOnDemand(() => import('../spark/SparkBadge'));
const OpenOrders = partOnDemand(() => import('#features/companions/orders/OpenOrders'));

/** Couples come with this from their space, to give each other something. */
const TO_GIVE = 'no_hight_light_cp_gift';

/** What two people say to each other. Of somebody who has deleted their account, what was said stays. */
export function PersonConversation({ chat, title, parameters, scope, page }: ConversationProps) {
  const uid = chat.peer.id;
  // With || an empty title also falls through to the nickname, and a missing contact ends in an
  // empty string, so name is a string in every case.
  const name = title || contactOf(uid).value?.nickname || '';
  const isGone = hasDeletedAccount(uid);
  // The initializer runs once per mount. A limit created in the body would be a new one at each
  // render, and ChatInput and Limits would lose the state they share.
  const [limit] = useState(() => createChatLimit(chat, page));
  // useState serves here only to run something once per mount; its value is dropped. Called in the
  // body itself, setScopedTimeout would plan another opening of the present page at each render.
  // The page opens after one second, and the timer is bound to the scope of the conversation.
  useState(
    () =>
      parameters.from_function === TO_GIVE && setScopedTimeout(scope, () => void openPage('chat/present', { present: String(uid) }), 1000),
  );
  const settings = (
    <CompactIconButton label={lookupMessage('more')} onPress={() => void openPage('visitUserSetting', { uid, name })}>
      <Picture name="assets/my/ico_me_bar_options_up_blank.webp" class="size-6" />
    </CompactIconButton>
  );
  return (
    <Frame chat={chat} scope={scope}>
      <ThemedTopBar title={<ChatTitle name={name} uid={uid} />} actions={!isGone && settings} />
      <CallBar uid={uid} />
      <Besides>
        {!isGone && (
          <>
            <InRoomRow uid={uid} />
            <OpenOrders uid={uid} scope={scope} />
          </>
        )}
        {!roomIdOf(presenceOf(uid).value) && <NoticePrompt place="chat" />}
      </Besides>
      <Middle>
        <Background uid={uid} />
        <MessageList conversation={chat} page={page} />
        {!isGone && parameters.is_spark_user === 1 && <SparkBadge uid={uid} name={name} scope={scope} />}
      </Middle>
      {isGone ? (
        <p class="bg-surface px-6 pt-4 pb-[calc(env(safe-area-inset-bottom)+16px)] text-center text-ink-quiet text-sm">
          {lookupMessage('account_deleted_no_messages')}
        </p>
      ) : (
        <>
          <Besides>
            <GettingCloser chat={chat} uid={uid} />
          </Besides>
          <ChatInput chat={chat} page={page} limit={limit} />
          <Limits chat={chat} uid={uid} limit={limit} page={page} />
        </>
      )}
    </Frame>
  );
}
