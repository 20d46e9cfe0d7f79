import type { StorageTrouble } from '#core/store/trouble';

export class DatabaseError extends Error {
  constructor(
    message: string,
    /** What the person can do something about. */
    readonly trouble?: StorageTrouble,
  ) {
    super(message);
    this.name = 'DatabaseError';
  }
}
