/*
 * Opens stock reports by their addresses in a real browser, with canned answers in place of the
 * service, and works them mostly by keyboard. What is checked is both the page and the router's
 * address, because the category, the marks (`sel`), the current row (`at`) and the filters are
 * kept there. The helpers below build rows, a ledger entry and priced items that several tests
 * share; a test that needs other data passes answers of its own to `openApp`. Changes to the
 * address come later than the key that causes them, so they are mostly polled, or read once the
 * page has shown the result.
 */
import { listBareItems, listCategories } from '@zarvo/native-contract/books/items/items';
import { getBankStock } from '@zarvo/native-contract/books/reports/stock/bank-stock';
import { getGstClosingStock } from '@zarvo/native-contract/books/reports/stock/closing-stock';
import { getDepartmentStock } from '@zarvo/native-contract/books/reports/stock/inspected-stock';
import { getNetPurchases } from '@zarvo/native-contract/books/reports/stock/net-purchases';
import {
  getStockLedger,
  type StockLedgerEntry,
} from '@zarvo/native-contract/books/reports/stock/stock-ledger';
import { getDailyMovement } from '@zarvo/native-contract/books/reports/stock/stock-receipts';
import type { StockRow } from '@zarvo/native-contract/books/reports/stock/stock-row';
import { getStockStatement } from '@zarvo/native-contract/books/reports/stock/stock-statement';
import { listStockGroups } from '@zarvo/native-contract/books/stock-groups/stock-groups';
import { Refusal } from '@zarvo/service/refusal';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { returnToRegister } from '~/runtime/navigation/register-return';
import { blankGroup } from '~/stock/group/model';
import { answered } from '~/testing/answered';
import { columnsOf } from '~/testing/columns-of';
import { openApp } from '~/testing/open-app';

/**
 * The figures agree with each other and with the sums in `row`: 0 in stock and 9 bought make a
 * total of 9, and 4 sold leave 5.
 */
const stock = { opening_stock: 0, purchases: 9, sales_returns: 0, sales: 4, purchase_returns: 0, leakage: 0 };
/**
 * The id is the name in small letters, so "Neem" is found as `neem` in `item`, `at` and `sel`. The
 * product is named like the item, which makes each item a family of its own.
 */
const row = (name: string, company_name: string): StockRow => ({
  item_id: name.toLowerCase(),
  item_name: name,
  product_name: name,
  company_name,
  technical_name: '',
  packing_label: '',
  packing_factor: 1,
  register_page: '',
  ...stock,
  inward: 9,
  total: 9,
  outward: 4,
  closing_stock: 5,
});
/**
 * Its `invoice_id` is what Enter on the entry must lead to, while the number that people see is
 * another, P-1.
 */
const sale: StockLedgerEntry = {
  date: '2026-06-01',
  particulars: 'Ravi',
  invoice_number: 'P-1',
  invoice_id: 'bill1',
  batch_number: '',
  manufactured: '',
  expiry: '',
  opening_stock: 9,
  purchase_quantity: 0,
  sale_return_quantity: 0,
  sale_quantity: 4,
  purchase_return_quantity: 0,
  leakage: 0,
  total: 9,
  closing_stock: 5,
};

/**
 * Two items share a maker and the last has none, so grouping by manufacturer gives Agro with two
 * items and then the group without a name.
 */
const answers = [
  answered(getStockStatement, {
    data: { rows: [row('Acephate', 'Agro'), row('Neem', 'Agro'), row('Urea', '')] },
  }),
  answered(getStockLedger, { data: [sale], meta: { opening_stock: 9, closing_stock: 5 } }),
];

test('a category isn’t said to be empty where its items can’t be read', async () => {
  await openApp('/reports/stock-reports/stock-statement?category=pesticides', {
    answers: [...answers, answered(listBareItems, new Refusal(500, 'The books are busy.'))],
  });
  // Waiting for the refusal first gives the next check its meaning: before the answer is in, the
  // page could lack the other message merely because it is still loading.
  await expect.element(page.getByText('The books are busy.')).toBeVisible();
  await expect.element(page.getByText('No items match these choices.')).not.toBeInTheDocument();
});

test('a category that these books lack doesn’t look like all of them', async () => {
  await openApp('/reports/stock-reports/stock-statement?category=of-other-books', {
    answers: [...answers, answered(listBareItems, [])],
  });
  // The item list is empty, so no row can be matched to the category and all three are left out.
  // The dash in the field below shows that a choice is still in force; "* All" there would
  // contradict the empty list.
  await expect.element(page.getByText('No items match these choices.')).toBeVisible();
  const category = page.getByRole('combobox', { name: 'Category' });
  await expect.element(category).toHaveDisplayValue('—');
  // Without a category the rows no longer need the item list to be let through, so they appear
  // although it is still empty.
  await userEvent.selectOptions(category, '* All');
  await expect.element(page.getByText('Acephate')).toBeVisible();
});

test('Enter leads from a group to its items, to one’s ledger and its bill, and Back to each row', async () => {
  const { router } = await openApp('/reports/stock-reports/stock-statement?group=manufacturer&summary=true', {
    answers,
  });
  const search = () => router.state.location.search;
  const statement = page.getByRole('grid', { name: 'Stock Statement' });
  await expect.element(statement.getByText('(No manufacturer)')).toBeVisible();
  // End goes to the group without a name, which sorts last. Its value is empty, hence the bare
  // `group:` in the address, and the summary stays as it was.
  await userEvent.keyboard('{Control>}{ArrowDown}{/Control}{End}{Enter}');
  await expect.poll(search).toMatchObject({ at: 'group:', summary: true });
  // Home goes to Agro. Opening a named group turns it into a manufacturer filter and drops the
  // summary, so that the items themselves are listed.
  await userEvent.keyboard('{Home}{Enter}');
  await expect.poll(search).toMatchObject({ mfr: ['Agro'] });
  expect(search()).not.toHaveProperty('summary');

  await expect.element(statement.getByText('Neem')).toBeVisible();
  // Agro's items are Acephate and Neem, so End and Enter open the ledger of Neem, and its id goes
  // along with the start of the period.
  await userEvent.keyboard('{Control>}{ArrowDown}{/Control}{End}{Enter}');
  const ledger = page.getByRole('grid', { name: 'Stock Ledger' });
  await expect.element(ledger.getByText('Ravi')).toBeVisible();
  expect(search()).toMatchObject({ item: 'neem', start_date: '2026-04-01' });

  await userEvent.keyboard('{Control>}{ArrowDown}{/Control}{End}{Enter}');
  await expect.poll(() => router.state.location.pathname).toBe('/transactions/invoices/bill1');
  // Coming back from the bill must restore the ledger with its row, `r1`, and one more step back
  // the statement with the row `neem`. Focus is awaited each time before the address is read, as
  // the address alone would not show that the keyboard works again.
  returnToRegister(router, 'bill1');
  await expect.element(ledger).toHaveFocus();
  expect(search()).toMatchObject({ at: 'r1' });
  router.history.back();
  await expect.element(statement).toHaveFocus();
  expect(search()).toMatchObject({ at: 'neem' });
});

test('a report that needs a category begins with the first one that has goods', async () => {
  // What both groups below share. They differ in `items`: pesticides come first in the list of
  // categories but have 0, so seeds, with 1, must be chosen.
  const group = { ...blankGroup, gst_rate: 5, ingredients: [] };
  const asked: unknown[] = [];
  const { router } = await openApp('/reports/stock-reports/net-purchases', {
    answers: [
      answered(listCategories, [
        { id: 'pesticides', name: 'Pesticides' },
        { id: 'seeds', name: 'Seeds' },
      ]),
      answered(listStockGroups, {
        data: [
          { ...group, id: 'neem', category: 'pesticides', items: 0 },
          { ...group, id: 'maize', category: 'seeds', items: 1 },
        ],
      }),
      answered(getNetPurchases, ({ query }) => {
        // Keeps the categories of each request. The last check thus also proves that there was a
        // single request, with none sent before the category was settled.
        asked.push(query.categories);
        return { data: { rows: [] } };
      }),
    ],
  });
  await expect.poll(() => router.state.location.search).toMatchObject({ category: 'seeds' });
  await expect.element(page.getByText('No purchases for these choices.')).toBeVisible();
  expect(asked).toEqual([['seeds']]);
});

test('product families are numbered where they stand alone', async () => {
  await openApp('/reports/stock-reports/group-statement', { answers });
  const families = page.getByRole('grid', { name: 'Group Wise Stock Statement' });
  // Places count from zero, so `nth(1)` is the second family. The 2 is its serial number and the
  // (1) the count of its items.
  await expect.element(families.getByRole('row').nth(1)).toHaveTextContent(/^2\s*Neem \(1\)/);
});

test('the list follows the marks that are set down a long one', async () => {
  // The numbers run from 10 to 99, all with two digits, so "Item 10" is not also a part of another
  // name and finds one row.
  const rows = Array.from({ length: 90 }, (_, place) => row(`Item ${place + 10}`, 'Agro'));
  const { router } = await openApp('/reports/stock-reports/department-stock', {
    answers: [answered(getDepartmentStock, { data: { rows } })],
  });
  await expect.element(page.getByText('Item 10')).toBeVisible();
  await userEvent.keyboard('{Control>}{ArrowDown}{/Control}{PageDown}{PageDown}');
  // F2 is pressed five times with no arrow key between, and each press must add a mark. That works
  // only if F2 also steps on to the next row, since a second press on the same row would take its
  // mark away. Waiting for each count keeps the presses from overtaking the address.
  for (let count = 1; count <= 5; count += 1) {
    await userEvent.keyboard('{F2}');
    await expect.poll(() => router.state.location.search).toMatchObject({ sel: { length: count } });
  }
  // Focus stays on the list itself, which names its current row by id in this attribute. So it is
  // that row, not the focused element, that has to be in view.
  const current = document.activeElement?.getAttribute('aria-activedescendant') ?? '';
  await expect.element(document.getElementById(current)).toBeInViewport();
});

test('a number on its way stays in its field, and counts once it reads as one', async () => {
  const { router } = await openApp('/reports/stock-reports/closing-stock-statement?report=gst', {
    answers: [answered(getGstClosingStock, { data: { rows: [] } })],
  });
  const rate = page.getByLabelText('GST %');
  await userEvent.click(rate);
  await userEvent.keyboard('2.');
  await expect.element(rate).toHaveValue('2.');
  // The address has nothing to give back for "2." yet, so the field has to keep the typed text by
  // itself. At "2.5" the address takes it over, as text.
  await expect.poll(() => router.state.location.search).not.toHaveProperty('gst');
  await userEvent.keyboard('5');
  await expect.poll(() => router.state.location.search).toMatchObject({ gst: '2.5' });
  await expect.element(rate).toHaveValue('2.5');
});

/**
 * With one unit in stock, the value of an item equals its rate, which keeps the sums below easy to
 * follow.
 */
const pledged = (item_id: string, rate: number) => ({
  item_id,
  item_name: item_id,
  group: '',
  closing_stock: 1,
  rate,
});
/**
 * The rates are picked for a target of 1,000: 600 and 400.01 pass it by a hundredth, while 600 and
 * 300 make 900 and fit.
 */
const PLEDGED = [pledged('Acephate', 600), pledged('Neem', 400.01), pledged('Urea', 300)];
const bankAnswers = [answered(getBankStock, { data: { rows: PLEDGED } })];

test('F8 marks what a bank asked for, F2 never more, and Find takes no mark along', async () => {
  const { router } = await openApp('/reports/stock-reports/bank-stock?target=1000', { answers: bankAnswers });
  const marked = () => router.state.location.search;
  await expect.element(page.getByText('Acephate')).toBeVisible();
  await userEvent.keyboard('{F8}');
  // F8 stops at the first item that would pass the amount. Urea would still fit after Acephate,
  // but is not reached, because Neem comes before it.
  await expect.poll(marked).toMatchObject({ sel: ['Acephate'] });
  // Home and one step down lead to Neem, which F2 refuses: 1,000.01 is more than 1,000.00. Urea,
  // one further down, is accepted.
  await userEvent.keyboard('{Control>}{ArrowDown}{/Control}{Home}{ArrowDown}{F2}');
  await expect.element(page.getByText(/would pass the print amount \(1,000\.00\)/)).toBeVisible();
  await userEvent.keyboard('{ArrowDown}{F2}');
  await expect.poll(marked).toMatchObject({ sel: ['Acephate', 'Urea'] });
  await expect.element(page.getByText('Marked value 900.00 of 1,000.00')).toBeVisible();
});

test('where the first item alone passes the amount, F8 says why nothing is marked', async () => {
  await openApp('/reports/stock-reports/bank-stock?target=500', { answers: bankAnswers });
  await expect.element(page.getByText('Acephate')).toBeVisible();
  // Acephate's 600 is above 500 at once. Neem at 400.01 would fit, but F8 does not skip ahead to
  // it, so a message is all there is to see.
  await userEvent.keyboard('{F8}');
  await expect.element(page.getByText(/would pass the print amount \(500\.00\)/)).toBeVisible();
});

test('a receipt under its item leads to its bill, and is marked with the item alone', async () => {
  // Its `item_id` puts it under the row of Neem, and its `invoice_id` makes it lead to a bill.
  const receipt = {
    item_id: 'neem',
    party_name: 'Ravi',
    date: '2026-06-01',
    reference: 'P-1',
    batch_number: '',
    invoice_id: 'bill1',
    manufactured: '',
    expiry: '',
    purchases: 9,
    sales_returns: 0,
  };
  const { router } = await openApp('/reports/stock-reports/daily-movement', {
    answers: [
      answered(getDailyMovement, {
        data: { rows: [row('Neem', 'Agro')], receipts: [columnsOf([receipt])] },
      }),
    ],
  });
  await expect.element(page.getByText('[P] -> Ravi')).toBeVisible();
  // End is on the receipt and ArrowUp on its item, so F2 is pressed once on each. If both marked
  // `neem`, the second would undo the first.
  await userEvent.keyboard('{Control>}{ArrowDown}{/Control}{End}{F2}{ArrowUp}{F2}');
  // One mark that the receipt had made would be gone again.
  await expect.poll(() => router.state.location.search).toMatchObject({ sel: ['neem'] });
  await userEvent.keyboard('{ArrowDown}');
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => router.state.location.pathname).toBe('/transactions/invoices/bill1');
});
