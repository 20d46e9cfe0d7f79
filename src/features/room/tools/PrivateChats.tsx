import type { OpenPage, PageProps } from '#core/pages';
import MessageTab from '#features/chat/list/MessageTab';
import { showSheet } from '#ui/overlay';

/** Shows whom the person talks with, while the room goes on. */
export const openPrivateChats = (): Promise<void> =>
  showSheet(
    (sheet) => (
      <div class="h-full overflow-hidden rounded-t-sheet">
        <MessageTab {...tabProps(sheet)} />
      </div>
    ),
    { name: 'floatChat', height: 640, bare: true },
  );

const tabProps = (page: OpenPage<void>): PageProps<'main'> => ({ parameters: {}, scope: page.scope, page: page as OpenPage });
