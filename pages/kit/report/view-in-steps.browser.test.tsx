/*
 * Checks in a browser that a list made in steps keeps its last whole view until the newest one is
 * done. A small register ties the find field, the print button and the grid to one hook, and its
 * search is a generator that yields until the test puts the sought text into a shared set. So each
 * test decides when a search ends, and reads the outcome from the output, the grid's aria-busy and
 * two mocks.
 */
import type { Steps } from '@zarvo/values/steps';
import { useRef, useState } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '~/app/page.css';
import { ReportGrid } from '../grid/report-grid';
import { FindField } from './find-field';
import { useOnceShown } from './shown-answer';
import { useViewInSteps } from './view-in-steps';

const BILLS = ['P-30', 'P-3', 'S-3'];
/** The texts whose search comes to its end. */
const searched = new Set<string>();
const printed = vi.fn();
const opened = vi.fn();
beforeEach(() => {
  searched.clear();
  // Must hold the text that the register starts with: the first view is made in one go while
  // rendering, and a search that never ends would hang the page.
  searched.add('');
  printed.mockClear();
  opened.mockClear();
});

function* findBills(bills: readonly string[], { q }: { q: string }): Steps<string[]> {
  // The set is read again at each step, so a text added later also ends a search that is already
  // running.
  while (!searched.has(q)) yield;
  return bills.filter(bill => bill.includes(q));
}

function Register({ bills = BILLS }) {
  const [q, setQ] = useState('');
  const grid = useRef<HTMLDivElement>(null);
  const { view, shown, isLate } = useViewInSteps(bills, { q }, findBills);
  const print = useOnceShown(() => printed(view));
  return (
    <>
      <FindField
        id="find"
        placeholder="Bill no."
        value={q}
        onFind={setQ}
        isLate={shown.q !== q}
        onLeave={() => grid.current?.focus()}
      />
      <button type="button" onClick={print}>
        Print
      </button>
      <output>{`${view.join(' ')} for "${shown.q}"`}</output>
      <ReportGrid
        label="Bills"
        columns={[{ key: 'number', title: 'Bill No', width: '8rem', cell: bill => bill }]}
        rows={view}
        rowKey={bill => bill}
        sought={shown.q}
        loading={isLate && 'soon'}
        namesOf={bill => [bill]}
        onOpen={opened}
        gridRef={grid}
      />
    </>
  );
}

test('of two searches the newest is shown, and until then the list as it was', async () => {
  const screen = await render(<Register />);
  const seen = new Set<string | null>();
  const output = screen.getByRole('status').element();
  new MutationObserver(() => seen.add(output.textContent)).observe(output, {
    characterData: true,
    subtree: true,
    childList: true,
  });
  const grid = screen.getByRole('grid');
  await userEvent.type(screen.getByLabelText('Find'), 'P');
  await expect.element(grid).toHaveAttribute('aria-busy', 'true');
  // Two more searches start here, for P- and then P-3, and each takes the place of the one before.
  await userEvent.keyboard('-3');
  await expect.element(screen.getByLabelText('Find')).toHaveValue('P-3');
  searched.add('P-3');
  await expect.element(grid).toHaveAttribute('aria-busy', 'false');
  searched.add('P');
  // The observer starts after the first render, so only changes are collected. P-30 contains P-3
  // as well, hence two bills.
  expect([...seen]).toEqual(['P-30 P-3 for "P-3"']);
});

test('paper and Enter wait for what was typed last', async () => {
  const screen = await render(<Register />);
  await userEvent.type(screen.getByLabelText('Find'), 'S-3');
  await screen.getByRole('button', { name: 'Print' }).click();
  await userEvent.type(screen.getByLabelText('Find'), '{Enter}{Enter}');
  await expect.element(screen.getByRole('grid')).toHaveAttribute('aria-busy', 'true');
  expect([printed.mock.calls, opened.mock.calls]).toEqual([[], []]);
  searched.add('S-3');
  await expect.poll(() => opened.mock.calls).toEqual([['S-3']]);
  // One call with one argument, the list found for S-3 and not the three bills that stood there at
  // the click.
  expect(printed.mock.calls).toEqual([[['S-3']]]);
});

test('new lines are shown at once, by the choices as they are', async () => {
  // Has to come before the rerender: new lines are searched in one go, which ends only if P is in
  // the set.
  searched.add('P');
  const screen = await render(<Register />);
  await userEvent.type(screen.getByLabelText('Find'), 'P');
  await expect.element(screen.getByRole('status')).toHaveTextContent('P-30 P-3 for "P"');
  await screen.rerender(<Register bills={['P-4', 'S-4']} />);
  // Read once without polling, since the new view must be there as soon as the rerender is done.
  expect(screen.getByRole('status').element().textContent).toBe('P-4 for "P"');
});
