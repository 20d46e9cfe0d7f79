/*
 * Offers to send one greeting to several recommended users at once. The people and the possible
 * messages are fetched first, and the dialog gets its turn only if there is at least one person
 * and a message that isn't empty. What the dialog shows is just what is sent: the same people and
 * the same words.
 */
import { unaryCall } from '#core/rpc';
import { type HowOften, isDue } from '#core/store/howOften';
import { lookupMessage } from '#l10n';
import { CloseFriend, ListScene } from '#proto/closefriend/closefriend_pb';
import type { UserInfo } from '#proto/core/user_pb';
import { showAppDialog, showInTurn, showLocalizedToast } from '#ui/overlay';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { CompactIconButton } from '#ui/press/CompactIconButton';

const onceADay: HowOften = { key: 'close_friend_last_show_new_user_dialog_time', nights: 1 };
const MESSAGES = 4;

/** Proposes once a day to say hello to those who have just come. */
export async function greetNewcomers(isWelcome: () => boolean): Promise<void> {
  // Asked before the requests, so that none are made on a day when the dialog isn't due. The same
  // rule goes along to showInTurn below.
  if (!isDue(onceADay)) return;
  // Neither answer is of use without the other, so both are asked for at once; if one fails, the
  // whole proposal does.
  const [{ userInfoList }, { list }] = await Promise.all([
    unaryCall(CloseFriend.method.getRecommendUserList, {}, { silent: true }),
    unaryCall(CloseFriend.method.getDefaultHelloMessages, { limit: MESSAGES }, { silent: true }),
  ]);
  // An entry without userInfo becomes an empty list here and so drops out.
  const people = userInfoList.flatMap(({ userInfo }) => userInfo ?? []);
  // With 4 messages, a random 0.6 gives 2.4 and so place 2, the third one. An empty list gives
  // place 0, where there is nothing, and the greeting is undefined.
  const greeting = list[Math.floor(Math.random() * list.length)]?.value;
  if (!people.length || !greeting) return;
  await showInTurn(() => showGreeting(people, greeting), { ...onceADay, when: isWelcome });
}

function showGreeting(people: readonly UserInfo[], helloMsg: string) {
  async function send() {
    const uids = people.map(({ uid }) => uid);
    // A failure throws here, so the toast appears only after the service has accepted the
    // greeting.
    await unaryCall(CloseFriend.method.batchSendHelloMessage, { uids, helloMsg, listSource: ListScene.LIST_SCENE_REMIND_ALERT });
    showLocalizedToast('teammate_sayHi_toast');
  }
  const title = lookupMessage('close_friend_batch_greet_dialog_title');
  return showAppDialog(
    (dialog) => (
      <div class="relative mx-10 flex w-75 max-w-[calc(100cqw-80px)] flex-col gap-4 rounded-sheet bg-surface px-6 pt-8 pb-6 text-center">
        <CompactIconButton label={lookupMessage('close')} class="absolute! inset-e-3 top-3 size-8" onPress={() => dialog.close()}>
          <Picture name="assets/common/ic_general_close.webp" class="size-5" />
        </CompactIconButton>
        <h2 class="px-6 font-semibold text-base">{title}</h2>
        <ul class="grid grid-cols-3 gap-3">
          {people.map(({ uid, nickname }) => (
            <li key={String(uid)} class="flex min-w-0 flex-col items-center gap-1 text-xs">
              <AvatarImage uid={uid} size={52} class="rounded-full" />
              <bdi class="w-full truncate">{nickname}</bdi>
            </li>
          ))}
        </ul>
        <p class="rounded-card-small bg-fill px-4 py-3 text-sm">{helloMsg}</p>
        <CapsuleButton
          wide
          onPress={async () => {
            // Closing waits for the sending: if that fails, the dialog stays open and the button
            // can be pressed again.
            await send();
            dialog.close();
          }}
        >
          {lookupMessage('send')}
        </CapsuleButton>
      </div>
    ),
    { name: 'CloseFriendBatchGreetDialog', label: title },
  );
}
