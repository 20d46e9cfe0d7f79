import { unaryCall } from '#core/rpc';
import { CloseFriend, type CloseFriendInfo, type CustomerUser, type NewUser } from '#proto/closefriend/closefriend_pb';
import { createPagedList } from '#ui/pagedList';

const keyOf = ({ userInfo }: { userInfo?: { uid: bigint } | undefined }) => userInfo?.uid ?? 0n;

/** Who has come lately and hasn't heard from the person yet */
export const createNewcomerList = () =>
  createPagedList<NewUser>({
    keyOf,
    load: async () => ({ items: (await unaryCall(CloseFriend.method.getRecommendUserList, {})).userInfoList }),
  });

/** Whom the person takes along, and who takes them along */
export const createConfidantList = () =>
  createPagedList<CloseFriendInfo, Uint8Array>({
    keyOf: ({ uid }) => uid,
    async load(token) {
      const answer = await unaryCall(CloseFriend.method.getCloseFriendList, { loadMore: { token } });
      return { items: answer.CloseFriendInfoList, next: answer.nextLoadMore?.token.length ? answer.nextLoadMore.token : undefined };
    },
  });

/** Who has hired the person to play */
export const createCustomerList = () =>
  createPagedList<CustomerUser, Uint8Array>({
    keyOf,
    async load(loadMore) {
      const answer = await unaryCall(CloseFriend.method.getCustomerList, { loadMore });
      return { items: answer.customerUserList, next: answer.nextLoadMore.length ? answer.nextLoadMore : undefined };
    },
  });
