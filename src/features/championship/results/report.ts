import { timestampMs } from '@bufbuild/protobuf/wkt';
import { computed, signal } from '@preact/signals';
import { uploadFile } from '#core/files/upload';
import { logError } from '#core/log';
import { unaryCall } from '#core/rpc';
import { onThisClock } from '#core/serverClock';
import { userSettingGetText, userSettingSet } from '#core/store/userSettings';
import type { PlainMessageKey } from '#l10n';
import { ChampionService } from '#proto/champion/champion_pb';
import { TeamGameResult as Result } from '#proto/champion/enums_pb';

/** Where the picture of the game's profile is that was sent last: it is the same each time. */
const PROFILE_PICTURE = 'championship_result_screen_shot_game_profile';

/** A new picture, or the address of one that was sent before */
export type Screenshot = File | string | undefined;

const addressOf = async (picture: Screenshot): Promise<string> =>
  picture instanceof File ? (await uploadFile(picture)).downloadUrl : (picture ?? '');

/** How the game of one's team ended, as its leader tells it. */
export async function createReport() {
  const [{ gameRecord, team }, { otherOptions }] = await Promise.all([
    unaryCall(ChampionService.method.getUserGameStatus, {}, { silent: true }),
    unaryCall(ChampionService.method.getReportGameResultConfig, {}, { silent: true }),
  ]);
  const deadline = gameRecord?.reportDeadline ? onThisClock(timestampMs(gameRecord.reportDeadline)) : 0;
  const result = signal(Result.TEAM_GAME_RESULT_UNKNOWN);
  const profilePicture = signal<Screenshot>(userSettingGetText(PROFILE_PICTURE) || undefined);
  const resultPicture = signal<Screenshot>(undefined);

  const optionFor = (wanted: Result) => otherOptions.find(({ val }) => val === wanted);
  const option = computed(() => optionFor(result.value || Result.TEAM_GAME_RESULT_WIN));
  /** What the picture has to show, where the game ended another way */
  const tip = computed(() => (result.value ? option.value?.uploadImgTip?.value : undefined));
  const needs = computed(() => ({
    profile: option.value?.isGameProfileRequired ?? true,
    result: option.value?.isGameResultRequired ?? true,
  }));
  /** What keeps the report from being sent */
  const missing = computed((): PlainMessageKey | undefined => {
    if (!result.value) return 'champion_result_submit_toast_no_select_result';
    if (needs.value.profile && !profilePicture.value) return 'champion_result_submit_toast_no_select_profile_image';
    return needs.value.result && !resultPicture.value ? 'champion_result_submit_toast_no_select_image' : undefined;
  });

  /** Fails with what went wrong; all that was chosen stays. */
  async function submit(): Promise<void> {
    const pictures = await Promise.all([addressOf(resultPicture.peek()), addressOf(profilePicture.peek())]).catch((error) => {
      logError('championship', 'upload to OSS fail', error);
      throw error;
    });
    const [imageUrl, gameProfileImageUrl] = pictures;
    if (gameProfileImageUrl) {
      profilePicture.value = gameProfileImageUrl;
      userSettingSet(PROFILE_PICTURE, gameProfileImageUrl);
    }
    const request = { gameRecordId: gameRecord?.id, teamId: team?.id, gameResult: result.peek(), imageUrl, gameProfileImageUrl };
    await unaryCall(ChampionService.method.reportGameResult, request, { once: true });
  }

  return {
    deadline,
    /** Against people of the world there is nothing to photograph. */
    isPractice: optionFor(Result.TEAM_GAME_RESULT_WIN)?.isGameResultRequired === false,
    others: otherOptions.filter(({ val }) => val !== Result.TEAM_GAME_RESULT_WIN && val !== Result.TEAM_GAME_RESULT_LOSE),
    result,
    profilePicture,
    resultPicture,
    needs,
    tip,
    missing,
    submit,
  };
}
export type Report = Awaited<ReturnType<typeof createReport>>;
