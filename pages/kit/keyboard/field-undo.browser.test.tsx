/*
 * Types into two fields in a real browser, with the page keys started, and follows what undo and
 * redo do to both texts.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { startPageKeys } from './page-keys';

startPageKeys();

const undo = '{Control>}z{/Control}';
const redo = '{Control>}{Shift>}z{/Shift}{/Control}';

test('Ctrl+Z takes back what was typed in a row, and leaves the field that was typed into before alone', async () => {
  await render(
    <>
      <input aria-label="Name" />
      <textarea aria-label="Note" defaultValue="ten bags" />
    </>,
  );
  const [name, note] = [page.getByLabelText('Name'), page.getByLabelText('Note')];
  await userEvent.click(name);
  await userEvent.keyboard('ravi');
  await userEvent.click(note);
  await userEvent.keyboard('{Control>}{End}{/Control} of urea{Backspace}{Backspace}');
  // As keys that were held back are written.
  document.execCommand('insertText', false, '!');
  await expect.element(note).toHaveValue('ten bags of ur!');
  // One undo takes the inserted mark, one brings back both deleted letters, one takes the typed
  // words. The fourth finds nothing left in this field and must not go on to the name.
  const texts = ['ten bags of ur', 'ten bags of urea', 'ten bags', 'ten bags'];
  for (const text of texts) {
    await userEvent.keyboard(undo);
    await expect.element(note).toHaveValue(text);
  }
  await expect.element(note).toHaveFocus();
  await expect.element(name).toHaveValue('ravi');
  // Redo brings back "ten bags of urea", and the typed s shows that the caret stands at its end.
  await userEvent.keyboard(`${redo}s`);
  await expect.element(note).toHaveValue('ten bags of ureas');

  // With the focus in neither field, undo must change neither.
  note.element().blur();
  await userEvent.keyboard(undo);
  await expect.element(name).toHaveValue('ravi');
  await expect.element(note).toHaveValue('ten bags of ureas');
});
