import { parseMentions } from '#core/mentions';

/** A text with the people in it, where a tap means something else than them. */
export const NamesInText = ({ text }: { text: string }) => (
  <>
    {parseMentions(text).map((piece, index) =>
      typeof piece === 'string' ? (
        piece
      ) : (
        <bdi key={index} class="text-link">
          {piece.shown}
        </bdi>
      ),
    )}
  </>
);
