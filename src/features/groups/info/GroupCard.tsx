/*
 * Frames a titled section of the group page, and defines the pair of props that such sections
 * take.
 */
import type { ComponentChildren } from 'preact';
import type { GroupInfo } from '#proto/group/group_info_pb';
import type { GroupModel } from '../group';

export interface GroupCardProps {
  group: GroupModel;
  /**
   * Required here, so whoever renders a section checks first that the info has arrived.
   */
  info: GroupInfo;
}

export const GroupCard = ({ title, children }: { title: ComponentChildren; children: ComponentChildren }) => (
  <section class="flex flex-col gap-2">
    <h2 class="flex items-center gap-2 font-semibold text-sm">{title}</h2>
    <div class="overflow-hidden rounded-card bg-surface">{children}</div>
  </section>
);
