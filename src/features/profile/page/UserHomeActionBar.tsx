/*
 * Offers a chat button and, unless the viewer already follows the person, a follow button. The
 * relation is read from the contacts signal, so the follow button disappears or changes its label
 * when that signal changes. A check sent on mounting decides when the button may be seen.
 */
import { useSignal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import { toChatByUid } from '#features/chat';
import { checkRelation, contactOf, followUser, isFollowedBy, isFollowing, Relation } from '#features/contacts';
import { lookupMessage } from '#l10n';
import { showRequestError } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';

/** Under another person's profile: write to them, and follow them unless one does already. */
export function UserHomeActionBar({ uid, nickname }: { uid: bigint; nickname: string }) {
  const isKnown = useSignal(false);
  // finally() rather than then(), so the follow button also appears when the check fails. Until
  // then it is invisible but keeps its width, and the chat button doesn't shrink later.
  useEffect(() => {
    void checkRelation(uid, 'user_homepage').finally(() => {
      isKnown.value = true;
    });
  }, [uid]);
  // Without a known contact the undefined relation stands in, so both tests below get a value.
  const relation = contactOf(uid).value?.relation ?? Relation.RELATION_UNDEFINED;
  return (
    <div class="flex shrink-0 gap-4 bg-surface px-4 pt-3 pb-[max(12px,env(safe-area-inset-bottom))] shadow-sm">
      <CapsuleButton
        look="dark"
        class="flex-auto"
        icon={<Picture name="assets/my/ico_other_chat_white.webp" class="size-6" />}
        onPress={() => toChatByUid(uid, { name: nickname })}
      >
        {lookupMessage('my_chat')}
      </CapsuleButton>
      {!isFollowing(relation) && (
        <CapsuleButton
          // Friends aren't asked to follow until the service has answered, and nothing moves when it has.
          class={`flex-auto bg-gradient-party text-white! ${isKnown.value ? '' : 'invisible'}`}
          icon={<Picture name="assets/my/ico_other_follow_white.webp" class="size-6" />}
          onPress={() => followUser(uid, 'user_homepage').catch(showRequestError)}
        >
          {lookupMessage(isFollowedBy(relation) ? 'follow_back' : 'follow')}
        </CapsuleButton>
      )}
    </div>
  );
}
