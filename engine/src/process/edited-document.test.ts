/*
 * Plays two people who save the same document, once with a bill and once with an accounting
 * voucher. For each family an opener stores a document in a sample shop and returns a save that
 * starts from the state of that first opening, so its second call is out of date on purpose. The
 * test files two drafts with one and the same source, lets the first save through, and checks that
 * the second gets a 409, changes nothing and leaves its draft.
 */
import { emptyJournalEntry, emptyVoucher } from '@zarvo/bill-model/voucher';
import { expect, test } from 'vitest';
import { BillPage } from '../../testing/bill-page';
import { type SampleShop, sampleShop } from '../../testing/sample-shop';

const DAY = '2025-09-12';

interface Edited {
  family: 'bill' | 'voucher';
  id: string;
  path: string;
  /** Saves the document as it was when it was opened, with another narration or lorry, and finishes the draft. */
  save(text: string, draft: string): Promise<unknown>;
}

async function openBill({ books, page, masters, random }: SampleShop): Promise<Edited> {
  const id = await page.save(await page.plainBill('SIN', DAY, 2));
  const opened = await page.openBill(id);
  const save = (transport: string, draft: string) => {
    // Adds the draft to the address of what is written through it; the rest of the books stays the
    // shop's own.
    const write: typeof books.write = (method, path, body) =>
      books.write(method, `${path}?finishes_draft=${draft}`, body);
    const finishing = new BillPage({ ...books, write }, masters, random);
    return finishing.save({ ...opened, draft: { ...opened.draft, transport } });
  };
  return { family: 'bill', id, path: `invoice/${id}`, save };
}

async function openVoucher({ books, masters, database }: SampleShop): Promise<Edited> {
  const document_series = masters.voucherSeries('BR');
  const sql = 'SELECT accounting_transaction_type FROM document_series WHERE id = ?';
  const [account = ''] = masters.customers.map(customer => customer.account);
  const body = {
    ...emptyVoucher(DAY),
    transaction_type: 'BR',
    document_series,
    transaction_type_id: String(database.prepare(sql).pluck().get(document_series)),
    cash_bank_account: masters.bank,
    journal_entries: [{ ...emptyJournalEntry(), account, credit: 500 }],
  };
  const [id] = (await books.write('POST', 'accounting-vouchers', body)).data;
  const path = `accounting-vouchers/${id}`;
  const save = (narration: string, draft: string) =>
    books.write('PUT', `${path}?finishes_draft=${draft}`, { ...body, narration });
  return { family: 'voucher', id, path, save };
}

test.each([
  ['bill', openBill],
  ['voucher', openVoucher],
])('of two who change one %s at once, the second is refused and keeps the draft', async (_, open) => {
  const shop = sampleShop();
  const { books } = shop;
  const { family, id, path, save } = await open(shop);
  // Read once, before either save: the first still finds the document like this, the second finds
  // it with 'First' in it.
  const source = JSON.stringify(await books.read(path));
  const drafts = ['draft0000000001', 'draft0000000002'];
  for (const draft of drafts) {
    await books.write('PUT', `entry-drafts/${draft}`, {
      ...{ family, kind: 'SIN', document_id: id, number: '', party: '', lines: 1, amount: 1 },
      ...{ opener: { path: '/', search: {} }, value: {}, source, revision: 0 },
    });
  }
  // Both have looked whether the document is still as they opened it before either save comes.
  await save('First', 'draft0000000001.1');
  const saved = await books.read(path);
  expect(JSON.stringify(saved)).toContain('First');
  await expect(save('Second', 'draft0000000002.1')).rejects.toMatchObject({
    status: 409,
    code: 'DOCUMENT_CHANGED',
  });
  expect(await books.read(path)).toEqual(saved);
  // An array has to match in length too, so this also shows that the first draft went with its
  // save.
  expect((await books.read('entry-drafts')).data).toMatchObject([{ id: 'draft0000000002' }]);
});
