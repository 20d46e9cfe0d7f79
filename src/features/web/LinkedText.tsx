import { openPage } from '#core/pages';
import { isOwnLink, splitLinks } from '#core/webLinks';
import { Picture } from '#ui/pictures/Picture';

/** A text whose web addresses can be tapped: those of the app open their page here, all others outside. */
export const LinkedText = ({ text, class: look = 'text-link' }: { text: string; class?: string }) => (
  <>
    {splitLinks(text).map((piece, index) =>
      typeof piece === 'string' ? (
        piece
      ) : (
        // Unlike a button, it breaks at the end of a line.
        <a
          key={index}
          href={piece.address}
          target="_blank"
          rel="noopener noreferrer"
          class={`pressable underline underline-offset-2 ${look}`}
          onClick={(event) => {
            if (!isOwnLink(piece.address)) return;
            event.preventDefault();
            void openPage('webview', { url: piece.address });
          }}
        >
          <Picture name="assets/common/ico_im_link_blue.webp" class="me-0.5 inline size-4 align-[-3px]" />
          {piece.shown}
        </a>
      ),
    )}
  </>
);
