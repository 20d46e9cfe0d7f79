import { each } from '#server/failures';
import { isReviewed, REVIEW_MS } from '#server/files/review';
import type { Service } from '#server/service';
import { changeGroup } from './groupInfo';

/** Shows the new pictures of groups to others than their owners once they have been looked at. */
export function showNewPictures(service: Service): void {
  const waiting = service.database.all<{ id: bigint }>(
    `SELECT id FROM chat_group WHERE new_picture_at BETWEEN 1 AND ? AND ${isReviewed('avatar_key')}`,
    [service.now() - REVIEW_MS],
  );
  each(service, waiting, ({ id }) => changeGroup(service, id, { new_picture_at: 0n }));
}
