/*
 * Draws one newcomer and lets the person greet them or pass with one tap. The greetings come from
 * the parent; the card offers those that are written and not under review, and keeps just the id
 * of the chosen one. Both buttons go through answer, which sends, reports the outcome and then
 * calls onAnswered so the parent can refresh. With no usable greeting, the main button leads to
 * the offer to write one instead.
 */
import { useSignal } from '@preact/signals';
import { openPage } from '#core/pages';
import { errorCodeText, ServiceError } from '#core/rpc';
import { UserAvatar } from '#features/people/UserAvatar';
import { currentLanguage, lookupMessage } from '#l10n';
import { countryName } from '#l10n/countries';
import { Gender } from '#proto/core/enums_pb';
import type { SayHiContentConfig, SayHiMessageDetail } from '#proto/messenger/say_hi_pb';
import { showLocalizedToast, showRequestError } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { offerToWriteGreeting } from './AutoGreetingRow';
import { answerNewcomer, greetingText, isVoice } from './greetings';

interface NewcomerCardProps {
  newcomer: SayHiMessageDetail;
  greetings: readonly SayHiContentConfig[];
  /**
   * Called after each attempt to answer, whether it succeeded or not. The result is handed on by
   * answer, so a promise returned here can be awaited by the button.
   */
  onAnswered: () => unknown;
}

/** Somebody new, with what one can say to them in a tap. */
export function NewcomerCard({ newcomer, greetings, onAnswered }: NewcomerCardProps) {
  // Starts as 0n, which matches no greeting as long as real ids are other than zero, so the first
  // usable one counts as chosen until the person taps.
  const chosenId = useSignal(0n);
  // This list decides both what is offered and whether the main button can send at all. If it is
  // empty, the row of choices disappears too.
  const written = greetings.filter((greeting) => greetingText(greeting) && !greeting.auditing);
  // What was chosen may be written anew meanwhile, and nobody gets it before it was looked at.
  const chosen = written.find(({ configId }) => configId === chosenId.value) ?? written[0];
  const { userInfo, userDesc } = newcomer;
  // Stand in for a newcomer without userInfo, so the card can still be drawn. An age of 0 and an
  // empty country hide their parts of the line.
  const { uid = 0n, nickname = '', age = 0, gender, country = '' } = userInfo ?? {};
  // Calling answer builds a handler and sends nothing, so it may be called during render. Without
  // an id the handler passes the newcomer over; with one it sends that greeting.
  const answer = (configId?: bigint) => async () => {
    try {
      await answerNewcomer(newcomer, configId);
      showLocalizedToast(configId ? 'am_fix_translation_74' : 'am_fix_translation_75');
    } catch (error) {
      // Not treated as a plain failure: without a greeting the person is offered to write one, and
      // the refresh below waits until that is done. Other errors are shown as they are.
      if (error instanceof ServiceError && errorCodeText(error) === 'NO_GREETING') await offerToWriteGreeting();
      else showRequestError(error);
    }
    // Stands after the catch so that it runs on failure too. The newcomer may be gone or the
    // greetings changed, and a refresh shows the present state.
    return onAnswered();
  };
  // The chosen mark compares objects, which works because chosen is itself taken from written.
  // When the main button opens the offer to write, onAnswered isn't called.
  return (
    <article class="relative mx-7 mt-9 mb-5 flex flex-col items-center gap-3 rounded-card bg-surface px-4 pt-9 pb-4">
      <button
        type="button"
        aria-label={nickname}
        class="pressable absolute -top-7"
        onClick={() => void openPage('myHome', { uid, name: nickname })}
      >
        <UserAvatar uid={uid} size={56} />
      </button>
      <div class="absolute end-3 top-3">
        <CapsuleButton look="quiet" size="small" onPress={answer()}>
          {lookupMessage('am_fix_translation_119')}
        </CapsuleButton>
      </div>
      <h2 dir="auto" class="max-w-full truncate font-bold text-base">
        {nickname}
      </h2>
      <p class="flex items-center gap-1 text-ink-quiet text-xs">
        <Picture
          name={gender === Gender.MALE ? 'assets/channel/ic_12_sexual_boy.webp' : 'assets/channel/ic_12_sexual_girl.webp'}
          class="size-3"
        />
        {age > 0 && age}
        {country && (
          <>
            <span class="h-2.5 w-px bg-divider" />
            <Picture name="assets/im/icon_say_hi_location.webp" class="size-3" />
            {countryName(country, currentLanguage.value)}
          </>
        )}
      </p>
      {userDesc.length > 0 && (
        <ul class="w-full rounded-card-small bg-fill pt-2">
          {userDesc.map((text) => (
            <BulletLine key={text} text={text} />
          ))}
        </ul>
      )}
      {written.length > 0 && (
        <div class="flex w-full gap-2 *:min-w-0 *:flex-1">
          {written.map((greeting) => (
            <GreetingChoice
              key={greeting.configId}
              greeting={greeting}
              isChosen={greeting === chosen}
              onChoose={() => {
                // The id is kept and not the object, so the choice survives a refresh that brings
                // new objects. Say 5 and 7 are offered and 7 is chosen: if 7 goes under review, 5
                // takes its place, and once 7 is usable again it is chosen as before.
                chosenId.value = greeting.configId;
              }}
            />
          ))}
        </div>
      )}
      <CapsuleButton
        wide
        icon={<Picture name="assets/im/icon_say_hi_send.webp" class="size-5" />}
        onPress={chosen ? answer(chosen.configId) : offerToWriteGreeting}
      >
        {lookupMessage('am_fix_translation_122')}
      </CapsuleButton>
    </article>
  );
}

/** One of the things that are known of somebody */
const BulletLine = ({ text }: { text: string }) => (
  <li class="mb-3 flex gap-1 px-3 text-gold text-xs">
    <span class="mt-1 size-2 shrink-0 rounded-full bg-current" />
    <span dir="auto" class="line-clamp-2 min-w-0 flex-1">
      {text}
    </span>
  </li>
);

interface GreetingChoiceProps {
  greeting: SayHiContentConfig;
  isChosen: boolean;
  onChoose: () => void;
}

/**
 * Holds no state: the card decides which one is chosen, so exactly one is marked whenever choices
 * are shown. Besides the border and weight, the chosen one gets the selected variant of its icon.
 */
function GreetingChoice({ greeting, isChosen, onChoose }: GreetingChoiceProps) {
  const voice = isChosen ? 'assets/im/icon_say_hi_voice_sel.webp' : 'assets/im/icon_say_hi_voice.webp';
  const picture = isChosen ? 'assets/im/icon_say_hi_pic_sel.webp' : 'assets/im/icon_say_hi_pic.webp';
  return (
    <button
      type="button"
      aria-pressed={isChosen}
      class={`pressable flex min-h-11 items-center justify-center gap-1 rounded-card-small border px-2 text-2xs ${isChosen ? 'border-accent font-semibold' : 'border-divider text-ink-quiet'}`}
      onClick={onChoose}
    >
      <Picture name={isVoice(greeting) ? voice : picture} class="size-4 shrink-0" />
      <span dir="auto" class="truncate">
        {greetingText(greeting)}
      </span>
    </button>
  );
}
