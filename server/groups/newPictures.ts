import { each } from '#server/failures';
import type { Service } from '#server/service';
import { changeGroup } from './groupInfo';

/** A group's new picture is looked at before others than its owner see it. */
const REVIEW_MS = 20_000;

/** Shows new pictures to everybody once they have been looked at. */
export function showNewPictures(service: Service): void {
  const waiting = service.database.all<{ id: bigint }>('SELECT id FROM chat_group WHERE new_picture_at BETWEEN 1 AND ?', [
    service.now() - REVIEW_MS,
  ]);
  each(service, waiting, ({ id }) => changeGroup(service, id, { new_picture_at: 0n }));
}
