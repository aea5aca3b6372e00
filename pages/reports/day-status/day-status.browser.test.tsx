/*
 * Opens the whole app at the day status address in a browser, with set answers for the service,
 * and checks what only a drawn page can show. The tests cover failed reads, folding and the way to
 * the ledger and back, then the height of the lists and the width of a large balance.
 */
import { listAccounts } from '@zarvo/native-contract/books/accounts/accounts';
import { readDocumentRegister } from '@zarvo/native-contract/books/documents/document-register';
import { listItems } from '@zarvo/native-contract/books/items/items';
import { getStockLedger } from '@zarvo/native-contract/books/reports/stock/stock-ledger';
import { Refusal } from '@zarvo/service/refusal';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import '~/app/page.css';
import { nextFrameDrawn } from '~/kit/keyboard/next-frame';
import { sampleAccount } from '~/masters/testing/sample-account';
import { stockItem } from '~/stock/testing/stock-item';
import { answered } from '~/testing/answered';
import { openApp } from '~/testing/open-app';
import { readAt } from '~/testing/read-at';

/**
 * Three below zero, so Zinc gives one alert, under Below zero stock.
 */
const ITEM = stockItem({ id: 'item0000000zinc', name: 'Zinc', quantity_on_hand: -3, sale_price: 5 });

test('what can’t be read says so in place of zeros; an alert folds away and opens its item’s ledger', async () => {
  // The bills are refused while the items are answered, to show that one failed read leaves the
  // rest of the screen working.
  const { router } = await openApp('/status', {
    answers: [
      answered(readDocumentRegister, new Refusal(500, 'Broken.')),
      answered(listItems, [ITEM]),
      answered(getStockLedger, { data: [], meta: { opening_stock: 0, closing_stock: -3 } }),
    ],
  });
  await expect.element(page.getByText("Today's bills could not be loaded.")).toBeVisible();
  // A failed figure shows a dash and its label has no count; 0 would claim that nothing was sold.
  await expect.element(page.getByRole('link', { name: 'Sales today —' })).toBeVisible();
  // A zero balance has neither Dr nor Cr after it.
  await expect.element(page.getByRole('link', { name: 'Cash in hand ₹0.00' })).toBeVisible();

  const alerts = page.getByRole('treegrid', { name: 'Stock alerts' });
  const zinc = alerts.getByText('Zinc');
  await expect.element(zinc).toBeVisible();
  const heading = alerts.getByText('Below zero stock (1)');
  await userEvent.click(heading);
  await expect.element(zinc).not.toBeInTheDocument();
  // The folded section is kept in the address by the id of its heading row.
  await expect.poll(() => router.state.location.search).toMatchObject({ fold: ['group:negative'] });
  // The clicked heading still has the focus, so the arrow opens it again; the next ArrowDown then
  // reaches Zinc.
  await userEvent.keyboard('{ArrowRight}');
  await expect.element(zinc).toBeVisible();
  await userEvent.keyboard('{ArrowDown}{Enter}');
  await expect.poll(() => router.state.location.pathname).toBe('/reports/stock-reports/ledger');
  // The ledger starts with the financial year, not with the working day.
  expect(router.state.location.search).toMatchObject({ item: ITEM.id, start_date: '2026-04-01' });
  router.history.back();
  // The row was written into the address before the ledger opened, so going back finds it. Its
  // colon tells the screen to focus the alerts and not the bills.
  await expect.poll(() => router.state.location.search).toMatchObject({ at: `negative:${ITEM.id}` });
  await expect.element(alerts).toHaveFocus();
});

test('both lists reach down to the window’s foot, also once a message above the screen has gone', async () => {
  await page.viewport(1600, 1000);
  const { screen } = await openApp('/status', { answers: [answered(listItems, [ITEM])] });
  screen.container.id = 'root';
  await expect.element(page.getByText('Zinc')).toBeVisible();
  const lists = [page.getByRole('grid', { name: 'Bills today' }), page.getByRole('treegrid')];
  // The lower edge of the box around each grid, in whole pixels; a grid without a parent gives 0
  // and fails the check.
  const ends = () =>
    lists.map(list => Math.round(list.element().parentElement?.getBoundingClientRect().bottom ?? 0));
  // In a window 1,000 pixels high, each list must end within the last 60 pixels without passing
  // the foot.
  const fill = () => ends().every(end => end > 940 && end <= 1000);
  await expect.poll(fill).toBe(true);
  const message = document.createElement('p');
  message.style.height = '5rem';
  // Pushes the screen down by 5rem, so the lists must shrink to stay inside the window.
  document.querySelector('main')?.before(message);
  await expect.poll(fill).toBe(true);
  message.remove();
  // One frame is all the lists get to grow back: the check after it is made once, without polling.
  await nextFrameDrawn();
  expect(fill()).toBe(true);
});

test.each([
  [1280, 'larger'],
  [1366, 'larger'],
  [1600, 'large'],
] as const)(
  'at %i pixels with text "%s" a balance in crores stands in one line of its tile',
  async (width, size) => {
    // Width and text size are set before the app opens, so its first layout already uses them.
    await readAt(width, 720, size);
    const cash = sampleAccount({ account_type: 'Cash', total_debit: 123_456_789.5 });
    await openApp('/status', { answers: [answered(listAccounts, [cash]), answered(listItems, [ITEM])] });
    const balance = page.getByText('₹12,34,56,789.50 Dr');
    await expect.element(balance).toBeVisible();
    // The text itself is measured, since the box of its element could be wider than the text or
    // narrower than what spills out of it.
    const { width: needed, height } = textBox(balance.element());
    expect(needed).toBeLessThanOrEqual(balance.element().clientWidth);
    // Two lines would need at least about twice the font size, so a smaller height means one line.
    expect(height).toBeLessThan(2 * Number.parseFloat(getComputedStyle(balance.element()).fontSize));
  },
);

/**
 * A range around the contents gives the rectangle that the text takes up, whatever the size of the
 * element.
 */
function textBox(element: Element): DOMRect {
  const text = document.createRange();
  text.selectNodeContents(element);
  return text.getBoundingClientRect();
}
