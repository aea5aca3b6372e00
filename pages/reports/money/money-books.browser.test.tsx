/*
 * Drives the cash book through the running app in a browser, with its server answers supplied by
 * the test. The period is answered in parts, and the last part is held back until the test lets it
 * go, so the screen can be checked both half loaded and complete. After that the keyboard opens
 * documents and the history leads back, which shows that the cursor keeps its line, even when a
 * new line arrives above it.
 */
import { type CashBookEntry, getCashBook } from '@zarvo/native-contract/books/reports/money/cash-book';
import { getAccountingVoucher } from '@zarvo/native-contract/books/vouchers/vouchers';
import { Refusal } from '@zarvo/service/refusal';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import '~/app/page.css';
import { queryClient } from '~/runtime/books/query-cache';
import { answered } from '~/testing/answered';
import { columnsOf } from '~/testing/columns-of';
import { openApp } from '~/testing/open-app';

/**
 * The document is spread last, so a test line overrides the defaults. A line gets a voucher_id or
 * an invoice_id, and that decides which page Enter opens.
 */
const entry = (date: string, account_name: string, document: Partial<CashBookEntry>): CashBookEntry => ({
  ...{ date, account_name, account_id: 'a1', narration: '', cheque_number: '', cheque_date: '' },
  ...{ voucher_type: 'CR', invoice_no: '', voucher_number: 'R-1', voucher_reference: '' },
  ...{ receipt: 100, payment: 0, voucher_id: '', invoice_id: '', ...document },
});

const RECEIPT = entry('2026-04-02', 'Ravi', { voucher_id: 'voucher00000001' });
const BILL = entry('2026-09-30', 'Sita', { invoice_id: 'invoice00000001' });

test('a long book begins at once; Enter opens the document of a line, and Back leads to the line', async () => {
  const early = [RECEIPT];
  // Holds the resolver of the promise below. Once it has been called the promise stays resolved,
  // so a later reload gets the last part without waiting.
  let sendRest = () => {};
  const rest = new Promise<void>(resolve => {
    sendRest = resolve;
  });
  const { screen, router, path } = await openApp(
    '/reports/financial-reports/cash-book?start_date=2026-04-01&end_date=2026-09-30',
    {
      answers: [
        answered(getCashBook, ({ query }) => {
          // The entries are spread when the request comes, so a line added to the early list later
          // is in the next answer.
          const book = { account_id: 'c1', account_name: 'Cash', reconciliation_difference: 0 };
          const opening = { opening_balance: 50, opening_balance_is_credit: false };
          const answer = (...entries: CashBookEntry[]) => ({
            data: { ...book, ...opening, entries: [columnsOf(entries)] },
          });
          // A long period is asked for in parts: the first one has the receipt, the last one the bill.
          if (query.end_date === '2026-09-30') return rest.then(() => answer(BILL));
          return query.start_date === '2026-04-01' ? answer(...early) : answer();
        }),
        answered(getAccountingVoucher, new Refusal(404, 'It is not in this test.')),
      ],
    },
  );
  // Closing 250.00 Dr is the opening 50 and the two receipts of 100 each. It can appear only after
  // the last part has come.
  const lineOf = (name: string) => screen.getByRole('row').filter({ hasText: name });
  await expect.element(lineOf('Ravi')).toBeVisible();
  await expect.element(screen.getByText('Loading the rest…')).toBeVisible();
  await expect.element(screen.getByText('entries on')).not.toBeInTheDocument();
  sendRest();
  await expect.element(screen.getByText('Closing 250.00 Dr')).toBeVisible();

  await userEvent.keyboard('{Enter}{Enter}');
  const list = screen.getByRole('grid');
  await expect.element(list).toHaveFocus();
  // Waits until the grid is gone before going back; otherwise the focus check could pass on the
  // grid that was there before.
  const opened = async (document: string) => {
    await expect.poll(path).toBe(document);
    await expect.element(list).not.toBeInTheDocument();
    router.history.back();
    await expect.element(list).toHaveFocus();
  };
  // The letter moves to the line whose name starts with it: s to Sita, who has an invoice, and r
  // to Ravi, who has a voucher. The lone Enter in between shows that Back left the cursor on Sita.
  await userEvent.keyboard('s{Enter}');
  await opened('/transactions/invoices/invoice00000001');
  await userEvent.keyboard('{Enter}');
  await opened('/transactions/invoices/invoice00000001');
  await userEvent.keyboard('r{Enter}');
  await opened('/transactions/accounting/vouchers/voucher00000001');

  // Somebody else has entered one that stands above the cursor.
  early.unshift(entry('2026-04-01', 'Abdul', { voucher_id: 'voucher00000002' }));
  // The reload puts Abdul of 1 April above Ravi of 2 April. Enter must still open Ravi's voucher,
  // so the cursor has to follow the line and not its position.
  await queryClient.invalidateQueries();
  await expect.element(lineOf('Abdul')).toBeVisible();
  await userEvent.keyboard('{Enter}');
  await opened('/transactions/accounting/vouchers/voucher00000001');
});
