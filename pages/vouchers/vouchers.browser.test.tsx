import { listAccounts } from '@zarvo/native-contract/books/accounts/accounts';
import { listEnteredBills } from '@zarvo/native-contract/books/bills/bill-lookups';
import { listIssuedCheques } from '@zarvo/native-contract/books/issued-cheques/issued-cheques';
import {
  readVoucherRegister,
  type VoucherRegisterRow,
} from '@zarvo/native-contract/books/vouchers/voucher-register';
import {
  type AccountingVoucher,
  createAccountingVoucher,
  getAccountingVoucher,
  updateAccountingVoucher,
} from '@zarvo/native-contract/books/vouchers/vouchers';
import { Refusal, wrongField } from '@zarvo/service/refusal';
import { addDays } from '@zarvo/values/calendar-date';
import { formatDate } from '@zarvo/values/format';
import { afterEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import '~/app/page.css';
import { sampleSeries } from '~/entry/testing/sample-series';
import { sampleAccount } from '~/masters/testing/sample-account';
import { refreshAnswers } from '~/runtime/books/query-cache';
import { workingDate } from '~/runtime/working-date';
import { accessibilityFaults } from '~/testing/accessibility';
import { answered, recorded } from '~/testing/answered';
import { listedIn } from '~/testing/columns-of';
import { keysArrive } from '~/testing/keys-arrive';
import { closeApp, openApp } from '~/testing/open-app';
import { RECEIPT_BOOK } from './testing/receipt-book';
import { sampleCheque } from './testing/sample-cheque';

afterEach(closeApp);

/** A cheque's payment that somebody has entered. */
const PAID = { id: 'pv14', date: '2026-05-04', number: 'PV-14', amount: 500 };

const REGISTER = '/transactions/accounting/vouchers';

const listed = (id: string, kind: VoucherRegisterRow['kind']): VoucherRegisterRow => ({
  id: id.padEnd(15, '0'),
  kind,
  number: id,
  date: '2026-05-01',
  debit_account: 'Cash',
  credit_account: 'Ravi',
  debit_lines: 1,
  credit_lines: 3,
  amount: 100,
  narration: '',
  note_description: '',
  cheque_number: '',
  external_reference: '',
});

test('what a bill posts is listed with the vouchers, and changed with the bill alone', async () => {
  const rows = [listed('P-1', 'SIN'), listed('R-1', 'CR')];
  const { screen, path } = await openApp(REGISTER, {
    answers: [answered(readVoucherRegister, ({ query }) => listedIn(query, rows))],
  });
  await expect.element(screen.getByText('2 vouchers · ₹200.00')).toBeVisible();
  await expect.element(screen.getByText('Ravi + 2').first()).toBeVisible();
  screen.getByRole('grid').element().focus();
  const keys = screen.getByRole('toolbar', { name: 'Keyboard shortcuts' });
  await expect.element(keys).toHaveTextContent('Edit');
  await userEvent.keyboard('{ArrowDown}');
  await expect.element(keys).not.toHaveTextContent('Edit');
  await userEvent.keyboard('{F4}');
  expect(path()).toContain(`${REGISTER}/?`);
  expect(await accessibilityFaults('main')).toEqual([]);
});

test('the pad tells what is in the till and the bank, and what cheques will still take out', async () => {
  const account = (id: string, account_type: string, total_debit: number) =>
    sampleAccount({ id, display_name: id, account_type, total_debit, total_credit: 0, opening_balance: 0 });
  const { screen } = await openApp('/transactions/accounting', {
    answers: [
      answered(listAccounts, [
        account('Till', 'c', 5.1),
        account('Canara', 'b', 10),
        account('State', 'b', 0.2),
      ]),
      recorded('accounting_transaction_types', [RECEIPT_BOOK]),
      answered(listIssuedCheques, {
        data: [sampleCheque({ amount: 1250 }), sampleCheque({ payment: PAID })],
      }),
    ],
  });
  const panel = screen.getByRole('region', { name: 'Cash and bank balances' });
  await expect
    .element(panel)
    .toHaveTextContent(/Till₹5\.10 DrCanara₹10\.00 DrState₹0\.20 DrBank total₹10\.20 Dr/);
  await expect.element(panel).toHaveTextContent(/pending 1 · ₹1,250\.00/);
});

test('a set-off of GST is typed row after row: a proposed amount keeps nobody from the other side', async () => {
  const names = ['Output CGST', 'Output SGST', 'Output IGST', 'Input CGST', 'Input SGST'];
  const accounts = names.map(name => sampleAccount({ id: name.replace(' ', ''), display_name: name }));
  const { screen } = await openApp('/transactions/accounting/new?type=journal', {
    answers: [answered(listAccounts, accounts)],
  });
  const fieldOf = (title: string, row: number) => screen.getByLabelText(`${title}, row ${row}`);
  const enterTo = async (title: string, row: number) => {
    await userEvent.keyboard('{Enter}');
    await expect.element(fieldOf(title, row)).toHaveFocus();
  };
  const chooseAccount = async (name: string, row: number) => {
    await expect.element(fieldOf('Account', row)).toHaveFocus();
    await userEvent.keyboard(name);
    await expect.element(screen.getByRole('option', { name })).toBeVisible();
    await enterTo('Narration', row);
    await enterTo('Debit', row);
  };
  for (const [place, amount] of ['115428.22', '115428.22', '49009.95'].entries()) {
    await chooseAccount(names[place] ?? '', place + 1);
    await userEvent.keyboard(amount);
    await enterTo('Account', place + 2);
  }
  await chooseAccount('Input CGST', 4);
  await enterTo('Credit', 4);
  await userEvent.keyboard('200000');
  await enterTo('Account', 5);
  await chooseAccount('Input SGST', 5);
  await enterTo('Credit', 5);
  await enterTo('Account', 6);
  await expect.element(fieldOf('Credit', 5)).toHaveValue('79,866.39');
  await expect.element(screen.getByText('Balanced')).toBeVisible();
  await expect.element(fieldOf('Debit', 2)).toHaveValue('1,15,428.22');
});

test('books that are only read lead from Transactions to what is saved', async () => {
  const { screen, path } = await openApp('/transactions', {
    answers: [answered(listIssuedCheques, { data: [] }), answered(readVoucherRegister, { data: [] })],
    mode: 'managed_readonly',
  });
  await expect.element(screen.getByRole('link', { name: 'View sales' })).toHaveFocus();
  await userEvent.click(screen.getByRole('link', { name: 'Money entries' }));
  await expect.poll(path).toBe('/transactions/accounting');
});

const series = (name: string) =>
  sampleSeries({ id: name, series: name, accounting_transaction_type: RECEIPT_BOOK.id });

/** Books that take cash receipts from these accounts. */
function receiptBooks(names: readonly string[]) {
  return [
    answered(listAccounts, [
      sampleAccount({ id: 'till00000000000', display_name: 'Cash', account_type: 'c' }),
      ...names.map((name, place) => sampleAccount({ id: `account0000000${place}`, display_name: name })),
    ]),
    recorded('accounting_transaction_types', [RECEIPT_BOOK]),
    recorded('document_series', [series('R-')]),
    answered(createAccountingVoucher, { data: ['v1'] }),
    answered(getAccountingVoucher, new Refusal(404, 'It is not in this test.')),
  ];
}

test('a receipt whose account was merged while it was typed says which row, and the focus goes there', async () => {
  const message = 'Entry 2: this account is not in the books any more. Choose another.';
  const refusal = new Refusal(400, message, '', { 'entry-account-1': { message } });
  const { screen } = await openApp('/transactions/accounting/new', {
    answers: [
      answered(createAccountingVoucher, refusal),
      ...receiptBooks(['Kalpataru Enterprises', 'Nava Person']),
    ],
  });
  const party = (row: number) => screen.getByRole('combobox', { name: `Received from, row ${row}` });
  await expect.element(party(1)).toHaveFocus();
  await userEvent.keyboard('Kalpataru{Enter}{Enter}100{Enter}');
  await expect.element(party(2)).toHaveFocus();
  await userEvent.keyboard('Nava{Enter}{Enter}50{F3}');
  await expect.element(screen.getByText(message)).toBeVisible();
  await expect.element(party(2)).toHaveFocus();
});

test('a receipt from somebody whom the books don’t know is saved for nobody else', async () => {
  const names = ['Kalpataru Enterprises, Sattenapalle', 'New Krishna Enterprises', 'Nava Person'];
  const { screen, asked } = await openApp('/transactions/accounting/new', { answers: receiptBooks(names) });
  const party = screen.getByRole('combobox', { name: 'Received from, row 1' });
  const refusal = screen.getByText('Nothing has the name “New Person”.', { exact: false });
  await expect.element(party).toHaveFocus();
  await userEvent.keyboard('New Person{Enter}');
  await expect.element(refusal).toBeVisible();
  // The menu that has the way to a new account opens over the list, and the name stays.
  await userEvent.keyboard('{Alt>}2{/Alt}');
  await expect.element(screen.getByRole('menu', { name: 'Setup Accounts' })).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(party).toHaveFocus();
  await expect.element(party).toHaveValue('New Person');
  await userEvent.keyboard('{Tab}on account{Enter}100');
  await expect.element(refusal).not.toBeInTheDocument();
  await userEvent.keyboard('{F3}');
  await expect.element(refusal).toBeVisible();
  await expect.element(party).toHaveFocus();
  await userEvent.click(screen.getByLabelText('Narration, row 1'));
  await userEvent.click(screen.getByRole('button', { name: /Save$/ }));
  await expect.element(party).toHaveFocus();
  expect(asked.filter(({ method }) => method === 'POST')).toEqual([]);
});

test('a receipt that is dated ahead is asked about once, and Tab leads through its row as Enter does', async () => {
  const { screen, sent } = await openApp('/transactions/accounting/new', {
    answers: receiptBooks(['Ravi', 'Sita']),
  });
  const saved = () => sent(createAccountingVoucher);
  await expect.element(screen.getByRole('combobox', { name: 'Received from, row 1' })).toHaveFocus();
  const date = screen.getByLabelText('Date', { exact: true });
  await userEvent.click(date);
  const ahead = formatDate(addDays(workingDate(), 1));
  await userEvent.keyboard(`{Home}${ahead}`);
  await userEvent.click(screen.getByRole('combobox', { name: 'Received from, row 1' }));
  await userEvent.keyboard('ravi{Tab}bill 1234{Enter}100{F3}');
  await expect
    .element(screen.getByRole('alert'))
    .toHaveTextContent(`${ahead} is later than the working date`);
  await expect.element(date).toHaveFocus();
  expect(saved()).toEqual([]);
  await userEvent.keyboard('{Pause}{F3}');
  await expect
    .poll(saved)
    .toMatchObject([{ body: { journal_entries: [{ narration: 'bill 1234', credit: 100 }] } }]);
});

test('a cheque that is paid already is asked about once, at its number', async () => {
  const id = 'payment00000001';
  const moved = { subaccount: '', subaccount_name: '', category_id: '', company_name: '', narration: '' };
  const saved: AccountingVoucher = {
    ...{ id, voucher_type: 'BP', voucher_number: 'PV-15', series: 'PV-', series_number: 15, mode: 'Bank' },
    ...{ voucher_date: workingDate(), narration: '', document_series: series('PV-').id },
    ...{ adjustment_type: '', external_reference: '', external_reference_date: '', note_description: '' },
    ...{ cheque_number: '700201', cheque_date: '' },
    entries: [
      { ...moved, id: '1', account: 'vindhya00000000', account_name: 'Vindhya', debit: 5000, credit: 0 },
      { ...moved, id: '2', account: 'canara000000000', account_name: 'Canara', debit: 0, credit: 5000 },
    ],
  };
  const { screen, sent, router } = await openApp('/transactions/accounting/new?type=payment', {
    answers: [
      answered(listAccounts, [
        sampleAccount({ id: 'canara000000000', display_name: 'Canara', account_type: 'b' }),
        sampleAccount({ id: 'vindhya00000000', display_name: 'Vindhya Chemicals' }),
      ]),
      recorded('accounting_transaction_types', [{ ...RECEIPT_BOOK, voucher_types: ['BP'] }]),
      recorded('document_series', [series('PV-')]),
      answered(listIssuedCheques, ({ query }) => ({
        data: query.number === '700201' ? [sampleCheque({ cheque_number: '700201', payment: PAID })] : [],
      })),
      answered(createAccountingVoucher, { data: [id] }),
      answered(updateAccountingVoucher, undefined),
      answered(getAccountingVoucher, saved),
    ],
  });
  await expect.element(screen.getByRole('combobox', { name: 'Paid to, row 1' })).toHaveFocus();
  await userEvent.keyboard('Vindhya{Enter}{Enter}5000{Enter}700201{F3}');
  const doubt =
    'Cheque 700201 is paid already by PV-14 of 04-05-2026, ₹500.00. Save again if this is another payment.';
  await expect.element(screen.getByRole('alert')).toHaveTextContent(doubt);
  await expect.element(screen.getByLabelText('Chq./UTR no., row 1')).toHaveFocus();
  expect(sent(createAccountingVoucher)).toEqual([]);
  await userEvent.keyboard('{Pause}{F3}');
  await expect.poll(() => sent(createAccountingVoucher)).toHaveLength(1);

  await router.navigate({ href: `/transactions/accounting/vouchers/${id}/edit` });
  await expect.element(screen.getByRole('combobox', { name: 'Paid to, row 1' })).toHaveFocus();
  await userEvent.fill(screen.getByLabelText('Paid, row 1', { exact: true }), '5100');
  await userEvent.keyboard('{F3}');
  await expect.poll(() => sent(updateAccountingVoucher)).toHaveLength(1);
});

test("a supplier's note outside GST whose number or return is there already is asked about once", async () => {
  const { screen, sent } = await openApp('/transactions/accounting/new?type=note&note=CNR', {
    answers: [
      answered(listAccounts, [
        sampleAccount({ id: 'vindhya00000000', display_name: 'Vindhya Chemicals' }),
        sampleAccount({ id: 'rebate000000000', display_name: 'Rebates' }),
      ]),
      recorded('accounting_transaction_types', [{ ...RECEIPT_BOOK, voucher_types: ['JV'] }]),
      recorded('document_series', [series('J-')]),
      recorded('journal_master', []),
      answered(listEnteredBills, {
        data: [{ number: 'CN-88', date: workingDate() }],
        returns: [{ number: 'PPR-1', amount: 500.4, bills: ['KV/1201'], year: '2025-26' }],
      }),
      answered(createAccountingVoucher, { data: ['note00000000001'] }),
    ],
  });
  const number = screen.getByLabelText('Their note no.');
  await userEvent.fill(number, 'CN/88');
  for (const [field, name] of [
    ['Party', 'Vindhya'],
    ['Note account', 'Rebates'],
  ] as const) {
    await userEvent.click(screen.getByRole('combobox', { name: field, exact: true }));
    await userEvent.keyboard(`${name}{Enter}`);
  }
  await userEvent.fill(screen.getByLabelText('Note amount'), '500');
  await userEvent.keyboard('{F3}');
  const doubt = /^Credit note CN-88 of .* from this supplier is already entered\. Save again if/;
  await expect.element(screen.getByRole('alert')).toHaveTextContent(doubt);
  const returned = 'Return PPR-1 of KV/1201 has ₹500.40 already in the books of 2025-26.';
  await expect.element(screen.getByRole('alert')).toHaveTextContent(returned);
  await expect.element(number).toHaveFocus();
  expect(sent(createAccountingVoucher)).toEqual([]);
  await userEvent.keyboard('{Pause}{F3}');
  await expect.poll(() => sent(createAccountingVoucher)).toHaveLength(1);
});

/** The books of a shop that numbers its receipts in two series, and refuses the date of a receipt. */
const TWO_SERIES = [
  answered(listAccounts, [
    sampleAccount({ id: 'cash', display_name: 'Cash', account_type: 'c' }),
    sampleAccount({ id: 'ravi00000000001', display_name: 'Ravi, Tenali' }),
  ]),
  recorded('accounting_transaction_types', [RECEIPT_BOOK]),
  recorded('document_series', [series('R-'), series('T-')]),
  answered(listIssuedCheques, { data: [] }),
  answered(createAccountingVoucher, wrongField('book_date', '01-04-2030 is not in these books.')),
];

async function openVouchers(address: string) {
  const app = await openApp(address, { answers: TWO_SERIES });
  return { ...app, field: (label: string) => app.screen.getByLabelText(label, { exact: true }) };
}

test('a receipt begins at its series where several are offered, also when its lists are there already', async () => {
  const { field, router } = await openVouchers('/transactions/accounting/new');
  await expect.element(field('Series')).toHaveFocus();
  await router.navigate({ href: '/transactions/accounting' });
  await router.navigate({ href: '/transactions/accounting/new' });
  await expect.element(field('Received from, row 1')).toHaveValue('');
  await expect.element(field('Series')).toHaveFocus();
});

test('a receipt for an account that was just added has it on its first line, with what was typed meanwhile', async () => {
  const added = sampleAccount({ id: 'sita00000000001', display_name: 'Sita, Repalle' });
  let accounts: (typeof added)[] = [];
  const { router, screen } = await openApp('/transactions/accounting/new', {
    answers: [
      answered(listAccounts, () => accounts),
      recorded('document_series', [series('R-')]),
      ...TWO_SERIES,
    ],
  });
  const field = (label: string) => screen.getByLabelText(label, { exact: true });
  await expect.element(field('Received from, row 1')).toHaveFocus();
  // The list without the account has come.
  await keysArrive();
  await router.navigate({ href: '/settings/keyboard' });
  accounts = [added];
  refreshAnswers();
  await router.navigate({
    href: `/transactions/accounting/new?type=receipt&account=${added.id}`,
  });
  await userEvent.keyboard('advance');
  await expect.element(field('Narration, row 1')).toHaveValue('advance');
  await expect.element(field('Received from, row 1')).toHaveValue('Sita, Repalle');
});

test('a receipt for an account begins behind its name, and a refused date gets the focus', async () => {
  const { field, screen } = await openVouchers('/transactions/accounting/new?account=ravi00000000001');
  await expect.element(field('Received from, row 1')).toHaveValue('Ravi, Tenali');
  await userEvent.selectOptions(field('Series'), 'T-');
  expect(field('Narration, row 1').element()).toHaveAttribute('data-autofocus');
  await userEvent.fill(field('Received, row 1'), '100');
  await userEvent.keyboard('{F3}');
  await expect.element(screen.getByRole('alert')).toHaveTextContent('01-04-2030 is not in these books.');
  await expect.element(field('Date')).toHaveFocus();
});
