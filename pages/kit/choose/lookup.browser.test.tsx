/*
 * Presses real keys in a browser on a `Lookup` that stands in a small form between two plain
 * inputs. `open` renders the form, focuses the party field and returns `said`, a log of the
 * choices made and of the value that the amount field saw when it gained the focus. Comparing that
 * log shows that a choice had reached the form's state before the focus moved on. Other checks
 * look at the focus, the alert and the list, or rerender the form with new props to play data that
 * arrives late.
 */
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { handleFormKeyDown } from '../keyboard/enter-navigation';
import { startPageKeys } from '../keyboard/page-keys';
import '../theme/tokens.css';
import type { PickOption } from './fuzzy-search';
import { Lookup } from './lookup';
import type { LookupProps } from './lookup-props';
import { keepsNames, refuseUnchosenName } from './unchosen-names';

/**
 * Two names begin with “ram”, and Ram Traders is the better match. “rms” is part of no name,
 * though its letters occur in order in both of those.
 */
const ACCOUNTS: PickOption[] = [
  { value: 'c', label: 'Cash' },
  { value: 'r1', label: 'Ram Traders' },
  { value: 'r2', label: 'Ramesh Stores' },
  { value: 's', label: 'Sita Agencies' },
];
const COLUMNS = [
  { key: 'name', title: 'Account', width: '1fr', render: (option: PickOption) => option.label },
];

startPageKeys();

interface FormProps extends Partial<LookupProps> {
  start?: string;
  /**
   * Gets `select` with a label and `amount sees` with a value through one function, so that the
   * order between the two kinds of event is kept.
   */
  told?: (what: string) => void;
}

/**
 * Holds the choice as state, as a page would. `rest` is spread last on the lookup, so a test that
 * passes `value`, `label`, `options` or `onSelect` overrides what the state gives. With `start` as
 * `s` the label begins as Sita Agencies; without a start both are empty.
 */
function Form({ start = '', told, ...rest }: FormProps) {
  const [chosen, setChosen] = useState({
    value: start,
    label: ACCOUNTS.find(({ value }) => value === start)?.label ?? '',
  });
  return (
    <main id="main-content" tabIndex={-1}>
      <form {...keepsNames} onKeyDown={handleFormKeyDown}>
        <input aria-label="Before" />
        <Lookup
          aria-label="Party"
          options={ACCOUNTS}
          columns={COLUMNS}
          value={chosen.value}
          label={chosen.label}
          onSelect={option => {
            told?.(`select ${option.label}`);
            setChosen(option);
          }}
          {...rest}
        />
        <input aria-label="Amount" onFocus={() => told?.(`amount sees ${chosen.value}`)} />
      </form>
    </main>
  );
}

/**
 * `props` come after `told`, so a test that passed its own `told` here would leave `said` empty.
 */
async function open(props: FormProps = {}) {
  const told = vi.fn<(what: string) => void>();
  const screen = await render(<Form told={told} {...props} />);
  const party = screen.getByRole('combobox', { name: 'Party' });
  party.element().focus();
  // `said` reads the calls anew each time, so a test can compare the log again after more keys.
  return { screen, party, said: () => told.mock.calls.map(([what]) => what) };
}

test('typing and Enter take the best match, and the next field sees it', async () => {
  const { screen, said } = await open();
  // The digits come in the same call as Enter, so the focus has to be in Amount by the time they
  // are typed.
  await userEvent.keyboard('ram{Enter}250');
  expect(said()).toEqual(['select Ram Traders', 'amount sees r1']);
  await expect.element(screen.getByLabelText('Amount')).toHaveValue('250');
});

test('arrows choose another row, and Tab takes it too', async () => {
  const { screen, said } = await open();
  await userEvent.keyboard('ram{ArrowDown}{Tab}');
  expect(said()).toEqual(['select Ramesh Stores', 'amount sees r2']);
  await expect.element(screen.getByLabelText('Amount')).toHaveFocus();
});

test('the save key takes what has been typed, and finds the list closed', async () => {
  const { party, said } = await open();
  // Runs during the F3 press itself and returns `aria-expanded` as it stands then. Reading the
  // attribute after the press could not tell whether the list had closed in time.
  const reached = vi.fn(() => party.element().ariaExpanded);
  window.addEventListener('keydown', ({ key }) => key === 'F3' && reached());
  await userEvent.keyboard('ram{F3}');
  expect(said()).toEqual(['select Ram Traders']);
  expect(reached).toHaveReturnedWith('false');
});

test.each(['{Enter}', '{F3}'])('%s takes nobody who only has the letters, and says so', async key => {
  const { screen, party, said } = await open({ start: 'c', addedIn: 'Head of Accounts' });
  // Counts the F3 presses that get as far as the window. None may while the typed letters stand
  // for no chosen name.
  const saves = vi.fn();
  window.addEventListener('keydown', ({ key: pressed }) => pressed === 'F3' && saves());
  await userEvent.keyboard(`rms${key}`);
  const sentence = 'Nothing has the name “rms”. Choose another, or add it in Head of Accounts.';
  await expect.element(screen.getByRole('alert')).toHaveTextContent(sentence);
  await expect.element(party).toHaveFocus();
  expect([said(), saves.mock.calls]).toEqual([[], []]);
  // Going to the similar row with an arrow makes it a deliberate choice, so the Enter that was
  // refused before now takes it.
  await userEvent.keyboard('{ArrowDown}{Enter}');
  expect(said()).toEqual(['select Ramesh Stores', 'amount sees r2']);
});

test('a name that another list has is told where it stands, in place of being added once more', async () => {
  const elsewhere = (typed: string) => (typed === 'neem' ? 'Neem is sold on Pesticides sale bills.' : '');
  const { screen } = await open({ onAddNew: () => undefined, elsewhere });
  await userEvent.keyboard('neem{Enter}');
  await expect.element(screen.getByRole('alert')).toHaveTextContent('Neem is sold on Pesticides sale bills.');
  // The refused text is still in the field, so `x` makes it `neemx`. For that `elsewhere` returns
  // an empty string, and the general sentence comes back.
  await userEvent.keyboard('x{Enter}');
  await expect.element(screen.getByRole('alert')).toHaveTextContent('Nothing has the name “neemx”');
});

test('a name that nobody chose stays when its field is left, and keeps the entry from being saved', async () => {
  const { screen, party, said } = await open({ start: 'c' });
  await userEvent.keyboard('New Person{Tab}100');
  await expect.element(screen.getByLabelText('Amount')).toHaveValue('100');
  await expect.element(party).toHaveValue('New Person');
  // Besides returning true, the call brings the focus back to the field and shows the alert, as
  // the next two checks require.
  expect(refuseUnchosenName()).toBe(true);
  await expect.element(party).toHaveFocus();
  await expect.element(screen.getByRole('alert')).toHaveTextContent('Nothing has the name “New Person”');
  await userEvent.keyboard('sita{Enter}');
  expect(refuseUnchosenName()).toBe(false);
  // The first entry still has `c`: leaving the field with an unknown name did not change the
  // choice that the form holds.
  expect(said()).toEqual(['amount sees c', 'select Sita Agencies', 'amount sees s']);
});

test('a name that was left behind counts as soon as the field takes any name', async () => {
  const onFreeText = vi.fn();
  const { screen } = await open();
  await userEvent.keyboard('New Person{Tab}');
  // Nothing is pressed after this. The text left in the field has to be reported because
  // `onFreeText` now exists.
  await screen.rerender(<Form onFreeText={onFreeText} />);
  await expect.poll(() => onFreeText.mock.calls).toEqual([['New Person']]);
});

test('Escape gives the old choice back, and Enter then goes on instead of opening the list', async () => {
  const { screen, party } = await open({ start: 'c' });
  await userEvent.keyboard('xyz');
  await expect.element(screen.getByText('No match. Try another name or code.')).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(party).toHaveValue('Cash');
  await expect.element(party).toHaveAttribute('aria-expanded', 'false');
  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByLabelText('Amount')).toHaveFocus();
});

test('an erased name and Enter clear the choice and show all', async () => {
  const onClear = vi.fn();
  const { screen } = await open({ start: 'c', onClear });
  // One Backspace has to empty the field, which needs the whole of “Cash” to be selected once the
  // field has the focus.
  await userEvent.keyboard('{Backspace}{Enter}');
  expect(onClear).toHaveBeenCalledOnce();
  await expect.element(screen.getByText('4 entries')).toBeVisible();
});

test('F2 opens the full list on the choice and closes it; while typing it filters', async () => {
  const { screen, party } = await open({ start: 's' });
  await userEvent.keyboard('{F2}');
  await expect.element(screen.getByRole('option', { selected: true })).toHaveTextContent('Sita Agencies');
  await userEvent.keyboard('{F2}');
  await expect.element(party).toHaveAttribute('aria-expanded', 'false');
  // “ram” leaves 2 of the 4 accounts, whereas F2 on an untouched field lists them all.
  await userEvent.keyboard('ram{F2}');
  await expect.element(screen.getByText('2 entries')).toBeVisible();
});

test('Tab out of the full list goes on to the next field, however long the list is', async () => {
  const shops = Array.from({ length: 40 }, (_, index) => ({ value: `${index}`, label: `Shop ${index}` }));
  const { screen } = await open({ options: shops });
  await userEvent.keyboard('{F2}');
  await expect.element(screen.getByText('40 entries')).toBeVisible();
  // A browser may make a scrolling box a Tab stop of its own, so a long list could catch the focus
  // on its way to Amount.
  await userEvent.keyboard('{Tab}500');
  await expect.element(screen.getByLabelText('Amount')).toHaveValue('500');
});

test('a name that is not in the list is kept, unless the arrows choose one', async () => {
  const onFreeText = vi.fn();
  const { screen, party, said } = await open({ onFreeText });
  // With `onFreeText` no row is active at first, so Enter keeps “ram” as typed although two
  // accounts match it.
  await userEvent.keyboard('ram{Enter}');
  expect(onFreeText.mock.calls).toEqual([['ram']]);
  await expect.element(screen.getByLabelText('Amount')).toHaveFocus();

  party.element().focus();
  // The arrow back up leaves the list again, so Enter reports the text a second time and takes no
  // row.
  await userEvent.keyboard('ram{ArrowDown}{ArrowUp}{Enter}');
  expect(onFreeText).toHaveBeenCalledTimes(2);
  party.element().focus();
  // One ArrowDown lands on the first match here, not on the second as in a lookup without free
  // text, because it starts from no row.
  await userEvent.keyboard('ram{ArrowDown}{Enter}');
  expect(said()).toContain('select Ram Traders');
});

test('Alt+N adds a new record from the typed name', async () => {
  const onFreeText = vi.fn();
  const onAddNew = vi.fn();
  await open({ onFreeText, onAddNew });
  await userEvent.keyboard('New Shop{Alt>}n{/Alt}');
  expect(onFreeText.mock.calls).toEqual([['New Shop']]);
  expect(onAddNew.mock.calls).toEqual([['New Shop']]);
});

test('an Enter pressed before the accounts have arrived takes its match once they have', async () => {
  const { screen, said } = await open({ options: [], loading: true });
  await userEvent.keyboard('sita{Enter}');
  expect(said()).toEqual([]);
  // Leaving out the overrides brings the accounts and ends the loading. No further key is pressed,
  // so the earlier Enter must still be remembered. This form has no `told`, hence the checks on
  // the fields.
  await screen.rerender(<Form />);
  await expect.element(screen.getByLabelText('Amount')).toHaveFocus();
  await expect.element(screen.getByLabelText('Party')).toHaveValue('Sita Agencies');
});

test('typing replaces a name that came after the focus', async () => {
  const told = vi.fn();
  const { screen, party } = await open({ value: 'c', label: 'Loading…' });
  // `value` and `label` are fixed by props here, so the choice can be seen only through `told`,
  // not in the field.
  await screen.rerender(<Form value="c" label="Cash" told={told} />);
  await expect.element(party).toHaveValue('Cash');
  await userEvent.keyboard('sita{Enter}');
  expect(told).toHaveBeenCalledWith('select Sita Agencies');
});

test('Enter reaching an empty field that must be filled opens its list, or takes its only choice', async () => {
  const { screen, party, said } = await open({ mustChoose: true });
  screen.getByLabelText('Before').element().focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(party).toHaveAttribute('aria-expanded', 'true');

  // Another `key` mounts a fresh form, so the list opened above does not carry over. Its only
  // option is Cash.
  await screen.rerender(<Form mustChoose options={ACCOUNTS.slice(0, 1)} told={vi.fn()} key="one" />);
  screen.getByLabelText('Before').element().focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByLabelText('Party')).toHaveValue('Cash');
  await expect.element(screen.getByLabelText('Amount')).toHaveFocus();
  // The second form reports to a mock of its own. The empty log therefore says that the first form
  // took nothing and never passed the focus to Amount.
  expect(said()).toEqual([]);
});

test('a field for any name may stay empty, even when only one name is known', async () => {
  const { said } = await open({ onFreeText: vi.fn(), options: ACCOUNTS.slice(0, 1) });
  await userEvent.keyboard('{Enter}');
  // Nothing follows `sees` because the value is still empty: the only account was not taken, as it
  // would be with `mustChoose`.
  expect(said()).toEqual(['amount sees ']);
});

test('a click takes a row and leaves the focus in the field', async () => {
  const { screen, party } = await open();
  await userEvent.keyboard('{F2}');
  await userEvent.click(screen.getByRole('option', { name: 'Sita Agencies' }));
  await expect.element(party).toHaveValue('Sita Agencies');
  await expect.element(party).toHaveFocus();
});

test('in a list too long to follow every key, Enter still takes what has been typed', async () => {
  // 25,000 rows exceed the 20,000 of `RANKED_AT_ONCE`, above which `useMatches` may draw the
  // matches of an earlier text while typing goes on.
  const shops = Array.from({ length: 25_000 }, (_, index) => ({ value: `${index}`, label: `Shop ${index}` }));
  const { said } = await open({ options: shops });
  await userEvent.keyboard('shop 24170{Enter}');
  expect(said()).toEqual(['select Shop 24170', 'amount sees 24170']);
});
