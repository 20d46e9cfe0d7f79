/** Lets the person choose files with the device's own picker; none when they leave. Call it straight from a tap. */
export function askForFiles(wishes: Partial<Pick<HTMLInputElement, 'accept' | 'multiple' | 'capture'>>): Promise<File[]> {
  const input = Object.assign(document.createElement('input'), { ...wishes, type: 'file', hidden: true });
  // Safari may forget one that isn't on the page, and then never tells what was chosen.
  document.body.append(input);
  return new Promise<File[]>((resolve) => {
    input.addEventListener('change', () => resolve([...(input.files ?? [])]));
    input.addEventListener('cancel', () => resolve([]));
    input.click();
  }).finally(() => input.remove());
}
