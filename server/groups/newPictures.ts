import { each } from '#server/base/failures';
import type { Service } from '#server/base/service';
import { isReviewed, REVIEW_MS } from '#server/files/review';
import { changeGroup } from './groupInfo';

/** Shows the new pictures of groups to others than their owners once they have been looked at. */
export function showNewPictures(service: Service): void {
  const waiting = service.database.all<{ id: bigint }>(
    `SELECT id FROM chat_group WHERE new_picture_at BETWEEN 1 AND ? AND ${isReviewed('avatar_key')}`,
    [service.now() - REVIEW_MS],
  );
  each(service, waiting, ({ id }) => changeGroup(service, id, { new_picture_at: 0n }));
}
