/*
 * Drives the grid in a real browser, so that focus, layout, scrolling and stored widths are
 * measured there and not simulated. Most tests draw it through `List`, which keeps the marks in
 * its own state and reports opening and sorting to shared mocks. Keys go in through `press`, and
 * `current` reads back from the page which row is active. Storage and the mock for opened rows
 * outlive a test, so they are cleared after each one; the window's size belongs to the page as
 * well, not to one test.
 */
import { useState } from 'react';
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { setTextSize } from '~/runtime/appearance/text-size';
import { accessibilityFaults } from '~/testing/accessibility';
import { holdPhone } from '~/testing/hold-phone';
import { nextFrameDrawn } from '../keyboard/next-frame';
import { useScreenKeys } from '../keyboard/screen-keys';
import '../theme/font.css';
import '../theme/tokens.css';
import type { ReportGridColumn } from './column';
import { PhoneCardList } from './phone/phone-card-list';
import { ReportGrid } from './report-grid';
import type { ReportGridProps } from './report-grid-props';

interface Row {
  key: string;
  group?: boolean;
  debit?: string;
  credit?: string;
}

/**
 * Only `name` and `debit` can be sorted, and the test of the titles steps between these two.
 * `credit` alone has a total, so the totals row shows its label under `name` and nothing under
 * `debit`.
 */
const columns: ReportGridColumn<Row>[] = [
  { key: 'name', title: 'Name', width: 'minmax(10rem, 1fr)', sortable: true, cell: row => row.key },
  { key: 'debit', title: 'Debit', width: '8rem', numeric: true, sortable: true, cell: row => row.debit },
  { key: 'credit', title: 'Credit', width: '8rem', numeric: true, cell: row => row.credit, total: '9.00' },
];

/**
 * `Abc` and `Ab c` differ by a space, so that typing must tell them apart. The first row is a
 * group, which together with `foldable` gives the grid the role `treegrid`; tests that pass rows
 * without groups look for `grid` instead.
 */
const rows: Row[] = [
  { key: 'Banks', group: true },
  { key: 'Abc', debit: '5.00' },
  { key: 'Ab c', credit: '7.00' },
  { key: 'Parties', group: true },
  { key: 'Bala', debit: '0.00' },
  { key: 'Ravi', credit: '2.00' },
];

const opened = vi.fn();
const sorted = vi.fn();

/**
 * The props are spread last, so a test can replace any default, the rows included. Marking only
 * adds to the set: toggling a marked row again leaves it marked.
 */
function List(props: Partial<ReportGridProps<Row>>) {
  const [selected, setSelected] = useState<ReadonlySet<string>>(new Set());
  return (
    <main id="main-content" tabIndex={-1}>
      <input aria-label="Find" />
      <ReportGrid<Row>
        label="Accounts"
        columns={columns}
        rows={rows}
        rowKey={row => row.key}
        isGroup={row => row.group ?? false}
        foldable
        jumpText={row => row.key}
        selected={selected}
        onToggle={({ key }) => setSelected(new Set([...selected, key]))}
        onOpen={row => opened(row.key)}
        onSort={sorted}
        {...props}
      />
    </main>
  );
}

/**
 * The handler reads `active` from the last render, so it reports the right row only if the grid's
 * change of row has been rendered before the key arrives.
 */
function ListWithKey({ onChange }: { onChange: (row: string | undefined) => void }) {
  const [active, setActive] = useState<Row>();
  useScreenKeys({ change: () => onChange(active?.key) });
  return <List onActiveChange={setActive} />;
}

/**
 * Follows `aria-activedescendant` to the drawn row and takes its first cell that isn't for the
 * mark, without the fold triangle. The selector `[role$=grid]` matches `grid` and `treegrid`
 * alike. Without a current row the result is undefined.
 */
const current = () => {
  const grid = document.querySelector('[role$=grid]');
  const row = document.getElementById(grid?.getAttribute('aria-activedescendant') ?? '');
  return row?.querySelector('[role=gridcell]:not([data-mark])')?.textContent?.replace(/^[▸▾]/, '');
};
const press = async (keys: string) => {
  await userEvent.keyboard(keys);
  return current();
};

// Lists here share the label `Accounts`, under which widths are stored, so a width left behind
// would change the columns of later tests.
afterEach(() => {
  localStorage.clear();
  opened.mockClear();
});

test('letters, arrows and marks go through the rows, and groups fold', async () => {
  const screen = await render(<List />);
  screen.getByRole('treegrid').element().focus();
  expect(await press('ab')).toBe('Abc');
  // The trailing space picks `Ab c` over `Abc`: within a search it counts as a typed character.
  expect(await press('{Pause}ab ')).toBe('Ab c');
  expect(await press('{F2}')).toBe('Parties');
  // F2 is pressed three times in all, on `Ab c`, on the group `Parties` and on `Ravi`, yet two
  // rows end up marked: a group takes no mark. On the last row the place stays where it is.
  expect(await press('{F2}{End}{F2}')).toBe('Ravi');
  const marked = () => screen.getByRole('row', { selected: true }).elements().length;
  await expect.poll(marked).toBe(2);

  expect(await press('{ArrowLeft}')).toBe('Parties');
  // The first ArrowLeft went from `Ravi` up to its group. This one folds the group, so ArrowDown
  // finds nothing below and stays on `Parties`.
  expect(await press('{ArrowLeft}{ArrowDown}')).toBe('Parties');
  // Enter on the folded group unfolds it, and Enter on `Bala` opens that row. The mock must have a
  // single call, so unfolding doesn't count as opening.
  expect(await press('{Enter}{ArrowDown}{Enter}')).toBe('Bala');
  expect(opened).toHaveBeenCalledExactlyOnceWith('Bala');
});

test('a row that was current is so again when it comes back', async () => {
  const screen = await render(<List activeKey="Ravi" />);
  await expect.poll(current).toBe('Ravi');
  // The first three rows don't include `Ravi`, so the first row becomes current for the time
  // being. The wanted key isn't forgotten: once the rows are back, `Ravi` is current again.
  await screen.rerender(<List activeKey="Ravi" rows={rows.slice(0, 3)} />);
  await expect.poll(current).toBe('Banks');
  await screen.rerender(<List activeKey="Ravi" />);
  await expect.poll(current).toBe('Ravi');
  await screen.rerender(<List rows={[]} loading />);
  await expect.element(screen.getByRole('status')).toHaveTextContent('Loading…');
});

test('a key of the screen is meant for the current row, however soon it follows an arrow', async () => {
  const changed = vi.fn();
  const screen = await render(<ListWithKey onChange={changed} />);
  const grid = screen.getByRole('treegrid').element();
  // The events are dispatched by hand with one microtask between them, as `userEvent` could leave
  // time for a late render to catch up. From `Banks`, ArrowDown leads to `Abc` and End to `Ravi`,
  // and F6 must report each of them.
  for (const key of ['ArrowDown', 'F6', 'End', 'F6']) {
    grid.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));
    // Where the browser hands over the next press at the earliest.
    await Promise.resolve();
  }
  expect(changed.mock.calls.flat()).toEqual(['Abc', 'Ravi']);
});

test('titles sort by keys, and a width that was dragged stays until it is restored', async () => {
  const screen = await render(
    <List
      sort={[
        { key: 'debit', desc: true },
        { key: 'name', desc: false },
      ]}
    />,
  );
  const debit = screen.getByRole('button', { name: 'Debit, sorted largest or Z first, 1st sort key' });
  await userEvent.keyboard('{Tab}{Tab}');
  await expect.element(debit).toHaveFocus();
  // ArrowLeft goes from the title `Debit` to `Name`, Enter with Shift adds that column to the sort
  // keys, which is the `true` below, and ArrowDown leaves the titles for the rows.
  await userEvent.keyboard('{ArrowLeft}{Shift>}{Enter}{/Shift}{ArrowDown}');
  expect(sorted).toHaveBeenLastCalledWith('name', true);
  await expect.element(screen.getByRole('treegrid')).toHaveFocus();

  const cell = debit.element().parentElement;
  const handle = cell?.querySelector('[title^=Drag]');
  if (!cell || !handle) throw new Error('The column has no handle.');
  // In rem, at a root font size of 16px.
  const width = () => cell.getBoundingClientRect().width / 16;
  const pointer = (type: string, clientX: number) =>
    handle.dispatchEvent(new PointerEvent(type, { clientX, button: 0, pointerId: 1, bubbles: true }));
  // No real pointer has the id of these made-up events, and the browser's own method throws for an
  // unknown pointer.
  handle.setPointerCapture = () => undefined;
  pointer('pointerdown', 500);
  // The drag covers 532 - 500 = 32px, which is 2rem, so the column grows from 8rem to 10rem.
  pointer('pointermove', 532);
  pointer('pointerup', 532);
  await expect.poll(width).toBe(10);
  expect(localStorage.getItem('zarvo-column-widths:Accounts')).toBe('{"debit":10}');
  await userEvent.dblClick(handle);
  await expect.poll(width).toBe(8);
  // Restoring removes the stored entry altogether and doesn't write the default of 8rem, so a
  // later change of the default would still reach the user.
  expect(localStorage.getItem('zarvo-column-widths:Accounts')).toBeNull();
});

const AMOUNT = '-9,99,99,99,999.99 Cr';

// The grid can learn of a wide figure in three ways: from the column's total, from `longest`, or
// from the cells themselves when the column gives neither. In each case a column set to 5rem must
// grow to fit.
test.each<[string, Partial<ReportGridColumn<Row>>]>([
  ['a total', { total: AMOUNT }],
  ['a figure', { cell: ({ key }) => key === 'Abc' && AMOUNT, longest: () => AMOUNT }],
  ['a figure of a table with columns of its own', { cell: ({ key }) => (key === 'Abc' ? AMOUNT : '') }],
])('%s of a hundred crores is never cut', async (_, about) => {
  const [name, debit] = columns;
  const screen = await render(
    <List columns={[name, { ...debit, width: '5rem', ...about }] as typeof columns} />,
  );
  screen.container.style.fontFamily = 'var(--font)';
  const cell = screen.getByText(AMOUNT).element();
  // A text that overflows makes `scrollWidth` larger than `clientWidth`, so a difference of 0
  // means that nothing is cut.
  await expect.poll(() => cell.scrollWidth - cell.clientWidth).toBe(0);
});

// At 16px per rem, five figures of 8rem and a name of 6rem ask for 46rem, or 736px, in a window of
// 480px. The short figures need far less than 8rem, so the columns can shrink until the table
// fits.
test('before columns leave a narrow window, figures give up the room that they have to spare', async () => {
  await page.viewport(480, 600);
  const [name, debit] = columns;
  const figures = ['Apr', 'May', 'June', 'July', 'Aug'].map((title, place) => ({
    ...debit,
    key: title,
    title,
    // One gives way by itself, but not as far as it could.
    width: place ? '8rem' : 'minmax(7rem, 8rem)',
    cell: () => '1,234.50',
    longest: () => '1,234.50',
  }));
  const screen = await render(<List columns={[{ ...name, width: '6rem' }, ...figures] as typeof columns} />);
  screen.container.style.fontFamily = 'var(--font)';
  const grid = screen.getByRole('treegrid');
  const cut = () =>
    [...grid.element().querySelectorAll('[role=gridcell]')].filter(
      cell => cell.scrollWidth > cell.clientWidth,
    );
  const box = () => grid.element().parentElement as HTMLElement;
  // No sideways scrolling is left, and the next check makes sure that this wasn't bought by
  // cutting a cell.
  await expect.poll(() => box().scrollWidth - box().clientWidth).toBe(0);
  expect(cut()).toEqual([]);
  await page.viewport(1280, 720);
  const figure = screen.getByText('1,234.50').first().element();
  // With room again, the figures return to their full 8rem, which is 128px.
  await expect.poll(() => figure.getBoundingClientRect().width).toBe(128);
});

test('a list that had a scrollbar keeps its room when Find leaves a few rows', async () => {
  const many = Array.from({ length: 200 }, (_, place) => ({ key: `Party ${place}` }));
  const screen = await render(<List rows={many} />);
  const box = screen.getByRole('grid').element().parentElement as HTMLElement;
  // One row needs no scrollbar, but the box must keep the one that 200 rows brought, or its
  // columns would change their width.
  await screen.rerender(<List rows={many.slice(0, 1)} />);
  expect(getComputedStyle(box).overflowY).toBe('scroll');
});

test('a list gives way to what grows below it before that is drawn', async () => {
  const many = Array.from({ length: 200 }, (_, place) => ({ key: `Party ${place}` }));
  const screen = await render(<List rows={many} />);
  const box = screen.getByRole('grid').element().parentElement as HTMLElement;
  const sentence = document.createElement('div');
  document.querySelector('main')?.append(sentence);
  sentence.style.height = '5rem';
  // The first height has to be drawn before the box is measured, so that the comparison covers the
  // later growth alone: from 5rem to 8rem, 3rem or 48px. A single frame is waited for, so a
  // correction that came a frame late would fail.
  await nextFrameDrawn();
  const before = box.offsetHeight;
  sentence.style.height = '8rem';
  await nextFrameDrawn();
  expect(box.offsetHeight).toBe(before - 48);
});

test('the pointer over a name that is cut tells the whole of it', async () => {
  const [name, ...others] = columns;
  const long = 'Vemuri Srinivasa Rao, Mangalagiri';
  // A column of 6rem cuts the long name but not `Ravi`, so one list shows both cases: a title
  // appears for the first and none for the second.
  const narrow = [{ ...name, width: '6rem' }, ...others] as typeof columns;
  const screen = await render(<List columns={narrow} rows={[{ key: long }, { key: 'Ravi' }]} />);
  await screen.getByRole('gridcell', { name: long }).hover();
  await expect.element(screen.getByTitle(long)).toBeVisible();
  await screen.getByRole('gridcell', { name: 'Ravi' }).hover();
  await expect.element(screen.getByTitle('Ravi')).not.toBeInTheDocument();
});

// The group's text is wider than its 8rem column and runs on over the `Bill` cell. Both kinds of
// neighbour are tried, since a column of figures is laid out differently from one of text.
test.each([false, true])(
  'a group says all it has to say over the empty cells beside it, figures: %s',
  async numeric => {
    const day = 'Saturday: cash 2,734.81, credit 8,467.18';
    const screen = await render(
      <List
        rows={[{ key: day, group: true }]}
        columns={[
          { key: 'name', title: 'Day', width: '8rem', cell: row => row.key },
          { key: 'bill', title: 'Bill', width: '60rem', numeric, cell: () => '' },
          { key: 'debit', title: 'Debit', width: '40rem', numeric: true, cell: row => row.debit },
        ]}
      />,
    );
    const cell = screen.getByRole('gridcell', { name: day }).element();
    const text = document.createRange();
    text.selectNodeContents(cell);
    const { right, top } = text.getBoundingClientRect();
    expect(right).toBeGreaterThan(cell.getBoundingClientRect().right);
    // The point lies just inside the end of the text, beyond the group's own cell. If the empty
    // neighbour were painted on top, it would be found here instead.
    expect(document.elementFromPoint(right - 2, top + 5)).toBe(cell);
  },
);

test('a main figure stays in sight wherever the table is scrolled to, by keys or by the pointer', async () => {
  const [name, debit, credit] = columns;
  // The columns are far wider than the window, so the figure's natural place, after 15rem and
  // 70rem, is out of sight at first. The wide column behind it lets the table scroll well past it
  // too.
  const wide = [
    { ...name, width: '15rem' },
    { ...debit, width: '70rem', numeric: false },
    { ...credit, width: '8rem', phonePinned: true },
    { key: 'more', title: 'More', width: '70rem', cell: () => '' },
  ] as typeof columns;
  const screen = await render(<List columns={wide} pinned={1} />);
  const grid = screen.getByRole('treegrid');
  const box = grid.element().parentElement as HTMLElement;
  const figure = screen.getByRole('gridcell', { name: '7.00' });
  const places = () => {
    const { left, right } = figure.element().getBoundingClientRect();
    const edges = box.getBoundingClientRect();
    return [Math.round(left - edges.left), Math.round(edges.right - right)];
  };
  // The computed shadow ends in four zero lengths when it has no extent. Any other ending means
  // that the figure is held over its neighbours and sets itself off from them.
  const hidesOthers = () => !getComputedStyle(figure.element()).boxShadow.endsWith(' 0px 0px 0px 0px');
  const title = screen.getByText('Credit', { exact: true });
  const isUnderTitle = () =>
    Math.round(figure.element().getBoundingClientRect().right) ===
    Math.round(title.element().parentElement?.getBoundingClientRect().right ?? 0);

  // Both ways of reaching a row start from the same state, with the grid focused and the table
  // scrolled back to its left edge.
  for (const prepare of [
    () => userEvent.keyboard('{ArrowDown}'),
    () => userEvent.hover(screen.getByText('Abc', { exact: true })),
  ]) {
    grid.element().focus();
    box.scrollTo(0, 0);
    await prepare();
    await expect.poll(() => places()[1]).toBe(1);
    await expect.poll(() => [hidesOthers(), isUnderTitle()]).toEqual([true, true]);
    box.scrollTo(10_000, 0);
    // Scrolled far to the right, the figure stops beside the pinned name: 15rem for the name and
    // 1.25rem before it, where the marks stand, make 16.25rem or 260px. It hides nothing there, so
    // the shadow is gone.
    await expect.poll(() => places()[0]).toBe(16.25 * 16);
    await expect.poll(() => [hidesOthers(), isUnderTitle()]).toEqual([false, true]);
  }

  // In a narrow window it would cover all others.
  box.scrollTo(0, 0);
  await page.viewport(400, 800);
  onTestFinished(() => page.viewport(1280, 800));
  // The figure isn't held any more and lies at its natural place, beyond the right edge of the
  // 400px window.
  await expect.poll(() => places()[0]).toBeGreaterThan(400);
});

test('full screen hides what stands above the list, and the filters end it', async () => {
  const screen = await render(<List />);
  await userEvent.keyboard('{Alt>}{Enter}{/Alt}');
  await expect.element(screen.getByLabelText('Find')).not.toBeVisible();
  await expect.element(screen.getByRole('treegrid')).toHaveFocus();
  // Control with ArrowUp leads from the list to the filters, which can't be used while hidden, so
  // full screen has to end first.
  await userEvent.keyboard('{Control>}{ArrowUp}{/Control}');
  await expect.element(screen.getByLabelText('Find')).toBeVisible();
});

test('a finger opens a row of the table by one tap, and still folds and marks', async () => {
  // The grid reads the kind of input from the root element, which outlasts the test, so the
  // attribute is taken off again.
  document.documentElement.dataset.input = 'touch';
  onTestFinished(() => void delete document.documentElement.dataset.input);
  const screen = await render(<List />);
  await userEvent.click(screen.getByText('Banks'));
  await expect.element(screen.getByText('Abc')).not.toBeInTheDocument();
  // The first cell of a row holds its mark. A tap there marks `Bala` and must not open it as well,
  // while a tap elsewhere in a row opens it.
  await userEvent.click(screen.getByRole('row', { name: 'Bala' }).getByRole('gridcell').first());
  await expect.element(screen.getByRole('row', { selected: true })).toHaveTextContent('Bala');
  expect(opened).not.toHaveBeenCalled();
  await userEvent.click(screen.getByText('Ravi'));
  expect(opened).toHaveBeenCalledExactlyOnceWith('Ravi');
});

test('a phone lists both sides under each other, and a tap opens', async () => {
  await page.viewport(390, 780);
  const screen = await render(
    <PhoneCardList<Row>
      label="Accounts"
      columns={columns}
      rows={rows}
      rowKey={row => row.key}
      isGroup={row => row.group ?? false}
      onOpen={row => opened(row.key)}
      view="list"
      viewSwitch={null}
    />,
  );
  const lines = () =>
    screen
      .getByRole('row')
      .elements()
      .map(row => row.textContent);
  // A dash stands for the side without an amount, so that debit and credit keep their places:
  // `Bala` shows its 0.00, while an absent credit is a dash. Groups show their name alone.
  await expect.poll(lines).toEqual(['Banks', 'Abc5.00–', 'Ab c–7.00', 'Parties', 'Bala0.00–', 'Ravi–2.00']);
  await userEvent.click(screen.getByText('Ravi'));
  expect(opened).toHaveBeenLastCalledWith('Ravi');
  await page.viewport(1280, 800);
});

test('where a phone has no room beside a name, the figures stand below it with their titles', async () => {
  await holdPhone();
  await page.viewport(360, 780);
  onTestFinished(() => setTextSize('normal'));
  const long: Row[] = [{ key: 'Pasupuleti Padmavathi, Chilakaluripet', debit: '12,34,567.00' }, ...rows];
  const screen = await render(<List rows={long} />);
  const first = screen.getByRole('row').nth(0);
  for (const size of ['normal', 'large', 'larger', 'extra-large', 'huge'] as const) {
    setTextSize(size);
    // The text must end with the debit, so the absent credit takes no line of its own here.
    await expect.element(first).toHaveTextContent(/Chilakaluripet\s*Debit 12,34,567.00$/);
    const name = first.getByText('Pasupuleti').element();
    const rem = Number.parseFloat(getComputedStyle(document.documentElement).fontSize);
    // Measured in rem, because the root font size grows with each text size: the name must keep
    // 8rem at the largest size too.
    expect(name.getBoundingClientRect().width / rem).toBeGreaterThanOrEqual(8);
  }
  expect(await accessibilityFaults()).toEqual([]);
});

test('a phone’s list that fills the window does so in each of its views', async () => {
  await holdPhone();
  const screen = await render(<List />);
  const find = screen.getByLabelText('Find');
  await userEvent.keyboard('{Alt>}{Enter}{/Alt}');
  await expect.element(find).not.toBeVisible();
  // The first step enters the table and the second leaves it, so full screen is handed over in
  // both directions between the components that draw these views.
  for (const view of ['Table', 'Cards']) {
    await userEvent.click(screen.getByRole('button', { name: view }));
    await expect.element(screen.getByRole('button', { name: view })).toHaveAttribute('aria-pressed', 'true');
    await expect.element(find).not.toBeVisible();
  }
});
