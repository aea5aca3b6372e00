/** Puts a text in place of the one just typed. The caret stays where the typing goes on, and doesn't go to the end. */
export function writeText(input: HTMLInputElement, text: string, caret: number): void {
  if (input.value === text) return;
  input.value = text;
  input.setSelectionRange(caret, caret);
}
