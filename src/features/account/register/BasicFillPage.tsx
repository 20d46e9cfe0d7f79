/*
 * Lets a new person fill in their details and hands over to `signUp`. The fields write straight
 * into the signals of `loginSession`, so the entries live outside this component and the submit
 * passes on only whether the gender was asked. On opening, the page restores the face and asks the
 * service whether to show the gender question. `AvatarChoice` draws its picture from the same
 * shared state.
 */
import { useSignal } from '@preact/signals';
import { useEffect, useMemo } from 'preact/hooks';
import type { PageProps } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { lookupMessage } from '#l10n';
import { App } from '#proto/app/app_pb';
import { ConfigType } from '#proto/app/configuration_pb';
import { Gender } from '#proto/core/enums_pb';
import { showToast } from '#ui/overlay';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { drawnFaceUrl } from '#ui/pictures/drawnFace';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { cutText } from '#ui/write/cutText';
import { TextField } from '#ui/write/TextField';
import { chosenFace, drawnFaceKey, loginSession, outsideProfile } from '../signIn/loginSession';
import { WelcomeLight } from '../signIn/WelcomeLight';
import { chooseAvatar } from './avatar';
import { GenderSelector } from './GenderSelector';
import { chooseFace, restoreFace } from './newFace';
import { longestName, newCountry, signUp } from './signUp';

/** Who the new person is: picture, name, gender, and who invited them. */
export default function BasicFillPage({ scope }: PageProps<'login/registerBasicFill'>) {
  const { nickname, gender, invitationCode } = loginSession;
  // Starts as true, so the question is there until the service says otherwise; a late answer can
  // still take it away.
  const asksGender = useSignal(true);
  useEffect(() => {
    void restoreFace();
    unaryCall(App.method.getConfig, { type: ConfigType.SIGN_UP }, { silent: true, signal: scope.signal }).then(
      ({ signUpConfig }) => {
        // An answer without a sign-up configuration counts as yes.
        asksGender.value = signUpConfig?.showGender ?? true;
      },
      () => {}, // it stays asked
    );
  }, [scope, asksGender]);

  function keepShort(name: string) {
    // A longer name is cut rather than refused, and the toast says why letters vanish. A name of
    // exactly `longestName` passes without a toast.
    if (name.length > longestName) showToast(lookupMessage('login_reg_basic_name_too_long_toast'));
    return cutText(name, longestName);
  }

  // The form stops the browser's own submit, which would load the page anew; `signUp` runs from
  // `onPress` of the button.
  return (
    <div class="relative isolate flex size-full flex-col [--top-bar-ground:transparent]">
      <WelcomeLight />
      <ThemedTopBar title={lookupMessage('login_reg_basic_title')} />
      <form class="flex min-h-0 flex-1 flex-col" onSubmit={(event) => event.preventDefault()}>
        <div class="flex min-h-0 flex-1 flex-col gap-4 overflow-y-auto px-8 py-8">
          <AvatarChoice />
          <TextField
            value={nickname}
            label={lookupMessage('my_nickname')}
            hint={lookupMessage('my_nickname')}
            limit={keepShort}
            autoComplete="nickname"
            clearable
          />
          {asksGender.value && (
            <GenderSelector
              value={gender.value}
              onChange={(chosen) => {
                gender.value = chosen;
              }}
            />
          )}
          <TextField
            value={invitationCode}
            label={lookupMessage('login_invitecode_placeholder')}
            hint={lookupMessage('login_invitecode_placeholder')}
            maxLength={24}
          />
        </div>
        <div class="px-8 pt-2 pb-[calc(env(safe-area-inset-bottom)+24px)]">
          <CapsuleButton type="submit" look="dark" wide onPress={() => signUp(asksGender.value)}>
            {lookupMessage('login_next')}
          </CapsuleButton>
        </div>
      </form>
    </div>
  );
}

function AvatarChoice() {
  const picture = chosenFace.value;
  // One object URL for each picture: without the memo every render would make another one, and the
  // image would load again.
  const address = useMemo(() => picture && URL.createObjectURL(picture), [picture]);
  // The cleanup holds the address of its own render, so it revokes the old URL when the picture
  // changes and the last one when the component goes. Until it is revoked, a URL keeps its picture
  // in memory.
  useEffect(() => () => address && URL.revokeObjectURL(address), [address]);
  // The chosen picture comes first, then the one of the outside profile, then a drawn face. `||`
  // lets an empty `avatarUrl` fall through as well. A gender not chosen yet is drawn as `MALE`
  // without being written to the session.
  const shown =
    address ??
    (outsideProfile.value?.avatarUrl || drawnFaceUrl(drawnFaceKey, loginSession.gender.value || Gender.MALE, newCountry() ?? ''));
  const label = lookupMessage('cartoon_avatar_set_avatar_page_title');
  return (
    <button
      type="button"
      aria-label={label}
      class="pressable relative mx-auto mb-3 size-30 shrink-0"
      onClick={() => chooseAvatar(chooseFace)}
    >
      <img src={shown} alt="" class="size-full rounded-full bg-fill object-cover" />
      <span class="absolute inset-e-0 bottom-0 grid size-8 place-items-center rounded-full border border-white bg-ink text-white">
        <Picture name="assets/login/login_camera.webp" class="size-5" />
      </span>
    </button>
  );
}
