import type { PageProps } from '#core/pages';
import { lookupMessage } from '#l10n';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { RoomPreview } from './RoomPreview';

/** How a picture will look behind the room, before it is paid for. */
export default function PreviewPage({ parameters: { url = '' } }: PageProps<'mySettingCustomBackgroundPreview'>) {
  return <RoomPreview picture={url} top={<ThemedTopBar title={lookupMessage('channel_bg_custom_preview')} />} />;
}
