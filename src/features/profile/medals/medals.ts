import { create } from '@bufbuild/protobuf';
import type { DecorationInfo } from '#proto/decoration/decoration_pb';
import {
  type AchievementMedalTypeItem,
  AchievementMedalTypeItemSchema,
  type GetUserMedalsV2Resp,
  type UserAchievementMedalInfo,
  UserAchievementMedalInfoSchema,
} from '#proto/profile/medals_pb';

const MINUTE = 60;
const HOUR = 3600;
const DAY = 86_400;

const secondsLeft = ({ end }: Pick<DecorationInfo, 'end'>): number => Number(end) - Math.floor(Date.now() / 1000);
export const isActive = (medal: Pick<DecorationInfo, 'end'>): boolean => secondsLeft(medal) > 0;
export const isObtained = ({ getTime }: UserAchievementMedalInfo): boolean => getTime > 0n;

/** How long a medal is still valid, in the largest unit that fits. */
export function timeLeft(medal: Pick<DecorationInfo, 'end'>): { unit: 'day' | 'hour' | 'min' | 'expired'; count: number } {
  const seconds = secondsLeft(medal);
  if (seconds < 1) return { unit: 'expired', count: 0 };
  if (seconds >= DAY) return { unit: 'day', count: Math.floor(seconds / DAY) };
  return seconds < HOUR ? { unit: 'min', count: Math.floor(seconds / MINUTE) } : { unit: 'hour', count: Math.floor(seconds / HOUR) };
}

/** The level that a kind of medals opens at: the last one obtained, from the second on. */
export function currentLevel({ list }: AchievementMedalTypeItem): number {
  const obtained = list.filter(isObtained);
  return obtained.length < 2 ? 0 : list.lastIndexOf(obtained.at(-1)!);
}

/** All levels of the medal that was tapped: those that the person has, and those still to come. */
export function kindOf(
  tapped: UserAchievementMedalInfo,
  { list: medals, achievementMedalAllConfig }: GetUserMedalsV2Resp,
): AchievementMedalTypeItem {
  const type = tapped.medalConfig?.type ?? 0;
  const configs = achievementMedalAllConfig[type]?.list;
  const list = configs?.map(
    (medalConfig) =>
      medals.find(({ achievementMedalInfo }) => {
        const config = achievementMedalInfo?.medalConfig;
        return config?.type === type && config.levelId === medalConfig.levelId;
      })?.achievementMedalInfo ?? create(UserAchievementMedalInfoSchema, { medalConfig, value: tapped.value }),
  );
  return create(AchievementMedalTypeItemSchema, { type, list: list ?? [tapped] });
}
