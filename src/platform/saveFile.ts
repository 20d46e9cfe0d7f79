/** Puts a file among the person's own: where the browser puts what it downloads. */
export function saveFile(file: Blob, name: string): void {
  const link = document.createElement('a');
  link.href = URL.createObjectURL(file);
  link.download = name;
  link.click();
  // The browser reads the file after this moment.
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000);
}
