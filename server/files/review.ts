import type { Service } from '#server/base/service';

/** So long nobody but who has sent it sees a new picture of a room, a group or an album. */
export const REVIEW_MS = 5000;

/** Moderation: where people look at new pictures, this one waits for them. Only who has sent it can bring it before them again. */
export function reviewPicture({ database }: Service, uid: bigint, objectKey: string): void {
  if (process.env.REVIEW_PICTURES === '1')
    database.run('UPDATE upload SET is_waiting = 1 WHERE object_key = ? AND uid = ?', [objectKey, uid]);
}

/** In SQL: nobody has to look at the picture in this column any more. */
export const isReviewed = (column: string): string => `${column} NOT IN (SELECT object_key FROM upload WHERE is_waiting)`;
