/*
 * Checks in a real browser how touches are shared between the page and the list. Made-up touch
 * events don't scroll anything by themselves, so `swipe` moves the page on its own, and what
 * happens beyond that is the hook's work. The first test covers the way to the list and back, the
 * second a thumb that lies beside the lines.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { holdPhone } from '~/testing/hold-phone';
import { ReportGrid } from '../report-grid';
import '../../theme/tokens.css';

const rows = Array.from({ length: 100 }, (_, place) => ({ key: `Bill ${place + 1}` }));
const columns = [{ key: 'name', title: 'Bill', width: '20rem', cell: (row: { key: string }) => row.key }];

function touch(on: Element, type: string, clientY: number): void {
  const finger = new Touch({ identifier: 1, target: on, clientX: 100, clientY });
  // On `touchend` no finger is left in `touches`; where it was lifted stands only in
  // `changedTouches`, which the hook reads for the length of the swipe.
  const touches = type === 'touchend' ? [] : [finger];
  on.dispatchEvent(new TouchEvent(type, { bubbles: true, touches, changedTouches: [finger] }));
}

/** Draws a finger over the list by so many pixels; the page moves as the browser would move it. */
function swipe(on: Element, downPx: number): void {
  touch(on, 'touchstart', 500);
  window.scrollBy(0, -downPx);
  touch(on, 'touchend', 500 + downPx);
}

test.each([
  ['upright', 360, 740],
  ['sideways', 800, 360],
])(
  'a swipe over half a phone held %s brings the whole list into sight before its lines move',
  async (_, width, height) => {
    await holdPhone();
    await page.viewport(width, height);
    const screen = await render(
      <main id="main-content">
        <div style={{ height: 600 }}>Choices</div>
        <ReportGrid label="Bills" columns={columns} rows={rows} rowKey={row => row.key} belowRem={0} />
      </main>,
    );
    const grid = screen.getByRole('grid').element();
    // Sideways the lines stand in a table, whose box has the titles, too.
    const list = width > height ? (grid.parentElement ?? grid) : grid;
    // The hook holds the lines still by setting `overflow-y` to hidden, so the computed style
    // shows which of the two would move.
    const movesLines = () => getComputedStyle(list).overflowY !== 'hidden';
    const isInSight = () => {
      const { top, bottom } = list.getBoundingClientRect();
      return top >= 0 && bottom <= window.innerHeight;
    };
    // The 600 px block above pushes the list out of sight, so its lines must be held at first.
    await expect.poll(movesLines).toBe(false);
    // A short one moves the page as far as the finger goes.
    swipe(list, -100);
    expect([isInSight(), movesLines()]).toEqual([false, false]);
    // The hook needs 0.35 of the window's height: 259 px of 740, or 126 px of 360. The 100 px
    // before stay below both, these 370 px exceed both.
    swipe(list, -370);
    // Polled, as the hook waits until the page stands still and then scrolls smoothly.
    await expect.poll(isInSight).toBe(true);
    await expect.poll(movesLines).toBe(true);
    window.scrollTo(0, 0);
    await expect.poll(movesLines).toBe(false);
  },
);

test('a thumb on the totals below the lines moves them, too', async () => {
  await holdPhone();
  const screen = await render(
    <ReportGrid
      label="Bills"
      columns={columns.map(column => ({ ...column, total: '100 bills' }))}
      rows={rows}
      rowKey={row => row.key}
    />,
  );
  const list = screen.getByRole('grid').element();
  const totals = screen.getByText('100 bills').element();
  touch(totals, 'touchstart', 700);
  touch(totals, 'touchmove', 650);
  touch(totals, 'touchmove', 400);
  touch(totals, 'touchend', 400);
  // The thumb went up 50 px and then 250 px. The page takes what it can and the list the rest, so
  // only their sum is sure to be 300.
  expect(list.scrollTop + window.scrollY).toBe(300);
  expect(list.scrollTop).toBeGreaterThan(100);
});
