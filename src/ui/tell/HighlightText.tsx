/** A text in which a word stands out wherever it occurs, in capitals or not. */
export function HighlightText({ text, keyword }: { text: string; keyword: string }) {
  const pieces = keyword ? text.split(new RegExp(`(${keyword.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&')})`, 'gi')) : [text];
  return (
    <>
      {pieces.map((piece, index) =>
        index % 2 ? (
          <mark key={index} class="rounded-sm bg-accent-bright text-deep">
            {piece}
          </mark>
        ) : (
          piece
        ),
      )}
    </>
  );
}
