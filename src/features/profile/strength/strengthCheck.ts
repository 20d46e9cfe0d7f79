import { computed, signal } from '@preact/signals';
import { uploadFile } from '#core/files/upload';
import { ServiceError, unaryCall } from '#core/rpc';
import { sessionScope } from '#core/session';
import { myProfile, refreshMyProfile } from '#features/account';
import { RANKED_GAME } from '#features/people/rankedGame';
import { lookupMessage, requestErrorText } from '#l10n';
import { Profile } from '#proto/profile/profile_pb';
import { ScreenshotType } from '#proto/profile/screenshots_pb';
import { recordOfCard } from '../gameCards/gameCard';

/** One of the two screenshots, and what is wrong with it */
const createSlot = (type: ScreenshotType) => ({ type, picture: signal<File | undefined>(undefined), error: signal('') });
export type Slot = ReturnType<typeof createSlot>;

/** How many players of the same rank are weaker, as the last check has told it: "60%". */
export const shareBeaten = signal('');

export const myGameCard = computed(() => myProfile.value?.gameTags.find(({ id }) => id === RANKED_GAME));

/** How far the last check is, by the names that web pages know. */
export const checkState = signal<'undefined' | 'uploading' | 'identifying' | 'identify_finish' | 'identify_error'>('undefined');

/** The service reads the person's screenshots, wherever in the app they are meanwhile. */
export const isEvaluating = computed(() => checkState.value === 'uploading' || checkState.value === 'identifying');

/** Who signs in next has checked nothing yet. */
function forgetCheck(): void {
  checkState.value = 'undefined';
  shareBeaten.value = '';
}

/** Proves by two screenshots how strong somebody is. What the service has read stands on their card at once. */
export function createStrengthCheck(source: string) {
  const slots = [createSlot(ScreenshotType.SCREENSHOT_TYPE_RANK), createSlot(ScreenshotType.SCREENSHOT_TYPE_BATTLE)] as const;

  async function evaluate(): Promise<boolean> {
    const screenshots = await Promise.all(
      slots.map(async ({ type, picture }) => ({ screenshotType: type, screenshotUrl: (await uploadFile(picture.peek()!)).objectKey })),
    );
    checkState.value = 'identifying';
    const { results } = await unaryCall(Profile.method.identifyScreenshot, { screenshots, fromFunction: source }, { timeoutMs: 90_000 });
    for (const { type, error } of slots) error.value = results.find((result) => result.type === type)?.LocalizedError ?? '';
    if (slots.some(({ error }) => error.peek())) return false;
    const sections = results.flatMap((result) => result.sections.map(({ section }) => section));
    shareBeaten.value = sections.find((section) => section?.mlbbRecordV2)?.mlbbRecordV2?.powerRank ?? '';
    await refreshMyProfile();
    return (recordOfCard(myGameCard.peek())?.power ?? 0) > 0;
  }

  return {
    slots,
    isReady: computed(() => !isEvaluating.value && slots.every(({ picture }) => picture.value)),

    choose(slot: Slot, picture: File) {
      slot.picture.value = picture;
      slot.error.value = '';
    },

    /** True when the power is known now. What went wrong stands under the pictures. */
    async run(): Promise<boolean> {
      const session = sessionScope();
      session.own(forgetCheck);
      checkState.value = 'uploading';
      for (const { error } of slots) error.value = '';
      let isKnown = false;
      try {
        isKnown = await evaluate();
      } catch (error) {
        const reason = error instanceof ServiceError ? requestErrorText(error) : '';
        const text = reason || lookupMessage('game_orc_identify_error');
        for (const slot of slots) slot.error.value = text;
      }
      if (session.ended) forgetCheck();
      else checkState.value = isKnown ? 'identify_finish' : 'identify_error';
      return isKnown;
    },
  };
}
