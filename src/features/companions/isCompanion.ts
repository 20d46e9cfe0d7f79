import { unaryCall } from '#core/rpc';
import { GameAccompany } from '#proto/game_accompany/game_accompany_pb';

/** Whether somebody can be hired for something. */
export const isCompanion = async (uid: bigint): Promise<boolean> =>
  (await unaryCall(GameAccompany.method.isCompanion, { uid: [uid] }, { silent: true })).isCompanion[String(uid)] ?? false;
