import type { GroupModel } from '../group';

/** "● 12/40": how many of a group are there now, once that is known, and how many belong to it */
export function OnlineCount({ group: { online }, members }: { group: GroupModel; members: number }) {
  if (online.value === undefined) return <span>{members}</span>;
  return (
    <span class="flex items-center gap-1">
      <span class="size-1 rounded-full bg-accent" />
      <span dir="ltr">
        <span class="text-accent">{online.value}</span>/{members}
      </span>
    </span>
  );
}
