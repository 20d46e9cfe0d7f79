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
import { createPagedList } from '#ui/lists/pagedList';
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

/** All confidants, those with whom something is still to reach, or those with whom all is */
export type ConfidantFilter = 'all' | 'open' | 'done';
const fits: Readonly<Record<ConfidantFilter, (confidant: CloseFriendInfo) => boolean>> = {
  all: () => true,
  open: ({ task }) => !task?.allCompleted,
  done: ({ task }) => task?.allCompleted === true,
};

/** Whom the person takes along, and who takes them along */
export function createConfidantList() {
  const filter = signal<ConfidantFilter>('all');
  const total = signal(0);
  const list = createPagedList<CloseFriendInfo, Uint8Array>({
    keyOf: ({ uid }) => uid,
    async load(token) {
      let next = token;
      while (true) {
        const answer = await unaryCall(CloseFriend.method.getCloseFriendList, { loadMore: { token: next } });
        const items = answer.CloseFriendInfoList.filter(fits[filter.peek()]);
        next = answer.nextLoadMore?.token.length ? answer.nextLoadMore.token : undefined;
        total.value = answer.totalCount;
        if (items.length || !next) return { items, next };
      }
    },
  });
  return { ...list, filter, total };
}

/** Who has hired the person to play */
export const createCustomerList = () =>
  createPagedList<CustomerUser, Uint8Array>({
    keyOf,
    async load(loadMore) {
      const answer = await unaryCall(CloseFriend.method.getCustomerList, { loadMore });
      return { items: answer.customerUserList, next: answer.nextLoadMore.length ? answer.nextLoadMore : undefined };
    },
  });
