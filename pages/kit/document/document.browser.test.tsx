/*
 * Plays a saved document with its delete action in a real browser, mostly by keys. `Voucher` joins
 * the real page, fields and dialog, while each test hands in its own `remove`. The first test goes
 * from the heading to a line and out; the second settles the deletion by hand, to look at the
 * dialog while it runs, after it fails and once it succeeds.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../theme/tokens.css';
import { DeleteAction } from './confirm-action';
import { DocField, DocFields } from './doc-section';
import { DocViewPage } from './doc-view-page';

const back = vi.fn();

/**
 * The two fields are the two sides of the blank rule: 0 is shown, an empty text is not. The button
 * with tabindex 0 takes the part of a table's row.
 */
function Voucher({ remove }: { remove: () => Promise<void> }) {
  return (
    <main id="main-content" tabIndex={-1}>
      <DocViewPage
        title="Receipt 12"
        back={{ run: back, label: 'Vouchers' }}
        actions={<DeleteAction label="Delete" question="Delete receipt 12?" onConfirm={remove} />}
      >
        <DocFields label="Particulars">
          <DocField label="Discount">{0}</DocField>
          <DocField label="Remarks">{''}</DocField>
        </DocFields>
        <div data-focus-region="list">
          <button type="button" tabIndex={0}>
            Line 1
          </button>
        </div>
      </DocViewPage>
    </main>
  );
}

test('a document is read, its lines reached and left by keys', async () => {
  const screen = await render(<Voucher remove={async () => undefined} />);
  await expect.element(screen.getByRole('heading')).toHaveFocus();
  await expect.element(screen.getByText('Discount')).toBeVisible();
  await expect.element(screen.getByText('Remarks')).not.toBeInTheDocument();
  await userEvent.keyboard('{ArrowDown}');
  await expect.element(screen.getByRole('button', { name: 'Line 1' })).toHaveFocus();
  // A modifier makes the page ignore Escape, so only the bare key below leaves.
  await userEvent.keyboard('{Shift>}{Escape}{/Shift}');
  expect(back).not.toHaveBeenCalled();
  await userEvent.keyboard('{Escape}');
  expect(back).toHaveBeenCalledTimes(1);
});

test('deleting asks first, runs once, can’t be left meanwhile and tells why it failed', async () => {
  // The mock is shared, and the test before has called it.
  back.mockClear();
  // Gets one entry per call of `remove`, so its length counts the runs.
  const runs: { resolve: () => void; reject: (reason: Error) => void }[] = [];
  const remove = () => new Promise<void>((resolve, reject) => runs.push({ resolve, reject }));
  const screen = await render(<Voucher remove={remove} />);
  await userEvent.keyboard('{Control>}{Delete}{/Control}');
  const dialog = screen.getByRole('dialog', { name: 'Delete receipt 12?' });
  await expect.element(dialog.getByRole('button', { name: 'Cancel' })).toHaveFocus();
  // Locators look anew at each use: this one finds the button again once its text is back from
  // "Deleting…".
  const confirm = dialog.getByRole('button', { name: 'Delete', exact: true });
  // The second press may come before the button is disabled; the `started` ref has to stop it.
  await userEvent.dblClick(confirm);
  await expect.element(dialog.getByRole('button', { name: 'Deleting…' })).toBeDisabled();
  await userEvent.keyboard('{Escape}');
  await expect.element(dialog).toBeVisible();
  expect(runs).toHaveLength(1);

  runs[0]?.reject(new Error('The month is closed.'));
  await expect.element(dialog.getByRole('alert')).toHaveTextContent('The month is closed.');
  // Trying again works only because `confirm` resets `started` after a failure, too.
  await userEvent.click(confirm);
  runs[1]?.resolve();
  await expect.element(dialog).not.toBeInTheDocument();
  // No `focusWhenDone` is given, so the focus returns to where the key was pressed.
  await expect.element(screen.getByRole('heading')).toHaveFocus();
  expect(back).not.toHaveBeenCalled();
});
