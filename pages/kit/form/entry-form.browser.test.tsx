import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '~/app/page.css';
import { ApiError } from '~/runtime/books/api-error';
import { setControlSession } from '~/runtime/control/control-account';
import { accessibilityFaults } from '~/testing/accessibility';
import { ExampleForm, type Order } from '~/testing/example-form';
import { TextField } from '../fields/text-field';
import { startPageKeys } from '../keyboard/page-keys';
import { focusMainStart } from '../keyboard/screen-start';
import { EntryForm } from './entry-form';

const PARTIES = [
  { value: 'p1', label: 'Ram Traders', description: 'Delhi' },
  { value: 'p2', label: 'Ramesh Stores', description: 'Kota' },
  { value: 'p3', label: 'Sita Agencies', description: 'Pune' },
];
const ITEMS = [
  { value: 'i1', label: 'Urea 45 kg', description: 'Fertiliser' },
  { value: 'i2', label: 'Cotton seed', description: 'Seed' },
  { value: 'i3', label: 'Sprayer', description: 'Tools' },
];

startPageKeys();

async function open(onSave = vi.fn(async (_: Order) => {})) {
  const screen = await render(
    <main id="main-content" tabIndex={-1}>
      <ExampleForm parties={PARTIES} items={ITEMS} onSave={onSave} />
    </main>,
  );
  focusMainStart();
  return { screen, onSave };
}

test('an order is filled, corrected and saved with keys alone, and none is lost or doubled', async () => {
  const { screen, onSave } = await open();
  await userEvent.keyboard(
    'ram{ArrowDown}{Enter}5-3-24{Enter}u{Enter}by road{Enter}' +
      'urea{Enter}10{Enter}7{Enter}cotton{Enter}2.5{Enter}{Enter}spr{Enter}1{Enter}31{Escape}' +
      // Back up to the quantity of the first line, and a letter put into the remark.
      '{ArrowLeft}{ArrowUp}{ArrowUp}12{ArrowUp}{End}s{Escape}{F3}',
  );
  await expect.poll(() => onSave).toHaveBeenCalledOnce();
  expect(onSave.mock.calls[0]?.[0]).toEqual({
    party: 'p2',
    date: '2024-03-05',
    priority: 'urgent',
    remark: 'by roads',
    lines: [
      { item: 'i1', quantity: '12', due: expect.stringMatching(/-07$/) },
      { item: 'i2', quantity: '2.5', due: '' },
      { item: 'i3', quantity: '1', due: expect.stringMatching(/-31$/) },
    ],
  });
  // The next order begins at its first field.
  await expect.element(screen.getByRole('combobox', { name: 'Party' })).toHaveFocus();
  await expect.element(screen.getByRole('combobox', { name: 'Party' })).toHaveValue('');
});

test('what is missing and what the books refuse stands beside the field, and the focus goes there', async () => {
  const { screen, onSave } = await open();
  const party = screen.getByRole('combobox', { name: 'Party' });
  await userEvent.keyboard('{F3}');
  await expect.element(party).toHaveFocus();
  await expect.element(party).toBeInvalid();
  await expect.element(party).toHaveAccessibleDescription('Fill in this field.');
  expect(onSave).not.toHaveBeenCalled();

  const refusal = { remark: { message: 'Say how it travels.' } };
  onSave.mockRejectedValueOnce(new ApiError(400, 'The order is incomplete', { data: refusal }));
  await userEvent.keyboard('sita{Enter}5{Enter}{F3}');
  await expect.element(party).toBeValid();
  await expect.element(screen.getByLabelText('Remark')).toHaveFocus();
  await expect.element(screen.getByLabelText('Remark')).toHaveAccessibleDescription('Say how it travels.');
  await expect.element(screen.getByText('The order is incomplete')).toBeVisible();

  await userEvent.keyboard('by rail');
  await expect.element(screen.getByText('Say how it travels.')).not.toBeInTheDocument();
  await userEvent.keyboard('{F3}');
  await expect.element(screen.getByText('The order is incomplete')).not.toBeInTheDocument();
  expect(onSave).toHaveBeenCalledTimes(2);
});

test('a new sign-in ends what it mended, and nothing else', async () => {
  const { screen, onSave } = await open();
  await userEvent.keyboard('sita{Enter}5{Enter}');
  const ended = new ApiError(401, 'Your sign-in has run out.', { save: 'not-saved' });
  for (const [refusal, isOver] of [
    [ended, true],
    [new ApiError(400, 'The order is incomplete'), false],
  ] as const) {
    onSave.mockRejectedValueOnce(refusal);
    await userEvent.keyboard('{F3}');
    await expect.element(screen.getByText(refusal.message)).toBeVisible();
    setControlSession(null);
    await expect.poll(() => screen.getByText(refusal.message).query() === null).toBe(isOver);
  }
});

test('a save runs once, however often the key is pressed', async () => {
  let finish = () => {};
  const onSave = vi.fn(
    () =>
      new Promise<void>(resolve => {
        finish = resolve;
      }),
  );
  const { screen } = await open(onSave);
  await userEvent.keyboard('sita{Enter}5{Enter}{F3}{F3}{Control>}s{/Control}');
  await expect.element(screen.getByRole('button', { name: 'Saving…' })).toBeDisabled();
  expect(onSave).toHaveBeenCalledOnce();
  finish();
  await expect.element(screen.getByRole('combobox', { name: 'Party' })).toHaveFocus();
});

test('a field has the keys again once editing goes on, also where a dialog gave them to the screen meanwhile', async () => {
  const form = (readOnly: boolean) => (
    <main id="main-content" tabIndex={-1}>
      <EntryForm readOnly={readOnly} onSave={async () => undefined}>
        <TextField label="Remark" />
      </EntryForm>
    </main>
  );
  const screen = await render(form(false));
  const remark = screen.getByLabelText('Remark');
  await userEvent.click(remark);
  await screen.rerender(form(true));
  document.querySelector('main')?.focus();
  await screen.rerender(form(false));
  await expect.element(remark).toHaveFocus();
});

test('the legend tells at each moment what the keys do, in as many words as fit', async () => {
  const { screen } = await open();
  const strip = screen.getByRole('toolbar', { name: 'Keyboard shortcuts' });
  const entries = () => strip.getByRole('button').elements();
  const shown = () => expect.poll(() => entries().map(entry => entry.textContent));
  await shown().toEqual(['F3Save', 'EnterNext', 'EndEdit', 'F2Choices', 'EscLeave field']);
  await userEvent.keyboard('ram');
  await shown().toEqual(['EnterNext']);
  await userEvent.keyboard('{Enter}5{Enter}{Enter}road');
  await shown().toEqual(['F3Save', 'EnterNext', 'EscStop editing']);

  screen.container.style.width = '14rem';
  await shown().toEqual(['F3Save', 'F1More keys']);
  const [last] = entries().slice(-1);
  expect(last?.getBoundingClientRect().right).toBeLessThanOrEqual(
    strip.element().getBoundingClientRect().right,
  );
});

test('a screen reader gets a name and a role for everything, whatever is open', async () => {
  const { screen } = await open();
  expect(await accessibilityFaults()).toEqual([]);
  await userEvent.keyboard('ram');
  await expect.element(screen.getByRole('listbox')).toBeVisible();
  expect(await accessibilityFaults()).toEqual([]);
  await userEvent.keyboard('{Enter}{F2}');
  await expect.element(screen.getByRole('dialog', { name: 'Choose a date' })).toBeVisible();
  expect(await accessibilityFaults()).toEqual([]);
});
