import { lookupMessage } from '#l10n';
import { showTwoButtonDialog } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';

/** Explains quick orders to customers and to companions. */
export const QuickOrderHelp = () => (
  <CompactIconButton
    label={lookupMessage('take_order_type_switch_help_title')}
    class="size-10"
    onPress={() =>
      void showTwoButtonDialog({
        title: lookupMessage('flash_order_center_help_title'),
        message: <p class="whitespace-pre-line text-start">{lookupMessage('flash_order_center_help_content')}</p>,
        single: true,
      })
    }
  >
    <Picture name="assets/my/question.webp" class="size-5" />
  </CompactIconButton>
);
