/*
 * Tells in a chat that somebody has joined, and lets earlier members greet them with one tap.
 * Greetings are kept in a signal shared by all cards and in a stored box, so a used button stays
 * hidden after a restart. A tap notes the greeting first and sends it afterwards; a failure takes
 * the note back.
 */
import { signal } from '@preact/signals';
import { DAY_MS } from '#core/clock';
import { openPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { currentUserId } from '#core/session';
import { openBox } from '#core/store/box';
import { UserAvatar } from '#features/people/UserAvatar';
import { lookupMessage } from '#l10n';
import type { UserInfo } from '#proto/core/user_pb';
import { Messenger } from '#proto/messenger/messenger_pb';
import type { GroupSystemMessage } from '#proto/messenger/notices_pb';
import { showRequestError } from '#ui/overlay';
import { groups } from '../groups';
import { MemberTags } from '../members/MemberTags';

const openWelcomes = () => openBox<boolean>('GroupWelcomes');
/** Whom the person has said hello to, by the message that told of them */
const welcomed = signal<ReadonlySet<string>>(new Set());
// Loaded once, when the module is first used. The stored keys are merged with those already in the
// signal, because a greeting may have been noted before the box was open.
void openWelcomes().then(({ entries }) => {
  welcomed.value = new Set([...welcomed.peek(), ...entries.keys()]);
});

/**
 * Changes a copy, since the signal notifies its readers only when it gets another Set.
 */
function note(key: string, isWelcomed: boolean) {
  const next = new Set(welcomed.peek());
  if (isWelcomed) next.add(key);
  else next.delete(key);
  welcomed.value = next;
  // At the start only the keys of the box are read and not their values, so a stored false would
  // count as a greeting. That is why undefined is passed in its place.
  void openWelcomes().then((box) => box.set(key, isWelcomed || undefined));
}

interface NewMemberCardProps {
  groupId: bigint;
  newcomer: UserInfo;
  tags: GroupSystemMessage['tags'];
  /** Who has called them into the group */
  inviter: UserInfo | undefined;
  /** "Mia joined the group" */
  text: string;
  messageId: bigint;
  /** When they came */
  time: number;
}

/** Somebody has come into a group. The others can say hello with a tap. */
export function NewMemberCard({ groupId, newcomer, tags, inviter, text, messageId, time }: NewMemberCardProps) {
  const { uid } = newcomer;
  const isMe = uid === currentUserId.value;
  // The message is part of the key, so somebody who leaves and joins again can be greeted anew.
  // The user id keeps accounts on one device apart.
  const key = `${currentUserId.value}_${messageId}`;
  // Only who was there already greets who comes.
  const isHost = time > Number(groups.value.get(groupId)?.joinAt ?? Number.POSITIVE_INFINITY);
  // For a group that isn't among the person's own, the join time falls back to infinity and nobody
  // can be greeted. The age is checked when the card renders: at 23 hours the button is there, and
  // from a full day on it isn't.
  const mayWelcome = isHost && !isMe && Date.now() - time < DAY_MS;
  async function welcome() {
    // Noting it before the request hides the button at once, so a second tap can't send another
    // greeting. If the request fails, the note is removed and the button returns.
    note(key, true);
    try {
      await unaryCall(Messenger.method.sendWelcomeMessage, { groupId, toUid: uid });
    } catch (error) {
      note(key, false);
      showRequestError(error);
    }
  }
  // The person that the single-button layout shows and opens. It is used when nobody invited the
  // newcomer, or when the reader is the newcomer and sees who invited them. Otherwise both people
  // get a button of their own.
  const known = inviter ?? newcomer;
  return (
    <div class="mx-8 my-2 flex items-center gap-2 rounded-card border border-ink/5 bg-surface/50 px-2 py-2">
      {inviter && !isMe ? (
        <p class="flex min-w-0 flex-1 flex-wrap items-center gap-x-1.5 gap-y-1 text-ink-quiet text-xs">
          <Face person={inviter} groupId={groupId} />
          {lookupMessage('invite_group_system_message_split_1')}
          <Face person={newcomer} groupId={groupId} />
          {lookupMessage('invite_group_system_message_split_2')}
        </p>
      ) : (
        <button
          type="button"
          class="pressable flex min-w-0 flex-1 items-center gap-2 text-start"
          onClick={() => void openPage('myHome', { uid: known.uid, groupId })}
        >
          <UserAvatar uid={known.uid} size={32} />
          <span class="flex min-w-0 flex-col gap-1">
            <span dir="auto" class="line-clamp-2 text-ink-quiet text-xs">
              {inviter ? lookupMessage('share_third_party_text_invite_group', { user: inviter.nickname, link: '' }) : text}
            </span>
            {!inviter && <MemberTags tags={tags} />}
          </span>
        </button>
      )}
      {mayWelcome && (
        <button
          type="button"
          aria-label={lookupMessage('new_user_welcome_channel_msg_button')}
          // It keeps its place once tapped: a second tap would otherwise open the newcomer's page.
          class={`pressable touch-target h-7 w-10 shrink-0 rounded-full bg-accent text-sm ${welcomed.value.has(key) ? 'invisible' : ''}`}
          onClick={() => void welcome()}
        >
          👏
        </button>
      )}
    </div>
  );
}

/**
 * Sits inside a translated sentence, so bdi keeps a name in another writing direction from
 * reordering the words around it. The groupId goes along so that the profile opens in the context
 * of this group.
 */
const Face = ({ person: { uid, nickname }, groupId }: { person: UserInfo; groupId: bigint }) => (
  <button
    type="button"
    class="pressable touch-target flex max-w-full items-center gap-1 font-semibold text-ink"
    onClick={() => void openPage('myHome', { uid, groupId })}
  >
    <UserAvatar uid={uid} size={24} />
    <bdi class="max-w-28 truncate">{nickname}</bdi>
  </button>
);
