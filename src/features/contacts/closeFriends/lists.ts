import { signal } from '@preact/signals';
import { unaryCall } from '#core/rpc';
import {
  CloseFriend,
  type CloseFriendInfo,
  type CloseFriendTaskConfig,
  type CustomerUser,
  type GetRecommendUserListResp,
  type NewUser,
  type TaskType,
} from '#proto/closefriend/closefriend_pb';
import { createPagedList } from '#ui/pagedList';
import { noteNewcomersSeen } from './newcomerNews';

const keyOf = ({ userInfo }: { userInfo?: { uid: bigint } | undefined }) => userInfo?.uid ?? 0n;

/** Who has come lately and hasn't heard from the person yet, and how all of them can be greeted at once */
export function createNewcomerList() {
  const greeting = signal<GetRecommendUserListResp | undefined>(undefined);
  const list = createPagedList<NewUser>({
    keyOf,
    async load() {
      greeting.value = await unaryCall(CloseFriend.method.getRecommendUserList, {});
      noteNewcomersSeen(greeting.value.userInfoList[0]?.userInfo?.uid);
      return { items: greeting.value.userInfoList };
    },
  });
  return { ...list, greeting };
}

/** What there is to gain with confidants, newcomers and customers, by the kind of task */
export const fetchTasks = async (): Promise<ReadonlyMap<TaskType, readonly CloseFriendTaskConfig[]>> => {
  const { taskConfigGroups } = await unaryCall(CloseFriend.method.getCloseFriendTaskConfig, {}, { silent: true });
  return new Map(taskConfigGroups.map(({ taskType, list }) => [taskType, list]));
};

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
