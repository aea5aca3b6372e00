/*
 * Drives the app with the keyboard against prepared answers and looks at its popups. The first
 * test types into a screen, remembers the focused element, then opens and closes a popup in the
 * ways its row lists, expecting that same element to be focused afterwards. The second opens two
 * popups at laptop size and measures whether the telling text fits. Both wait for the screen's own
 * lists before typing, and `closeApp` ends the app after each test.
 */
import { sampleSavedInvoice } from '@zarvo/bill-model/sample-bill';
import { listPriceHistory } from '@zarvo/native-contract/books/bills/bill-lookups';
import { getInvoice } from '@zarvo/native-contract/books/bills/bills';
import { listItemCompanies, saveItemCompanies } from '@zarvo/native-contract/books/item-names/item-names';
import { listItemAlternatives, listItems } from '@zarvo/native-contract/books/items/items';
import { listStockGroups } from '@zarvo/native-contract/books/stock-groups/stock-groups';
import { Refusal } from '@zarvo/service/refusal';
import { afterEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import '~/app/page.css';
import { billBook } from '~/bills/testing/bill-book';
import { sampleSeries } from '~/entry/testing/sample-series';
import { blankGroup } from '~/stock/group/model';
import { stockItem } from '~/stock/testing/stock-item';
import { answered, recorded } from '~/testing/answered';
import { keysArrive } from '~/testing/keys-arrive';
import { closeApp, openApp } from '~/testing/open-app';
import { PRODUCT_LISTS } from '~/testing/product-lists';
import { readAt } from '~/testing/read-at';

afterEach(closeApp);

/**
 * The id is the one in the `GROUP` address, and `items: 2` agrees with the two items answered
 * below.
 */
const NEEM = {
  ...{ ...blankGroup, id: 'neem', sku: 'N', name: 'NEEM OIL', company_name: 'ACME' },
  ...{ gst_rate: 18, items: 2, ingredients: [] },
};

/**
 * Both tests start from these. The series prefix `S-` with number 7 gives the `S-7` that a loaded
 * sale shows. Saving companies is refused with `admin_lock_required`, which the row for the PIN
 * depends on.
 */
const answers = [
  recorded('transaction_types', [billBook('sale', 'SIN', 'Sale')]),
  recorded('document_series', [
    sampleSeries({ id: 'S', series: 'S-', current_number: 7, transaction_type: 'sale' }),
  ]),
  answered(
    listItems,
    ['neem1', 'neem5'].map(id => stockItem({ id, sku: id, name: id, sale_price: 118 })),
  ),
  answered(getInvoice, sampleSavedInvoice({ series: 'S-', series_number: 7 })),
  answered(listItemCompanies, {
    data: ['ACME', 'ACME AGRO'].map(name => ({ id: name, name, groups: 1 })),
  }),
  answered(saveItemCompanies, new Refusal(403, '', 'admin_lock_required')),
  answered(listStockGroups, { data: [NEEM] }),
  answered(listItemAlternatives, { data: [] }),
  answered(listPriceHistory, { data: { lines: [], previous_year: '' } }),
  ...PRODUCT_LISTS,
];

const SALE = '/transactions/invoice-outward/new';
const GROUP = '/stock/groups/neem?item=neem1';
const COMPANIES = '/stock/companies';
const LEDGERS = '/reports/financial-reports/multi-ledger';
/** What a screen shows once it has its lists. */
const LOADED: Record<string, string> = {
  [SALE]: 'S-7',
  [GROUP]: 'Merge into…',
  [COMPANIES]: 'ACME AGRO',
  [LEDGERS]: 'Multi Ledger',
};
const alt = (key: string) => `{Alt>}${key}{/Alt}`;
/**
 * Shift is pressed inside Alt and released before it: `altShift('d')` gives
 * `{Alt>}{Shift>}d{/Shift}{/Alt}`.
 */
const altShift = (key: string) => alt(`{Shift>}${key}{/Shift}`);
const popup = () => page.getByRole('dialog').or(page.getByRole('menu'));

// `begin` is typed once per row, while `opens` is pressed again before each entry of `ends`. The
// first row thus types its line once, closes the date with Escape, opens it again and closes it
// with two Enters.
test.each<[what: string, address: string, begin: string, opens: string, ends: readonly string[]]>([
  ['the working date', SALE, '{F9}neem1{Enter}3', altShift('d'), ['{Escape}', '{Enter}{Enter}']],
  ['the working date over a list of names', SALE, '{F9}nee', altShift('d'), ['{Escape}', '{Enter}{Enter}']],
  ['a favourite', SALE, '{F9}neem1{Enter}3', altShift('f'), ['{Escape}', '{F3}']],
  ['company and year', SALE, '{F9}neem1{Enter}3', altShift('c'), ['{Escape}']],
  ['the help with keys', SALE, '{F9}neem1{Enter}3', '{F1}', ['{Escape}']],
  ['a menu', SALE, '{F9}neem1{Enter}3', alt('1'), ['{Escape}', '{Tab}']],
  [
    'discounts',
    SALE,
    '{F9}neem1{Enter}3',
    '{F4}',
    ['{Escape}', '9{Enter}{Enter}{Enter}{Enter}{Enter}{Enter}'],
  ],
  ['past rates', SALE, '{F9}neem1{Enter}3', alt('h'), ['{Escape}']],
  ['alternatives', SALE, '{F9}neem1{Enter}3', alt('a'), ['{Escape}']],
  ['drafts', SALE, '{F9}neem1{Enter}3', '{Shift>}{F7}{/Shift}', ['{Escape}']],
  ['clearing', SALE, '{F9}neem1{Enter}3', alt('x'), ['{Escape}', '{Enter}']],
  ['print options', SALE, '{F9}neem1{Enter}3', '{Shift>}{F10}{/Shift}', ['{Escape}']],
  ['the merge of an item', GROUP, '', alt('m'), ['{Escape}']],
  ['the merge of names', COMPANIES, '{ArrowDown}acme{Enter}', '{F3}', ['{Escape}', '{Enter}']],
  ['the PIN', COMPANIES, 'neo{Enter}', '{F3}', ['{Escape}']],
  ['a calendar', LEDGERS, '', '{F2}', ['{Escape}', '{ArrowRight}{Enter}']],
  ['a list to choose several from', LEDGERS, '{Tab}{Tab}{Tab}', '{F2}', ['{Escape}']],
])('%s gives the focus back, however it ends', async (_, address, begin, opens, ends) => {
  await openApp(address, { answers });
  await expect.element(page.getByText(LOADED[address] ?? '').first()).toBeVisible();
  // Keys go to whatever has the focus, so typing must wait until a form or grid holds it.
  await expect.poll(() => document.activeElement?.closest('form, [role=grid]')).toBeTruthy();
  await keysArrive();
  if (begin) await userEvent.keyboard(begin);
  // The element itself is kept, not its label or place: a field that was drawn anew behind the
  // popup would fail the comparison.
  const before = document.activeElement;
  for (const end of ends) {
    await userEvent.keyboard(opens);
    // The closing keys may only follow once the focus is inside the popup, or they would land in
    // the field behind it. The ending `dialog` also matches `alertdialog`.
    await expect.poll(() => document.activeElement?.closest('[role$=dialog], [role=menu]')).toBeTruthy();
    await userEvent.keyboard(end);
    await expect.element(popup()).not.toBeInTheDocument();
    // This is checked once, without waiting, so the focus has to be back by the time the popup is
    // found gone. The next round also relies on it, as its opening key is pressed from here.
    expect(document.activeElement).toBe(before);
  }
});

const LONG_ITEM = 'Agni Cartap Hydrochloride 4% Gr 100gm';
/**
 * The amounts agree with each other at 18% tax: 1170.80 becomes 1381.54 with tax, and ten of them
 * make 11,708 without and 13,815.40 with it. The test looks for 1381.54 as it is displayed, with a
 * comma.
 */
const PAST_SALE = {
  ...{ id: 'line', date: '2026-03-30', bill: 'S-25018', year: '', place: 'Narasaraopet', batch: 'C7241' },
  ...{ party: 'Yalamanchili Satyanarayana Seeds & Pesticides', this_party: false, quantity: 10 },
  ...{ rate: 1170.8, rate_incl: 1381.54, taxable: 11_708, net_amount: 13_815.4, discount: 0 },
};
const OTHER_PACKING = {
  ...{ id: 'other', name: LONG_ITEM, company_name: 'VINDHYA CHEMICALS', technical_name: 'CARTAP 4% GR' },
  ...{ mrp: 97, sale_price: 80.62, quantity_on_hand: 656, match: 'pack' as const, shared: [] },
};

test.each([
  ['past rates', 'h', '1,381.54'],
  ['alternatives', 'a', LONG_ITEM],
])(
  'on a laptop with the recommended text, what %s are told apart by is whole and in sight',
  async (_, key, text) => {
    // The size and text setting come before the app opens, so that it is laid out under them from
    // the start.
    await readAt(1280, 720, 'larger');
    await openApp(SALE, {
      answers: [
        answered(listPriceHistory, { data: { lines: [PAST_SALE], previous_year: '' } }),
        answered(listItemAlternatives, { data: [OTHER_PACKING] }),
        ...answers,
      ],
    });
    await expect.element(page.getByText('S-7').first()).toBeVisible();
    await keysArrive();
    await userEvent.keyboard(`{F9}neem1{Enter}3${alt(key)}`);
    const cell = page.getByRole('dialog').getByText(text, { exact: true }).last();
    await expect.element(cell).toBeVisible();
    // `scrollWidth` exceeds `clientWidth` when content is wider than its box, so equal widths mean
    // that the cell cuts nothing off.
    const { scrollWidth, clientWidth } = cell.element();
    expect(scrollWidth).toBe(clientWidth);
    // A whole cell could still lie beyond the edge of a list that scrolls sideways, so the box
    // around the table is measured too.
    const list = cell.element().closest('table')?.parentElement;
    expect(list?.scrollWidth).toBe(list?.clientWidth);
  },
);
