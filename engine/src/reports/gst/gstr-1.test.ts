/*
 * Checks the monthly GST return from the books to the filed JSON and sheets: in which table a
 * document stands, which numbers were issued or cancelled, which taxes are filed, and what stops a
 * file. Most tests enter bills through the page of a sample shop, then bend single columns by SQL
 * to reach a case that would be long to type in. So the order of steps matters: an update without
 * a condition hits all bills entered so far, and none entered later. Amounts in the database are
 * paise, those in reports and files rupees.
 */
import type { InvoiceSeriesEntry } from '@zarvo/native-contract/books/reports/gst/invoice-series-status';
import { rows, run, value, values } from '@zarvo/service/database';
import Database from 'better-sqlite3';
import { expect, onTestFinished, test } from 'vitest';
import { portalFile } from '../../../testing/portal-file';
import { type SampleShop, sampleShop } from '../../../testing/sample-shop';
import { twoYears } from '../../../testing/two-years';
import { readFiledBill } from '../../e-invoice/filed-bill';
import { yearBounds } from '../../figures/year-bounds';
import { openSample } from '../../sample/open-sample';
import { SMALL_YEAR } from '../../sample/sample-books';
import { saveInvoice } from '../../sample/save-invoice';
import { Change } from '../../writing/change';
import { gstr1 } from './gstr-1';
import { gstr1Sheets } from './gstr-1-layout';
import { returnDocuments } from './return-documents';
import { issuedRanges } from './series-numbers';

const JULY = { start: '2025-07-01', end: '2025-07-31' };
/**
 * Returned goods and sales are both 'output'; `purchaseDate` has to be given though no purchase is
 * asked for.
 */
const july = { period: JULY, direction: 'output', purchaseDate: 'posting' } as const;

/** Makes every party of the books one of this state, with this GSTIN. */
function moveParties({ database }: SampleShop, state_code: string, gstin = ''): void {
  // Touches the party as the bills have it, not the accounts, and empties the GSTIN unless one is
  // given. The tests use 37 as the shop's own state and 29 as another one.
  run(database, 'UPDATE invoice_party_details SET state_code = ?, gstin = ?', state_code, gstin);
}

async function sale(shop: SampleShop, date: string): Promise<string> {
  return shop.page.save(await shop.page.plainBill('SIN', date, 2));
}

test('a bill to another state is named one by one above the limit of its day', async () => {
  const shop = sampleShop();
  const id = await sale(shop, '2025-07-10');
  // Both dates move with the amount, as the limit depends on the day. The period is that single
  // day, so the shop's one bill is all that comes back.
  const section = (date: string, rupees: number) => {
    run(
      shop.database,
      'UPDATE invoice_master SET date = ?, invoice_date = ?, net_amount = ? WHERE id = ?',
      ...[date, date, rupees * 100, id],
    );
    const choice = { ...july, period: { start: date, end: date } };
    return returnDocuments(shop.database, choice).map(document => document.section);
  };
  moveParties(shop, '29');
  // The limit itself still counts as small; one paisa more names the bill. From August 2024 on the
  // limit is 100,000 instead of 250,000.
  expect(section('2024-07-31', 250_000)).toEqual(['b2cs']);
  expect(section('2024-07-31', 250_000.01)).toEqual(['b2cl']);
  expect(section('2024-08-01', 100_000)).toEqual(['b2cs']);
  expect(section('2024-08-01', 100_000.01)).toEqual(['b2cl']);
  // Within the shop's own state a bill without a GSTIN stays among the small ones, however large
  // it is.
  moveParties(shop, '37');
  expect(section('2024-08-01', 900_000)).toEqual(['b2cs']);
  moveParties(shop, '29', '29ABCDE1234F1Z5');
  expect(section('2024-08-01', 900_000)).toEqual(['b2b']);
  // Without any rate the bill is exempt, which goes before its GSTIN.
  run(shop.database, 'UPDATE invoice_items SET tax_rate = 0');
  expect(section('2024-08-01', 900_000)).toEqual(['exempt']);
});

test('a return is taken off where its bill stands', async () => {
  const shop = sampleShop();
  await sale(shop, '2025-07-10');
  const back = await shop.page.save(await shop.page.plainBill('SR', '2025-07-20', 1));
  const section = () =>
    returnDocuments(shop.database, july).find(document => document.invoice_id === back)?.section;
  moveParties(shop, '29');
  expect(section()).toBe('b2cs');
  // Raises the sale to 150,000 rupees and leaves the return as it was: a small return moves to the
  // named notes because its bill is named.
  run(shop.database, "UPDATE invoice_master SET net_amount = 15000000 WHERE invoice_type = 'SIN'");
  expect(section()).toBe('cdnur');
  // The state and the GSTIN change together, and the next update marks the invoices, too, as of a
  // registered party.
  moveParties(shop, '37', '37ABCDE1234F1Z5');
  run(shop.database, 'UPDATE invoice_master SET party_has_gstin = true');
  expect(section()).toBe('cdnr');
});

test('goods of a customer who has a GSTIN only since their bill come back where that stands', async () => {
  const shop = sampleShop();
  const { database, page, books } = shop;
  await sale(shop, '2025-07-10');
  const back = await page.save(await page.plainBill('SR', '2025-07-20', 1));
  moveParties(shop, '37');
  run(database, "UPDATE invoice_items SET hsn = '3102'");
  // True for the return alone: at the time of the sale the customer had no GSTIN.
  run(database, 'UPDATE invoice_master SET party_has_gstin = (id = ?)', back);
  run(
    database,
    "UPDATE invoice_party_details SET gstin = '37AAAPL1111A1ZP' WHERE id = (SELECT party FROM invoice_master WHERE id = ?)",
    back,
  );
  // Tells just the tables that a registered customer's return would open, among the members of the
  // file and of its HSN part.
  const tables = async () => {
    const filed = await books.read('reports/gstr-1?month=07&year=2025&download=true');
    return [...Object.keys(filed), ...Object.keys(filed.hsn)].filter(name => /cdnr|hsn_b2b/.test(name));
  };
  // The bill stands among the sales to buyers without a GSTIN, so the return is taken off there,
  // though it has a GSTIN itself.
  expect(await tables()).toEqual([]);
  // The portal has an e-invoice under his GSTIN already.
  run(database, `INSERT INTO irn_details (invoice, details) VALUES (?, '{"irn":"1"}')`, back);
  expect(await tables()).toEqual(['cdnr', 'hsn_b2b']);
});

test('a note that tells a number without its date is about a bill of its own party', async () => {
  const shop = sampleShop();
  const { database, masters } = shop;
  const [dealer, farmer] = masters.customers;
  if (!dealer || !farmer) throw new Error('The sample has too few customers.');
  const bill = await sale(shop, '2025-07-10');
  const number = String(value(database, 'SELECT invoice_number FROM invoice_master WHERE id = ?', bill));
  // The note tells the number of its bill but no date, so the number alone could also mean a bill
  // of another year.
  const amounts = [{ name: 'Price', amount: 100, tax_rate: 18, original_invoice_number: number }];
  const note = saveInvoice(new Change(database), masters, {
    ...{ type: 'CNI', date: '2025-07-20', party: dealer, amounts },
  });
  moveParties(shop, '37');
  run(database, 'UPDATE invoice_master SET party_has_gstin = (id = ?)', note);
  run(
    database,
    "UPDATE invoice_party_details SET gstin = '37AAAPL1111A1ZP' WHERE id = (SELECT party FROM invoice_master WHERE id = ?)",
    note,
  );
  // Gives the bill to one customer or the other and looks where the note then stands. The note
  // itself remains the dealer's.
  const sectionBilledTo = (account: string) => {
    run(database, 'UPDATE invoice_master SET party_account = ? WHERE id = ?', account, bill);
    return returnDocuments(database, july).find(({ invoice_id }) => invoice_id === note)?.section;
  };
  // The bill of that number is the dealer's, so the note follows it to the small sales, though it
  // has a GSTIN itself.
  expect(sectionBilledTo(dealer.account)).toBe('b2cs');
  // Last year's bill of this number was the dealer's; this year's is a farmer's.
  expect(sectionBilledTo(farmer.account)).toBe('cdnr');
});

test('goods that come back count on the day on which they came, with the customer’s older paper', async () => {
  const shop = sampleShop();
  const { database, page, books } = shop;
  await sale(shop, '2025-06-10');
  // The paper is of June, the posting of July. The dates are apart so that each report shows which
  // of them it goes by.
  const typed = await page.plainBill('SR', '2025-06-28', 1);
  const draft = { ...typed.draft, posting_date: '2025-07-15', due_date: '2025-07-15' };
  const back = await page.save({ ...typed, draft });
  moveParties(shop, '37', '37ABCDE1234F1Z5');
  const june = { ...july, period: { start: '2025-06-01', end: '2025-06-30' } };
  // June must have the sale alone; the return would be counted twice if both months took it.
  expect(returnDocuments(database, june).map(({ invoice_type }) => invoice_type)).toEqual(['SIN']);
  expect(returnDocuments(database, july)).toMatchObject([{ invoice_id: back, date: '2025-07-15' }]);
  // The other reports and the e-invoice have to agree with the return on the day, or their sums
  // would not match it.
  const period = 'start_date=2025-07-01&end_date=2025-07-31';
  const { data: summary } = await books.read(`reports/gst-tax-summary?${period}`);
  expect(summary.details).toMatchObject([{ invoice_id: back, date: '2025-07-15' }]);
  const { data: details } = await books.read(`reports/gst-transaction-details?${period}&invoice_type=SR`);
  expect(details.bills).toMatchObject({ date: ['2025-07-15'], invoice_id: [back] });
  expect(readFiledBill(database, back).date).toBe('2025-07-15');
});

test('a number that a large bill to another state bears already is taken by no other document', async () => {
  const shop = sampleShop();
  const { database } = shop;
  const [first, second] = [await sale(shop, '2025-07-10'), await sale(shop, '2025-07-11')];
  moveParties(shop, '29');
  // SQLite works out all right-hand sides from the old row, so IGST gets double the CGST even
  // though that is set to 0 in the same statement.
  run(database, 'UPDATE invoice_items SET igst_amount = 2 * cgst_amount, cgst_amount = 0, sgst_amount = 0');
  run(
    database,
    "UPDATE invoice_master SET invoice_number = 'G-1', invoice_type = 'OSL' WHERE id = ?",
    second,
  );
  // The numbers differ in their case alone and must still count as the same.
  run(database, "UPDATE invoice_master SET invoice_number = 'g-1' WHERE id = ?", first);
  const leftOut = () => gstr1(database, '2025-07').leftOut.map(({ invoice_id }) => invoice_id);
  // Both bills are small and stand in sums, so their numbers are not named and cannot clash.
  expect(leftOut()).toEqual([]);
  // At 150,000 rupees both are named one by one. The earlier bill keeps the number, and the later
  // one is left out.
  run(database, 'UPDATE invoice_master SET net_amount = 15000000');
  expect(leftOut()).toEqual([second]);
});

test('every month of a year that heeds what it is told is filed', () => {
  const { database } = openSample(SMALL_YEAR);
  const months = values<string>(database, 'SELECT DISTINCT substr(date, 1, 7) FROM invoice_master');
  // Guards the loop below, which would pass without checking anything if the sample had no bills.
  expect(months.length).toBeGreaterThan(10);
  for (const month of months) expect(gstr1(database, month).hsn).not.toEqual([]);
});

test('a note against a large bill is named with all its rates, also when the bill is of last year', () => {
  const { lastFile, database, masters } = twoYears();
  // Opened by its file to change last year's bills directly; closed after the test even when that
  // fails.
  const lastYear = new Database(lastFile);
  onTestFinished(() => void lastYear.close());
  run(lastYear, "UPDATE invoice_party_details SET gstin = '', state_code = '29'");
  // 150,000 rupees to another state without a GSTIN, so that last year's bill is a named one.
  run(lastYear, "UPDATE invoice_master SET net_amount = 15000000 WHERE invoice_type = 'SIN'");
  const [bill] = rows<{ number: string; date: string }>(
    lastYear,
    "SELECT invoice_number AS number, invoice_date AS date FROM invoice_master WHERE invoice_type = 'SIN' LIMIT 1",
  );
  const [party] = masters.customers;
  if (!bill || !party) throw new Error('The sample has no sale.');
  const date = yearBounds(database).start;
  // Two rates make two rows of one document, and the note is dated on the first day of the new
  // year, when its bill is in the other books.
  saveInvoice(new Change(database), masters, {
    ...{ type: 'CNI', date, party },
    amounts: [
      { name: 'Price', amount: 100, tax_rate: 18 },
      { name: 'Freight', amount: 10, tax_rate: 5 },
    ],
  });
  run(database, "UPDATE invoice_party_details SET gstin = '', state_code = '29'");
  // Just the line 'Price' tells a bill; 'Freight' stays without one, to show that the whole note
  // goes where its bill stands.
  const name = (number: string) =>
    run(
      database,
      "UPDATE invoice_items SET original_invoice_number = ?, original_invoice_date = ? WHERE name = 'Price'",
      ...[number, bill.date],
    );
  const sections = () =>
    returnDocuments(database, { ...july, period: { start: date, end: date } }).map(({ section }) => section);
  name(bill.number);
  // Both rates are named, also the one whose line tells no bill.
  expect(sections()).toEqual(['cdnur', 'cdnur']);
  // No bill has this number, so nothing makes the note one against a large bill, and both rates
  // fall back to the small sales.
  name('another');
  expect(sections()).toEqual(['b2cs', 'b2cs']);

  // Goods of several bills come back at once; the latest of these bills is a small one.
  run(
    database,
    'UPDATE invoice_items SET tax_rate = 5, original_invoice_number = ?, original_invoice_date = ?',
    ...[bill.number, bill.date],
  );
  run(
    database,
    "UPDATE invoice_items SET original_invoice_number = 'another', original_invoice_date = ? WHERE name = 'Freight'",
    date,
  );
  // All lines now have the rate 5, hence a single row. One large bill among those told is enough
  // to have the note named, even if it is not the latest.
  expect(sections()).toEqual(['cdnur']);
});

/** Such as "1-6: 5, 1 cancelled"; the series screen has to tell the same. */
async function rangesOf({ database, books }: SampleShop): Promise<string[]> {
  const { data } = await books.read(
    'financial-reports/invoice-series-status?start_date=2025-07-01&end_date=2025-07-31',
  );
  const told = (data.entries as InvoiceSeriesEntry[]).map(
    entry =>
      `${entry.min_series_number}-${entry.max_series_number}: ${entry.used_count}, ${entry.missing_count} cancelled`,
  );
  const filed = issuedRanges(database, JULY).map(
    ({ first, last, total, cancelled }) => `${first}-${last}: ${total - cancelled}, ${cancelled} cancelled`,
  );
  // The screen counts used and missing numbers, the return totals and cancelled ones; the texts
  // bring both to the same terms.
  expect(told).toEqual(filed);
  return filed;
}

test('only deleted documents are cancelled: other numbers end a range', async () => {
  const shop = sampleShop();
  const bills: string[] = [];
  // The third sale is of August but takes the number 3 in the same series, so July has 1, 2, 4, 5
  // and 6.
  for (const day of ['2025-07-01', '2025-07-02', '2025-08-02', '2025-07-03', '2025-07-04', '2025-07-05']) {
    bills.push(await sale(shop, day));
  }
  await shop.books.write('DELETE', `invoice/${bills[4]}`);
  // Number 5 was deleted and is cancelled within 4 to 6. Number 3 is alive in another month, so it
  // ends the first range and is not told as cancelled.
  expect(await rangesOf(shop)).toEqual(['1-2: 2, 0 cancelled', '4-6: 2, 1 cancelled']);
  // Also the first and last ones of a month were issued in it.
  await shop.books.write('DELETE', `invoice/${bills[0]}`);
  await shop.books.write('DELETE', `invoice/${bills[5]}`);
  // The deleted 1 and 6 stand at the ends, where no neighbour in use would show that they were
  // given out. The ranges keep their bounds all the same.
  expect(await rangesOf(shop)).toEqual(['1-2: 1, 1 cancelled', '4-6: 1, 2 cancelled']);
  // Somebody may set the series back and give the last one again.
  run(shop.database, 'UPDATE document_series SET current_number = 6 WHERE current_number = 7');
  await sale(shop, '2025-07-06');
  // Number 6 is in use again, so its earlier deletion no longer counts.
  expect(await rangesOf(shop)).toEqual(['1-2: 1, 1 cancelled', '4-6: 2, 1 cancelled']);
  // Or go on from an old bill book: nobody cancelled the numbers between.
  run(shop.database, 'UPDATE document_series SET current_number = 1001 WHERE current_number = 7');
  await sale(shop, '2025-07-07');
  await sale(shop, '2025-07-07');
  // The numbers from 7 to 1000 were not given out. A jump in the series starts a new range instead
  // of one with hundreds of cancelled documents.
  expect(await rangesOf(shop)).toEqual([
    '1-2: 1, 1 cancelled',
    '4-6: 2, 1 cancelled',
    '1001-1002: 2, 0 cancelled',
  ]);

  run(
    shop.database,
    "UPDATE invoice_master SET invoice_type = 'OSL', invoice_number = 'MY/7' WHERE id = ?",
    bills[1],
  );
  // Number 2 has left the series for a number of its own, so the first range shrinks to 1. Totals
  // count cancelled numbers as well: 4 to 6 has 3, and 1 has 1 though its bill is deleted.
  expect(
    issuedRanges(shop.database, JULY).map(range => [range.from.slice(-1), range.to, range.total]),
  ).toEqual([
    ['1', expect.stringMatching(/1$/), 1],
    ['4', expect.stringMatching(/6$/), 3],
    ['1', expect.stringMatching(/1002$/), 2],
    ['7', 'MY/7', 1],
  ]);
});

test('the number of an other sale that is entered anew, or bears the number of a bill, is not told as cancelled', async () => {
  const shop = sampleShop();
  const { database, masters } = shop;
  const [party] = masters.customers;
  if (!party) throw new Error('The sample has no customer.');
  const amounts = [{ name: 'Empty drums', amount: 100, tax_rate: 18 }];
  const enter = (number: string) =>
    saveInvoice(new Change(database), masters, { type: 'OSL', date: '2025-07-10', party, number, amounts });
  const remove = (id: string) => shop.books.write('DELETE', `invoice/${id}`);
  // Sorted, as the order of the ranges does not matter here.
  const told = () =>
    issuedRanges(database, JULY)
      .map(({ from, to, cancelled }) => `${from} to ${to}, ${cancelled} cancelled`)
      .sort();
  const bill = await sale(shop, '2025-07-10');
  const number = String(value(database, 'SELECT invoice_number FROM invoice_master WHERE id = ?', bill));
  const billed = `${number} to ${number}, 0 cancelled`;

  await remove(enter('S/7'));
  await remove(enter('s/7'));
  await remove(enter(number));
  // Three were deleted, yet one is told: S/7 and s/7 are one number, told as first written, and
  // the third number is still borne by the bill.
  expect(told()).toEqual([billed, 'S/7 to S/7, 1 cancelled']);
  enter('s/7');
  // Entered anew, the number is in use and told as it is written now.
  expect(told()).toEqual([billed, 's/7 to s/7, 0 cancelled']);
  await remove(bill);
  enter(number);
  // The bill is gone, but an other sale bears its number, so that is still not cancelled.
  expect(told()).toEqual([billed, 's/7 to s/7, 0 cancelled']);
});

test('a month is filed once every product has its HSN code', async () => {
  const shop = sampleShop();
  const { database, masters, page, books } = shop;
  await sale(shop, '2025-07-10');
  await page.save(await page.plainBill('SR', '2025-07-12', 1));
  await sale(shop, '2025-07-11');
  moveParties(shop, '37', '37ABCDE1234F1Z5');
  // Both places are emptied, as the code of a product's group can stand in for one missing on the
  // line.
  run(database, "UPDATE invoice_items SET hsn = ''");
  run(database, "UPDATE stock_groups SET hsn = ''");
  const file = () => books.read('reports/gstr-1?month=07&year=2025&download=true');
  // The message has to name the product, so that the user knows where to enter the code.
  await expect(file()).rejects.toThrow(masters.items[0]?.name);

  // The lines stay without a code: that of the group is enough to file.
  run(database, "UPDATE stock_groups SET hsn = '31021000'");
  // Takes the GSTIN from the first bill alone, so that the file has both a named sale and one
  // among the small sales.
  run(
    database,
    "UPDATE invoice_party_details SET gstin = '' WHERE id = (SELECT party FROM invoice_master ORDER BY entry LIMIT 1)",
  );
  const filed = await file();
  expect(portalFile.safeParse(filed).error).toBeUndefined();
  // The order of the members counts here, too. Tables without rows, such as b2cl and nil, are
  // missing.
  expect(Object.keys(filed)).toEqual([
    ...['gstin', 'fp', 'version', 'hash'],
    ...['b2b', 'b2cs', 'cdnr', 'hsn', 'doc_issue'],
  ]);

  // August has no documents, yet the workbook has its sheets, with the HSN codes in two.
  const sheets = gstr1Sheets(gstr1(database, '2025-08')).map(({ sheet }) => sheet);
  expect(sheets).toEqual(expect.arrayContaining(['b2b,sez,de', 'hsn(b2b)', 'hsn(b2c)', 'docs']));

  // A return cannot be made for a shop that has no GSTIN.
  run(database, "DELETE FROM company_info WHERE key = 'gstin'");
  await expect(file()).rejects.toThrow('GSTIN');
});

test('both files have the taxes that the portal works out of each row, whatever its lines add up to', async () => {
  const shop = sampleShop();
  const { database, books } = shop;
  const bills = [
    await sale(shop, '2025-07-10'),
    await sale(shop, '2025-07-11'),
    await sale(shop, '2025-07-12'),
  ];
  moveParties(shop, '37');
  // Each bill has 1.05 rupees at 18 %, with 9 paise for each half of the tax.
  run(
    database,
    "UPDATE invoice_items SET hsn = '3102', tax_rate = 18, taxable_amount = 105, cgst_amount = 9, sgst_amount = 9",
  );
  run(
    database,
    `UPDATE invoice_party_details SET state_code = '29'
     WHERE id = (SELECT party FROM invoice_master WHERE id = ?)`,
    bills[2],
  );
  // The third bill goes to another state, so its tax is one IGST of 19 paise.
  run(
    database,
    'UPDATE invoice_items SET igst_amount = 19, cgst_amount = 0, sgst_amount = 0 WHERE invoice = ?',
    bills[2],
  );
  const filed = await books.read('reports/gstr-1?month=07&year=2025&download=true');
  // The lines of the two home bills add up to 0.18 for each half, but 9 % of 2.10 is 0.189, and
  // 0.19 is filed. The HSN row joins all three bills.
  expect(filed).toMatchObject({
    b2cs: [
      { sply_ty: 'INTER', txval: 1.05, iamt: 0.19 },
      { sply_ty: 'INTRA', txval: 2.1, camt: 0.19, samt: 0.19 },
    ],
    hsn: { hsn_b2c: [{ txval: 3.15, iamt: 0.19, camt: 0.19, samt: 0.19 }] },
  });
  const summary = gstr1Sheets(gstr1(database, '2025-07')).find(({ sheet }) => sheet === 'hsn(b2c)');
  const row = summary?.data.at(-1)?.map(cell => cell?.value);
  // From the fifth column on: total value, rate, taxable value, the three taxes and cess. The
  // value is 3.15 and three times 0.19, not what the lines add up to.
  expect(row?.slice(4)).toEqual([3.72, 18, 3.15, 0.19, 0.19, 0.19, 0]);
});

test('what the portal would refuse of named documents is told with their numbers', async () => {
  const shop = sampleShop();
  const { database, masters, books } = shop;
  await sale(shop, '2025-07-10');
  await sale(shop, '2025-08-10');
  const [party] = masters.customers;
  if (!party) throw new Error('The sample has no customer.');
  // The two amounts run against each other at different rates, so one rate of this note goes the
  // other way than the note as a whole.
  saveInvoice(new Change(database), masters, {
    ...{ type: 'CNI', date: '2025-07-11', party },
    amounts: [
      { name: 'Dearer', amount: -10, tax_rate: 5 },
      { name: 'Cheaper', amount: 100, tax_rate: 18 },
    ],
  });
  run(database, "UPDATE invoice_items SET hsn = '31021000'");
  moveParties(shop, '37');
  const file = () => books.read('reports/gstr-1?month=07&year=2025&download=true');
  // Without a GSTIN the amounts vanish in the sums of small sales, so the odd rate keeps nobody
  // from filing.
  expect(await file()).toMatchObject({ b2cs: expect.anything() });

  moveParties(shop, '37', '37ABCDE1234F1Z5');
  // Named on its own, the note would have a row below zero, which stops the file.
  await expect(file()).rejects.toThrow('below zero. Make two notes');
  // Removes the first obstacle, so that the next one, a bill whose total is below zero, is what
  // gets told.
  run(database, 'UPDATE invoice_items SET taxable_amount = abs(taxable_amount)');
  run(database, "UPDATE invoice_master SET net_amount = -100 WHERE invoice_type = 'SIN'");
  await expect(file()).rejects.toThrow('what is taken off is more than the rest');
  // Gives the sales of July and August the same number, while the note keeps its own.
  run(
    database,
    "UPDATE invoice_master SET invoice_number = iif(invoice_type = 'SIN', 'July/7', invoice_number)",
  );
  // August's bill bears a number that the portal has since July: it is named, and keeps nobody from filing.
  const { data: remarks } = await books.read('reports/gstr-1/remarks?month=08&year=2025');
  // The lists must be equally long to match, so this is August's one remark.
  expect(remarks).toMatchObject([
    { text: expect.stringContaining('takes it only once'), documents: [{ number: 'July/7' }] },
  ]);
  // The tax amounts stay while the rate goes. The message names both documents of July that have
  // such lines.
  run(database, 'UPDATE invoice_items SET tax_rate = 0');
  await expect(file()).rejects.toThrow('A line of July/7, CNI-1 has GST but no rate');
  await expect(books.read('reports/gstr-1?month=07&year=2024')).rejects.toThrow('not in these books');
});

test('the whole price of goods without a charged tax stands at the rate 0', async () => {
  const { page, masters, books, balance } = sampleShop();
  // Without a GSTIN the supplier charges no tax, so the whole price is taxable value. He goes to
  // the front of the list because the bill that follows has to be his.
  const supplier = masters.suppliers.find(({ gstin }) => !gstin);
  if (!supplier) throw new Error('Every supplier has a GSTIN.');
  masters.suppliers.unshift(supplier);
  await page.save(await page.plainBill('PIN', '2025-07-02', 3));
  const { data } = await books.read('reports/gst-tax-summary?start_date=2025-07-01&end_date=2025-07-31');
  // What is owed to a supplier is a balance below zero, in paise; turned round, it is the price in
  // rupees.
  const taxable = -balance(supplier.account) / 100;
  expect(data.rows).toEqual([
    expect.objectContaining({ taxable, cgst: 0, cgst_rate: 0, sgst_rate: 0, igst_rate: 0 }),
  ]);
  expect(data.details).toMatchObject([{ taxable, cgst_rate: 0 }]);
});

test('a purchase counts in the month in which it came, or by its own date', async () => {
  const { page, books } = sampleShop();
  const typed = await page.plainBill('PIN', '2025-06-28', 1);
  await page.save({
    ...typed,
    draft: { ...typed.draft, posting_date: '2025-07-02', due_date: '2025-07-02' },
  });
  // Asks for the whole year and tells which months have anything, by one date or the other.
  const months = async (basis: string) => {
    const { data } = await books.read(
      `reports/gst-tax-summary?start_date=2025-04-01&end_date=2026-03-31&purchase_date_basis=${basis}`,
    );
    return data.months.map(({ month }: { month: string }) => month);
  };
  // The same bill moves from July to June with the basis, and stands in one month each time.
  expect(await months('posting')).toEqual(['2025-07']);
  expect(await months('invoice')).toEqual(['2025-06']);

  // A bill of the year before stands in none of its months: it counts when it came, in the details, too.
  const old = { invoice_number: 'M/9', invoice_date: '2025-03-30' };
  // The paper is of 30 March, in the year before, and came on 2 April.
  const late = await page.save({
    ...typed,
    draft: { ...typed.draft, ...old, posting_date: '2025-04-02', due_date: '2025-04-02' },
  });
  // By its own date the bill would be in no month of this year and its input tax would be lost, so
  // it stands in April, when it came.
  expect(await months('invoice')).toEqual(['2025-04', '2025-06']);
  const april = 'start_date=2025-04-01&end_date=2025-04-30&invoice_type=PIN';
  const { data } = await books.read(`reports/gst-transaction-details?${april}`);
  // Found by the day on which it came, but still shown with the date of its paper.
  expect(data.bills).toMatchObject({
    invoice_id: [late],
    date: ['2025-03-30'],
    posting_date: ['2025-04-02'],
  });
});
