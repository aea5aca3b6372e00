/*
 * Saves documents into a sample shop, reads the analytical reports back through their query
 * strings and compares the rows. The first two tests share one set of bills and returns; the third
 * saves a cash bill and the last records received goods without a bill. A report is read after the
 * saves it depends on, and several checks rely on the order of its rows.
 */
import { BLANK_PARTY } from '@zarvo/bill-model/bill-draft';
import type {
  PartyProductRow,
  PriceAnalysis,
} from '@zarvo/native-contract/books/reports/analytics/party-product-analysis';
import { expect, test } from 'vitest';
import { goodsReceipt } from '../../../testing/goods-receipt';
import { type SampleShop, sampleShop } from '../../../testing/sample-shop';
import { itemsByName } from '../../figures/items-by-name';

/**
 * The tests date their documents 2025-09-12, inside this year, so the period leaves none of them
 * out.
 */
const YEAR = 'start_date=2025-04-01&end_date=2026-03-31';

/**
 * The report must already hold a question mark, since the year is appended with an ampersand.
 */
async function ask({ books }: SampleShop, report: string) {
  return (await books.read(`analytical-reports/${report}&${YEAR}`)).data;
}

/** A customer bought five and brought one back; the shop bought ten and returned two. */
async function shopWithReturns() {
  const shop = sampleShop();
  const { page, masters } = shop;
  const save = async (type: 'SIN' | 'SR' | 'PIN' | 'PR', units: number) =>
    page.save(await page.plainBill(type, '2025-09-12', units));
  // Both returns are a fifth of their bill, 2 of 10 and 1 of 5. The company test multiplies by
  // that five, so these quantities must change together.
  await save('PIN', 10);
  await save('PR', 2);
  await save('SIN', 5);
  await save('SR', 1);
  const [customer, supplier, item] = [masters.customers[0], masters.suppliers[0], masters.items[0]];
  if (!customer?.account || !supplier?.account || !item) throw new Error('The sample has no masters.');
  return { shop, customer: customer.account, supplier: supplier.account, item: item.id };
}

/**
 * These names also exist with return_ before them; the constant type lets the compiler check the
 * keys built from them.
 */
const FIGURES = ['quantity', 'amount', 'recorded_amount', 'current_pack_quantity'] as const;

test('a return fills only its own figures, all without a sign; a product’s customers leave it out', async () => {
  const { shop, customer, supplier, item } = await shopWithReturns();
  const matrix = 'party-product-analysis?report=';
  for (const [kind, party, units, returned] of [
    ['sales', customer, 5, 1],
    ['purchases', supplier, 10, 2],
  ] as const) {
    const { rows }: { rows: PartyProductRow[] } = await ask(
      shop,
      `${matrix}party_product&kind=${kind}&accounts=${party}`,
    );
    // Both documents have one date, so series_number and then entry put the bill before its
    // return. The destructuring below needs that order.
    expect(rows.map(row => [row.quantity, row.return_quantity])).toEqual([
      [units, 0],
      [0, returned],
    ]);
    const [bill, back] = rows;
    expect(FIGURES.map(key => bill?.[`return_${key}`])).toEqual([0, 0, 0, 0]);
    expect(FIGURES.map(key => back?.[key])).toEqual([0, 0, 0, 0]);
    // A missing figure becomes 0 and fails here, as does a return that is shown as negative.
    expect(FIGURES.every(key => (bill?.[key] ?? 0) > 0 && (back?.[`return_${key}`] ?? 0) > 0)).toBe(true);
    const parties = await ask(shop, `${matrix}product_party&kind=${kind}&products=${item}`);
    // This report asks for SIN or PIN alone, so the return's row is absent and the bill's row is
    // the same in both reports.
    expect(parties.rows).toEqual([bill]);
  }
});

test('a company’s year is positive in all its figures, and its turnover nets', async () => {
  const { shop, customer, supplier, item } = await shopWithReturns();
  const company = itemsByName(shop.database).find(({ id }) => id === item)?.company_name ?? '';
  const manufacturer = `manufacturer=${encodeURIComponent(company)}`;
  const { rows } = await ask(shop, `company-analysis?${manufacturer}`);
  const ofParty = (id: string) => rows.find((row: { party_id: string }) => row.party_id === id);
  // One digit allows a difference below 0.05. A return rounded by half a paisa, 0.005, is off by
  // 0.025 after the factor of five.
  expect(ofParty(customer).sales_amount).toBeCloseTo(5 * ofParty(customer).return_amount, 1);
  expect(ofParty(supplier).purchase_amount).toBeCloseTo(5 * ofParty(supplier).purchase_returns, 1);
  expect(rows.at(-1)).toMatchObject({ party_name: 'Closing stock', closing_stock: expect.any(Number) });
  const turnover = await ask(shop, `company-turnover?${manufacturer}`);
  expect(turnover.rows).toMatchObject([
    { kind: 'SIN', sales_amount: ofParty(customer).sales_amount, return_amount: 0 },
    { kind: 'SR', sales_amount: 0, return_amount: ofParty(customer).return_amount },
  ]);
});

test('whoever paid at once without a name has the name that each report knows', async () => {
  const shop = sampleShop();
  const bill = await shop.page.plainBill('SIN', '2025-09-12', 3);
  // The blank party replaces the customer of the plain bill, so the line has no account and its
  // party_id becomes empty.
  const party = { ...BLANK_PARTY, name: 'Cash' };
  await shop.page.save({ ...bill, draft: { ...bill.draft, payment_mode: 'cash', party } });
  const item = shop.masters.items[0]?.id;
  const { rows } = await ask(shop, `party-product-analysis?report=product_party&kind=sales&products=${item}`);
  expect(rows).toMatchObject([{ party_id: '', party_name: 'Cash / Counter Party', payment: 'cash' }]);
  const prices: PriceAnalysis = await ask(shop, 'party-product-analysis?report=price_analysis&kind=sales');
  // The fourth field of a bill is its party account, empty here; the page gets the name to show
  // from cash_name.
  expect([prices.cash_name, prices.bills.map(([, , , party]) => party)]).toEqual(['Cash Sales', ['']]);
});

test('goods that no bill has taken yet stand with their paper, and count without a price', async () => {
  const shop = sampleShop();
  await shop.books.write('POST', 'inventory-movements', goodsReceipt(shop, '2025-09-12'));
  const item = shop.masters.items[0]?.id;
  const { rows } = await ask(
    shop,
    `party-product-analysis?report=product_party&kind=purchases&products=${item}`,
  );
  // The unknown amount is null inside the report: it becomes 0 in the row, and amount_known tells
  // it from a real zero.
  expect(rows).toMatchObject([
    { invoice_id: '', book_reference: 'DC 7', quantity: 10, amount: 0, amount_known: false },
  ]);
  const { lines, bills }: PriceAnalysis = await ask(shop, 'party-product-analysis?report=supplier_analysis');
  // The eighth field carries a party's name when the goods have no account. Unbilled goods follow
  // the bills, so index 0 relies on this shop having no bills.
  expect([bills[0]?.[7], lines.paise[0], lines.reference[0]]).toEqual(['Coastal Agencies', null, 'DC 7']);
});
