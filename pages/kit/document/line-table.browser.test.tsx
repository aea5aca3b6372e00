/*
 * Tests `LineTable` in a real browser, because focus, measured widths and columns held in sight
 * need real layout. A short list of names serves the walk by keys, and a bill with nine columns
 * serves the tests of room and scrolling. Layout settles after a resize or a scroll, so those
 * results are polled instead of read once.
 */
import { expect, onTestFinished, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { holdPhone } from '~/testing/hold-phone';
import '../theme/font.css';
import '../theme/tokens.css';
import { type LineColumn, LineTable } from './line-table';

const COLUMNS = [
  {
    key: 'name',
    title: 'Item',
    // "Freight" has no link, to show that Enter opens nothing there. The links of the others are
    // out of the tab order, so that Tab stops at the row.
    cell: (name: string) =>
      name === 'Freight' ? (
        name
      ) : (
        <a href={`#${name}`} tabIndex={-1}>
          {name}
        </a>
      ),
  },
];

function Lines({ rows }: { rows: string[] }) {
  return (
    <main id="main-content">
      <h1 data-page-heading="" tabIndex={-1}>
        Bill 12
      </h1>
      <LineTable label="Lines" columns={COLUMNS} rows={rows} rowKey={name => name} />
    </main>
  );
}

/**
 * A row's text starts with its number cell: the second row reads "2Neem".
 */
const focused = () => document.activeElement?.textContent;

test('lines are walked and opened by keys, and left at the top', async () => {
  const screen = await render(<Lines rows={['Urea', 'Neem', 'Freight']} />);
  // Tab lands on the first row, the only one with tabindex 0, and the arrow goes one further.
  await userEvent.keyboard('{Tab}{ArrowDown}');
  expect(focused()).toBe('2Neem');
  await userEvent.keyboard('{Enter}{End}{ArrowDown}{Enter}');
  expect(focused()).toBe('3Freight');
  // Still the address from the first Enter: the second, on "Freight", had no link to click.
  expect(location.hash).toBe('#Neem');

  // The last row left takes the place of one that is gone.
  await screen.rerender(<Lines rows={['Urea']} />);
  // The focused row is gone, and `current` is still 2; the tab stop becomes min(2, 0) = 0, which
  // is "Urea".
  await userEvent.keyboard('{Tab}');
  expect(focused()).toBe('1Urea');
  await userEvent.keyboard('{ArrowUp}');
  expect(focused()).toBe('Bill 12');

  await screen.rerender(<Lines rows={[]} />);
  await expect.element(screen.getByText('No lines recorded.')).toBeVisible();
  // With no rows the stop is -1, and the row with the empty text never gets a tabindex.
  expect(document.querySelector('tr[tabindex="0"]')).toBeNull();
});

/**
 * Only `code` may give way. `accounts` wraps and comes last, so it keeps the end even when `code`
 * moves.
 */
const bill: LineColumn<string>[] = [
  { key: 'code', title: 'Code', yields: 1, cell: () => 'DHA177' },
  { key: 'item', title: 'Item', wrap: true, cell: name => name },
  ...['Units', 'Rate', 'Gross', 'Taxable'].map(title => ({
    key: title,
    title,
    numeric: true,
    cell: () => '3,24,324.00',
  })),
  { key: 'amount', title: 'Net amt', numeric: true, cell: () => '3,82,702.32' },
  { key: 'exp', title: 'Exp.', cell: () => '01/07/2026' },
  { key: 'accounts', title: 'Posted to', wrap: true, cell: () => 'Purchases; CGST Input; SGST Input' },
];

async function showBill() {
  const screen = await render(
    <div style={{ fontFamily: 'var(--font)' }}>
      <LineTable
        label="Lines"
        columns={bill}
        rows={['Dhanush Cartap Hydrochloride 4% Gr 500gm', 'Urea']}
        rowKey={name => name}
        heldTo="item"
        heldFigure="amount"
        inSight="exp"
      />
    </div>,
  );
  // The table's parent is the element that scrolls, so room and overflow are measured on it.
  const box = screen.getByRole('table').element().parentElement as HTMLElement;
  const titles = () =>
    screen
      .getByRole('columnheader')
      .elements()
      .map(title => title.textContent);
  /** By how much a column leaves the table's box at the right. */
  const beyond = (title: string) =>
    Math.round(
      screen.getByRole('columnheader', { name: title }).element().getBoundingClientRect().right -
        box.getBoundingClientRect().right,
    );
  return { screen, box, titles, beyond };
}

test('a window with less room gets narrower letters first, and then other columns give way to the expiry date', async () => {
  // The window's size outlasts a test, so it is put back even when an expectation fails.
  onTestFinished(() => page.viewport(1280, 800));
  const { titles, beyond, box } = await showBill();
  const inOrder = titles();
  // The fifth cell is "Rate", after "#", "Code", "Item" and "Units". Its text stays the same, so a
  // smaller width means narrower letters.
  const figureWidth = () => box.querySelector('td:nth-child(5)')?.getBoundingClientRect().width ?? 0;
  const usual = figureWidth();
  await page.viewport(900, 800);
  await expect.poll(figureWidth).toBeLessThan(usual);
  await expect.poll(() => box.scrollWidth - box.clientWidth).toBe(0);
  // Narrower letters were enough here, so no column may have moved.
  expect(titles()).toEqual(inOrder);
  await page.viewport(730, 800);
  // Even narrow letters overflow now: "Code" goes behind "Exp.", but stays before the wrapping
  // last column.
  await expect.poll(() => titles().slice(-3)).toEqual(['Exp.', 'Code', 'Posted to']);
  expect(beyond('Exp.')).toBeLessThanOrEqual(0);
  await page.viewport(1280, 800);
  // With room again, both steps are undone: first the order, then the letters.
  await expect.poll(titles).toEqual(inOrder);
  await expect.poll(figureWidth).toBe(usual);
});

test('on a phone a line’s amount stays in sight while a finger moves the others', async () => {
  await holdPhone();
  await page.viewport(360, 740);
  const { box, beyond } = await showBill();
  await expect.poll(() => beyond('Net amt')).toBe(0);
  // Shows that the table is wider than its box; otherwise the amount would be in sight without
  // being held.
  expect(beyond('Exp.')).toBeGreaterThan(0);
  // A column that isn't held would move 100 px to the left with this.
  box.scrollLeft = 100;
  await expect.poll(() => beyond('Net amt')).toBe(0);
});

test('what comes late has its room from the start', async () => {
  const lines = (balance: string) => (
    <LineTable
      label="Lines"
      columns={[
        { key: 'name', title: 'Account', fill: true, cell: name => name },
        { key: 'balance', title: 'Balance now', numeric: true, late: true, cell: () => balance },
      ]}
      rows={['Ravi']}
      rowKey={name => name}
    />
  );
  const screen = await render(lines(''));
  const width = () => screen.getByRole('columnheader', { name: 'Balance now' }).element().clientWidth;
  // Taken while the balance is empty. Without reserved room the column would grow with its text,
  // as table columns do.
  const before = width();
  await screen.rerender(lines('1,43,304.80 Dr'));
  await expect.element(screen.getByText('1,43,304.80 Dr')).toBeVisible();
  expect(width()).toBe(before);
});
