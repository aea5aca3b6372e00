/*
 * Works a searchable choice with real keys in three settings: a plain form, a form that saves, and
 * a filter that takes several values. Each wrapper keeps the chosen value as state, so a choice
 * shows on the button as it would on a page. The two forms have an input after the choice, which
 * tells whether a key led on. Tests that reach the choice by keyboard begin with Tab, because it
 * is the first control of its form.
 */
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '~/app/page.css';
import { accessibilityFaults } from '~/testing/accessibility';
import { ReportMultiSelect } from '../filters/report-multi-select';
import { EntryForm } from '../form/entry-form';
import { handleFormKeyDown } from '../keyboard/enter-navigation';
import type { PickOption } from './fuzzy-search';
import { SearchableSelect, type SearchableSelectProps } from './searchable-select';

/**
 * Cash is disabled and stands between Bank and Customer, so arrow keys that stopped at it would be
 * noticed.
 */
const TYPES: PickOption[] = [
  { value: 'b', label: 'Bank' },
  { value: 'c', label: 'Cash', disabled: true },
  { value: 'd', label: 'Customer' },
  { value: 's', label: 'Supplier' },
];

/**
 * `rest` comes after the state's `value` and `onValueChange`, so a test can fix the value or watch
 * the changes itself.
 */
function Form({ start = '', ...rest }: Partial<SearchableSelectProps> & { start?: string }) {
  const [type, setType] = useState(start);
  return (
    <form onKeyDown={handleFormKeyDown} onSubmit={event => event.preventDefault()}>
      <SearchableSelect aria-label="Type" options={TYPES} value={type} onValueChange={setType} {...rest} />
      <input aria-label="Next" />
      <button type="submit">Save</button>
    </form>
  );
}

/**
 * Saves the value held in state, so a choice made by the save key itself must arrive there before
 * `onSave` runs.
 */
function SavedForm({ onSubmit }: { onSubmit: (type: string) => void }) {
  const [type, setType] = useState('');
  return (
    <EntryForm onSave={async () => onSubmit(type)}>
      <SearchableSelect aria-label="Type" options={TYPES} value={type} onValueChange={setType} />
      <input aria-label="Next" />
    </EntryForm>
  );
}

test('Enter opens an empty choice, typing finds, Enter takes and goes on', async () => {
  const screen = await render(<Form />);
  const button = screen.getByRole('combobox', { name: 'Type' });
  await userEvent.keyboard('{Tab}{Enter}');
  await expect.element(screen.getByRole('dialog', { name: 'Type' })).toBeVisible();
  expect(await accessibilityFaults()).toEqual([]);
  await userEvent.keyboard('sup{Enter}');
  await expect.element(button).toHaveTextContent('Supplier');
  await expect.element(screen.getByLabelText('Next')).toHaveFocus();
  await userEvent.keyboard('12');
  await expect.element(screen.getByLabelText('Next')).toHaveValue('12');
});

test('Tab takes what the letters mean and goes on, and a save counts it too', async () => {
  const onSubmit = vi.fn();
  const screen = await render(<SavedForm onSubmit={onSubmit} />);
  // A list that fades out has the same name.
  const button = screen.getByRole('combobox', { name: 'Type' }).element();
  // The letters are typed on the closed button, with no key to open the list first.
  await userEvent.keyboard('{Tab}cus{Tab}');
  await expect.element(screen.getByLabelText('Next')).toHaveFocus();
  await expect.element(button).toHaveTextContent('Customer');
  // Shift and Tab go back from Next to the choice. F3 then has to take Supplier before it saves,
  // which is why `s` and not the earlier `d` is expected.
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}sup{F3}');
  await expect.poll(() => onSubmit.mock.calls).toEqual([['s']]);

  await expect.element(button).toHaveFocus();
  await userEvent.keyboard('bnk1{F3}');
  await expect.element(screen.getByRole('alert')).toHaveTextContent('Nothing has the name “bnk1”.');
  // Neither key leads anywhere while “bnk1” stands for nothing: the alert stays, and the count of
  // saves remains 1.
  await userEvent.keyboard('{Tab}{F3}');
  await expect.element(screen.getByRole('alert')).toBeVisible();
  expect(onSubmit).toHaveBeenCalledTimes(1);
});

test('a choice that only has the letters is taken once the arrows have gone to it', async () => {
  const screen = await render(<Form start="b" />);
  // “spl” is not part of any name, but its letters occur in order in Supplier. Such a similar row
  // is listed and not active, so this Enter takes nothing and leaves the list open.
  await userEvent.keyboard('{Tab}{F2}spl{Enter}');
  await expect.element(screen.getByText('0 matches, 1 similar')).toBeVisible();
  await userEvent.keyboard('{ArrowDown}{Enter}');
  await expect.element(screen.getByRole('combobox', { name: 'Type' })).toHaveTextContent('Supplier');
});

test('Enter goes on from a choice that may stay empty', async () => {
  const screen = await render(<Form allowClear clearLabel="No type" />);
  await expect.element(screen.getByRole('combobox', { name: 'Type' })).toHaveTextContent('No type');
  // With `allowClear` the empty choice is a valid answer, so Enter moves on where it would
  // otherwise open the list.
  await userEvent.keyboard('{Tab}{Enter}');
  await expect.element(screen.getByLabelText('Next')).toHaveFocus();
});

// Without Cash the rows are Bank, Customer and Supplier. End goes to Supplier and ArrowUp back to
// Customer; ArrowDown goes from Bank straight to Customer; Home returns to Bank after paging down.
test.each([
  ['{End}{ArrowUp}', 'Customer'],
  ['{ArrowDown}', 'Customer'],
  ['{PageDown}{PageDown}{Home}', 'Bank'],
])('in the full list %s goes to %s, past what cannot be chosen', async (keys, label) => {
  const screen = await render(<Form />);
  await userEvent.keyboard(`{Tab}{Enter}${keys}{Enter}`);
  await expect.element(screen.getByRole('combobox', { name: 'Type' })).toHaveTextContent(label);
});

test('an Enter pressed before the list has come takes its match then', async () => {
  const screen = await render(<Form loading options={[]} />);
  // The first Enter opens the list and the second comes while there is nothing to take. It has to
  // be remembered until the rerender brings the options.
  await userEvent.keyboard('{Tab}{Enter}cust{Enter}');
  await screen.rerender(<Form />);
  await expect.element(screen.getByRole('combobox', { name: 'Type' })).toHaveTextContent('Customer');
});

test('a form without its required choice says so and opens the list', async () => {
  const screen = await render(<Form required />);
  await userEvent.click(screen.getByRole('button', { name: 'Save' }));
  await expect.element(screen.getByText('Choose an option.')).toBeVisible();
  await expect.element(screen.getByRole('dialog', { name: 'Type' })).toBeVisible();
  // Enter takes the active row, and with a value present the message has to go.
  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByText('Choose an option.')).not.toBeInTheDocument();
});

test('a saved value that is no longer listed stays, until it is cleared', async () => {
  const onValueChange = vi.fn();
  const screen = await render(
    <Form value="x" valueLabel="Old type" onValueChange={onValueChange} allowClear />,
  );
  await expect.element(screen.getByRole('combobox', { name: 'Type' })).toHaveTextContent('Old type');
  // Home goes to the row that clears the choice, above the saved value. Taking it reports an empty
  // string.
  await userEvent.keyboard('{Tab}{F2}{Home}{Enter}');
  expect(onValueChange.mock.calls).toEqual([['']]);
});

function Filter() {
  const [types, setTypes] = useState<string[]>([]);
  return (
    <form onKeyDown={handleFormKeyDown}>
      <ReportMultiSelect
        dense
        label="Types"
        allLabel="* All"
        value={types}
        options={TYPES}
        onChange={setTypes}
      />
    </form>
  );
}

test('a filter takes several values at once, and Escape keeps them', async () => {
  const screen = await render(<Filter />);
  await userEvent.keyboard('{Tab}{F2}');
  await expect.element(screen.getByText('All selected')).toBeVisible();
  // Enter switches a row on or off and keeps the list open. Bank, Customer and Supplier go on, and
  // the second Enter on Supplier takes it off again, which leaves 2.
  await userEvent.keyboard('{Enter}{ArrowDown}{Enter}{ArrowDown}{Enter}{Enter}');
  await expect.element(screen.getByRole('dialog').getByText('2 selected')).toBeVisible();
  await userEvent.keyboard('supp{Enter}');
  await expect.element(screen.getByRole('dialog').getByText('3 selected')).toBeVisible();
  // Customer was already chosen, so finding it by typing and pressing Enter removes it: 3 becomes
  // 2.
  await userEvent.keyboard('cust{Enter}');
  await expect.element(screen.getByRole('dialog').getByText('2 selected')).toBeVisible();
  expect(await accessibilityFaults()).toEqual([]);
  await userEvent.keyboard('{Escape}');
  await expect.element(screen.getByRole('button', { name: 'Types: 2 selected' })).toHaveFocus();
});
