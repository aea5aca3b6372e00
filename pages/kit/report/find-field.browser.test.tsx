/*
 * Tries the find field together with the grid that it searches, with real key presses in a
 * browser. `Register` joins the two as a report would: the typed text comes back as `value` only
 * after a delay, the rows follow from it, and leaving the field focuses the grid. So the tests can
 * press keys before the rows are there, and see from `opened` which bill they reached.
 */
import { useRef, useState } from 'react';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '~/app/page.css';
import { ReportGrid } from '../grid/report-grid';
import { FindField } from './find-field';

/** "P-3" is also found in other numbers, and in the phone of a customer. */
const BILLS = ['Sales', 'SP-31', 'P-30', 'P-3', 'P-4'];
const opened = vi.fn();
// The tests share one mock, and some count its calls.
beforeEach(() => opened.mockClear());

/** Takes a while to show what it is asked for, as an address does. */
function Register({ further = false, bills = BILLS, hasRest = false, afterMs = 150 }) {
  const [text, setText] = useState('');
  const grid = useRef<HTMLDivElement>(null);
  // The heading stays whatever is sought, so that there is a row which Enter must pass over. "P-3"
  // leaves Sales, SP-31, P-30 and P-3, with the exact one last.
  const rows = bills.filter(bill => bill === 'Sales' || bill.includes(text));
  return (
    <>
      <form>
        <FindField
          id="find"
          placeholder="Bill no."
          value={text}
          onFind={next => setTimeout(() => setText(next), afterMs)}
          onLeave={() => grid.current?.focus()}
          isAwaited={hasRest && !rows.includes(text)}
        />
        {further && <input aria-label="Set" />}
      </form>
      <ReportGrid
        label="Bills"
        columns={[{ key: 'number', title: 'Bill No', width: '8rem', cell: bill => bill }]}
        rows={rows}
        rowKey={bill => bill}
        isGroup={bill => bill === 'Sales'}
        foldable
        sought={text}
        loading={hasRest && 'rest'}
        namesOf={bill => [bill]}
        onOpen={opened}
        gridRef={grid}
      />
    </>
  );
}

test.each([
  ['the one named so', 'P-3{Enter}{Enter}', 'P-3'],
  ['the first that begins so, never a heading', 'P-{Enter}{Enter}', 'P-30'],
  ['the first that holds it', '3{Enter}{Enter}', 'SP-31'],
  ['the one above it after an arrow', 'P-3{Enter}{ArrowUp}{Enter}', 'P-30'],
])('Enter, Enter after a search opens %s, however quickly it is typed', async (_, keys, bill) => {
  const screen = await render(<Register />);
  // The first Enter asks for the search, and the second is kept until the grid has the focus.
  await userEvent.keyboard(`{Tab}${keys}`);
  await expect.poll(() => opened).toHaveBeenCalledOnce();
  expect(opened).toHaveBeenCalledWith(bill);
  await expect.element(screen.getByRole('treegrid')).toHaveFocus();
});

test('Enter, Enter opens the bill that was named also where it comes after the newest ones', async () => {
  const screen = await render(<Register bills={['P-4', 'P-31']} hasRest />);
  await userEvent.keyboard('{Tab}P-3{Enter}{Enter}');
  // Once P-4 is gone the search has come through. P-31 is listed and would fit, but P-3 may still
  // be in the rest, so nothing opens yet.
  await expect.element(screen.getByText('P-4')).not.toBeInTheDocument();
  expect(opened).not.toHaveBeenCalled();
  await screen.rerender(<Register bills={['P-4', 'P-31', 'P-3']} />);
  await expect.poll(() => opened).toHaveBeenCalledExactlyOnceWith('P-3');
});

test('Enter opens what was typed also where a slow computer takes seconds to find it', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  // Brings the real clock back also where the test fails halfway.
  onTestFinished(() => void vi.useRealTimers());
  // Five seconds are within the ten that the field waits at most.
  await render(<Register afterMs={5_000} />);
  await userEvent.keyboard('{Tab}P-3{Enter}{Enter}');
  vi.advanceTimersByTime(5_000);
  vi.useRealTimers();
  await expect.poll(() => opened.mock.calls).toEqual([['P-3']]);
});

test('Enter goes on to a field that follows', async () => {
  const screen = await render(<Register further />);
  // With a field after it, Enter neither waits nor leads to the grid.
  await userEvent.keyboard('{Tab}P-3{Enter}');
  await expect.element(screen.getByLabelText('Set')).toHaveFocus();
});
