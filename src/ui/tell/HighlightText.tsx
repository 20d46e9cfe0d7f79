/** A text in which a word stands out wherever it occurs, in capitals or not. */
export function HighlightText({
  text,
  keyword,
  look = 'rounded-sm bg-accent-bright text-deep',
}: {
  text: string;
  keyword: string;
  look?: string;
}) {
  const pieces = keyword ? text.split(new RegExp(`(${keyword.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&')})`, 'gi')) : [text];
  return (
    <>
      {pieces.map((piece, index) =>
        index % 2 ? (
          <mark key={index} class={look}>
            {piece}
          </mark>
        ) : (
          piece
        ),
      )}
    </>
  );
}
