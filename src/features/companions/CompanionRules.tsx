import { openWebPage } from '#features/web';
import { lookupMessage } from '#l10n';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';

/** Tells how orders go, who is paid when, and what brings customers. */
export const CompanionRules = () => (
  <CompactIconButton
    label={lookupMessage('take_order_type_switch_help_title')}
    class="size-10"
    onPress={() => void openWebPage('/omcCommonality/playmate-rules/?fullScreen=0')}
  >
    <Picture name="assets/my/question.webp" class="size-5" />
  </CompactIconButton>
);
