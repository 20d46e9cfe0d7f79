import { aboutPeople } from '#core/aboutPeople';
import { unaryCall } from '#core/rpc';
import { Premium } from '#proto/premium/premium_pb';

const backgrounds = aboutPeople<string>('chat background', {
  async load(targetUidList) {
    const { chatBackgroundList, chatBackgroundMapping } = await unaryCall(
      Premium.method.batchGetPremiumChatBackground,
      { targetUidList: [...targetUidList] },
      { silent: true },
    );
    return new Map(chatBackgroundList.map(({ uid, idx }) => [uid, chatBackgroundMapping[idx]?.url ?? '']));
  },
  freshMs: 180_000,
});
export const keepChatBackgrounds = backgrounds.keep;

/** The picture that the VIP rank of one of the two brings behind their conversation; empty without one */
export const chatBackgroundOf = backgrounds.of;
