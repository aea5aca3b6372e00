/*
 * Drives the grid in a real browser, mostly by keys, and judges it by what is on the page and by
 * what reaches the save mock. Screen and Packings hold the rows in state, so a commit runs from a
 * column's set through onRowsChange into a new render. Long runs of keys are sent in one call, so
 * focus and state must be ready for the next key. The save mock is shared and isn't cleared here,
 * hence the checks of its last call.
 */
import { useState } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../theme/tokens.css';
import { startPageKeys } from '../keyboard/page-keys';
import type { EditGridColumn } from './column';
import { isRefusal } from './column';
import { EditCards } from './edit-cards';
import { EditGrid } from './edit-grid';
import { parseWholeNumber } from './whole-number';

interface Charge {
  id: string;
  name: string;
  copies: number;
  kind: string;
}

const columns: EditGridColumn<Charge>[] = [
  { key: 'id', title: 'Code', width: '4rem', value: row => row.id },
  {
    key: 'name',
    title: 'Name',
    width: 'minmax(8rem, 1fr)',
    edit: 'text',
    value: row => row.name,
    // An empty name is refused when the cell is committed, not before, so a row added without a
    // name can stand in the list with no alert.
    set: (row, name) => (name ? { ...row, name } : { error: 'Enter a name.' }),
  },
  {
    key: 'copies',
    title: 'Copies',
    width: '5rem',
    numeric: true,
    edit: 'number',
    value: row => String(row.copies),
    set: (row, text) => {
      const copies = parseWholeNumber(text);
      return isRefusal(copies) ? copies : { ...row, copies };
    },
  },
  {
    key: 'kind',
    title: 'Kind',
    width: '6rem',
    edit: 'select',
    value: row => row.kind,
    // The row keeps the value and the cell shows the label, which is why the tests expect "a" in
    // what is saved but "Add" in the text of a cell.
    options: () => [
      { value: 'a', label: 'Add' },
      { value: 'l', label: 'Less' },
    ],
    set: (row, kind) => ({ ...row, kind }),
  },
];

const save = vi.fn();

function Screen({ Grid = EditGrid }: { Grid?: typeof EditGrid }) {
  const [rows, setRows] = useState<Charge[]>([
    { id: 'H', name: 'Hamali', copies: 1, kind: 'a' },
    { id: 'F', name: 'Freight', copies: 2, kind: 'a' },
  ]);
  const [gone, setGone] = useState<readonly string[]>([]);
  return (
    <>
      <Grid<Charge>
        label="Charges"
        columns={columns}
        rows={rows}
        rowKey={row => row.id}
        onRowsChange={setRows}
        onAdd={() => setRows([...rows, { id: `N${rows.length}`, name: '', copies: 0, kind: 'a' }])}
        onSave={() => save(rows.map(row => `${row.name} ${row.copies} ${row.kind}`))}
        onToggleDelete={row => setGone([...gone, row.id])}
        isStruck={row => gone.includes(row.id)}
        reorder
      />
      <button type="button">Elsewhere</button>
      <button
        type="button"
        onMouseDown={event => event.preventDefault()}
        onClick={() => setRows([{ id: 'A', name: 'Auto', copies: 1, kind: 'a' }, ...rows])}
      >
        Another page adds one
      </button>
    </>
  );
}

/**
 * The text of the cell that the grid names as active. While a cell is edited the grid names none,
 * and the result is undefined.
 */
const active = () => {
  const grid = document.querySelector('[role$=grid]');
  return document.getElementById(grid?.getAttribute('aria-activedescendant') ?? '')?.textContent;
};

test('a grid is filled in by keys alone, as fast as they come', async () => {
  const screen = await render(<Screen />);
  // "L" opens the name with that letter in place of Hamali, and Enter goes on to the copies, then
  // to the kind. From the last column it leads to the next row, past Code, which has no edit, and
  // so to Freight.
  await userEvent.keyboard('{Tab}{ArrowRight}Loading{Enter}5{Enter}l{Enter}');
  expect(active()).toBe('Freight');
  // Enter keeps the text that is there, so " in" goes behind Freight, while Delete opens the
  // copies empty. 7x is refused and its field stays open.
  await userEvent.keyboard('{Enter}{End} in{Tab}{Delete}7x{Enter}');
  await expect.element(screen.getByRole('alert')).toHaveTextContent('Enter a whole number.');
  // What is typed on replaces the refused text, however often it is refused.
  await userEvent.keyboard('y{F3}');
  await expect.element(screen.getByRole('textbox')).toHaveValue('y');
  await userEvent.keyboard('7{F3}');
  expect(save).toHaveBeenLastCalledWith(['Loading 5 l', 'Freight in 7 a']);
  await userEvent.keyboard('9{Escape}{F3}');
  expect(save).toHaveBeenLastCalledWith(['Loading 5 l', 'Freight in 7 a']);
});

const packings = ['100ML', '500ML', '10GM', '500GM', '5KG', '45KG', '50KG', '11KG'];

function Packings({ enterAdds = false }) {
  const [rows, setRows] = useState([{ id: 'p', packing: '' }]);
  const column: EditGridColumn<{ id: string; packing: string }> = {
    key: 'packing',
    title: 'Packing',
    width: '6rem',
    edit: 'select',
    value: row => row.packing,
    options: () => ['', ...packings].map(value => ({ value, label: value || '—' })),
    set: (row, packing) => ({ ...row, packing }),
  };
  return (
    <EditGrid
      label="Packings"
      columns={[column]}
      rows={rows}
      rowKey={row => row.id}
      onRowsChange={setRows}
      enterAdds={enterAdds}
      onAdd={() => setRows([...rows, { id: `p${rows.length}`, packing: '5KG' }])}
    />
  );
}

test.each([...packings, '50 kg', '45GM'])('a choice cell opened by typing takes %s whole', async typed => {
  onTestFinished(startPageKeys());
  const screen = await render(<Packings />);
  await userEvent.keyboard(`{Tab}${typed}{Enter}`);
  // A packing is expected as typed but for two cases: "50 kg" must find 50KG in spite of the blank
  // and the small letters, and 45GM must not settle for 45KG, which shares its first two
  // characters.
  const chosen = { '50 kg': '50KG', '45GM': '—' }[typed] ?? typed;
  await expect.element(screen.getByRole('gridcell')).toHaveTextContent(chosen);
});

test('where Enter adds, what follows the last cell goes into a new row, which keeps what it begins with', async () => {
  onTestFinished(startPageKeys());
  const screen = await render(<Packings enterAdds />);
  // The last Enter comes in the third row before anything is typed there, so the 5KG from onAdd
  // must remain. That Enter may add a further row, hence the slice below.
  await userEvent.keyboard('{Tab}50kg{Enter}11kg{Enter}{Enter}');
  const texts = () =>
    screen
      .getByRole('gridcell')
      .elements()
      .map(cell => cell.textContent);
  await expect.poll(() => texts().slice(0, 3)).toEqual(['50KG', '11KG', '5KG']);
});

test('a new row is edited at once, rows move and are struck out once for a key held down', async () => {
  const screen = await render(<Screen />);
  await userEvent.keyboard('{Tab}{F9}');
  await expect.element(screen.getByRole('textbox', { name: 'Name' })).toHaveFocus();
  await expect.element(screen.getByRole('alert')).not.toBeInTheDocument();
  // Two steps up bring the new row from index 2 to 0; the third finds no row above and changes
  // nothing.
  await userEvent.keyboard('Packing{Enter}3{Enter}{Alt>}{ArrowUp}{ArrowUp}{ArrowUp}{/Alt}{F3}');
  expect(save).toHaveBeenLastCalledWith(['Packing 3 a', 'Hamali 1 a', 'Freight 2 a']);
  // Delete is sent three times, as by a key held down. The first strikes the row and moves the
  // cursor down to Hamali, whose kind reads "Add"; if the repeats acted too, Hamali would be
  // struck as well.
  await userEvent.keyboard('{Control>}{Delete>3/}{/Control}');
  await expect.poll(() => active()).toBe('Add');
  const struck = screen.container.querySelectorAll('[class*=struck]');
  expect([...struck].map(row => row.textContent)).toEqual(['N2Packing3Add']);
});

test('on a page longer than the window, the cell that the keys act on comes into sight', async () => {
  const screen = await render(
    <>
      <div style={{ height: '150vh' }} />
      <Screen />
    </>,
  );
  // As a screen does that begins here.
  screen.getByRole('grid').element().focus({ preventScroll: true });
  // The spacer is taller than the window and preventScroll stops the browser's own scrolling, so
  // it takes the grid's focus handler to bring the row here.
  const { top, bottom } = screen.getByRole('gridcell', { name: 'Hamali' }).element().getBoundingClientRect();
  expect(top).toBeGreaterThan(0);
  expect(bottom).toBeLessThanOrEqual(innerHeight);
});

test('leaving a cell keeps its text; a refused one stays open, and the grid leads back to it', async () => {
  const screen = await render(<Screen />);
  await userEvent.dblClick(screen.getByRole('gridcell', { name: 'Hamali' }));
  await userEvent.keyboard('Coolie');
  // As the key does that leads to the list.
  screen.getByRole('grid').element().focus();
  await expect.element(screen.getByRole('textbox')).not.toBeInTheDocument();
  await userEvent.keyboard('{ArrowDown}');
  expect(active()).toBe('Freight');
  await userEvent.keyboard('{ArrowRight}7x');
  await userEvent.click(screen.getByRole('button', { name: 'Elsewhere' }));
  await expect.element(screen.getByRole('alert')).toHaveTextContent('Enter a whole number.');
  // The grid passes this focus on to the field that is still open, where 9 replaces the refused
  // 7x.
  screen.getByRole('grid').element().focus();
  await userEvent.keyboard('9{F3}');
  expect(save).toHaveBeenLastCalledWith(['Coolie 1 a', 'Freight 9 a']);
});

test('what is being typed stays with its row when the list changes around it', async () => {
  const screen = await render(<Screen />);
  await userEvent.keyboard('{Tab}{ArrowRight}Coolie');
  // The button prevents the default of the mouse press, so the field keeps the focus and Coolie is
  // still uncommitted when the new row pushes Hamali from index 0 to 1.
  await userEvent.click(screen.getByRole('button', { name: 'Another page adds one' }));
  await userEvent.keyboard('{F3}');
  expect(save).toHaveBeenLastCalledWith(['Auto 1 a', 'Coolie 1 a', 'Freight 2 a']);
});

test('on cards Enter leads from field to field, and a refused text stays with its reason', async () => {
  const screen = await render(<Screen Grid={EditCards} />);
  await expect.element(screen.getByRole('heading', { name: '2. Freight' })).toBeVisible();
  const names = screen.getByLabelText('Name');
  await userEvent.fill(names.first(), '');
  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByRole('alert')).toHaveTextContent('Enter a name.');
  // Unlike in the table, a refusal doesn't hold Enter back: the focus goes on to the next field
  // while the reason stays in sight.
  await expect.element(screen.getByLabelText('Copies').first()).toHaveFocus();
  await userEvent.keyboard('8{Enter}{Enter}');
  await expect.element(names.last()).toHaveFocus();
  await expect.element(screen.getByLabelText('Copies').first()).toHaveValue('8');
  await userEvent.click(screen.getByRole('button', { name: 'Add row' }));
  await expect.element(screen.getByRole('heading', { name: '3. New' })).toBeVisible();
});
