import { blankNoteLine } from '@zarvo/bill-model/note';
import { setNoteLineTotal } from '@zarvo/bill-model/note-lines';
import { sampleSavedInvoice } from '@zarvo/bill-model/sample-bill';
import { listAccounts } from '@zarvo/native-contract/books/accounts/accounts';
import { listEnteredBills } from '@zarvo/native-contract/books/bills/bill-lookups';
import { getInvoice } from '@zarvo/native-contract/books/bills/bills';
import { createNote, createOtherPurchase, findNoteCode } from '@zarvo/native-contract/books/notes/notes';
import { afterEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import '~/app/page.css';
import { sampleSeries } from '~/entry/testing/sample-series';
import { blankAddress } from '~/masters/account-addresses';
import { sampleAccount } from '~/masters/testing/sample-account';
import { accessibilityFaults } from '~/testing/accessibility';
import { type Answered, answered, recorded } from '~/testing/answered';
import { DraftBooks } from '~/testing/draft-books';
import { closeApp, openApp } from '~/testing/open-app';
import { COMPANY_INFO } from '~/testing/usual-answers';
import { partyFromAccount } from '../bill-party';
import { billBook } from '../testing/bill-book';
import { blankNote } from './note-value';

afterEach(closeApp);

const NEW_NOTE = '/transactions/notes/new';

const account = (id: string, display_name: string) =>
  sampleAccount({
    ...{ id: id.padEnd(15, '0'), display_name },
    addresses: [{ ...blankAddress, id: 'home', account: id, place: 'Tenali', state_code: '37' }],
  });
/** The address has a GSTIN. */
const KAVERI = sampleAccount({
  ...{ id: 'kaveri'.padEnd(15, '0'), display_name: 'Kaveri, Tenali', account_type: 'supplier' },
  addresses: [{ ...blankAddress, id: 'home', account: 'kaveri', gstin: '37AAAPL1234C1ZT', state_code: '37' }],
});
const RAVI = account('ravi', 'Ravi, Tenali');
const REBATES = account('rebates', 'Rebates');
const BOOKS = [
  billBook('CNI', 'CNI', 'Credit notes issued', { account: REBATES.id }),
  billBook('CNR', 'CNR', 'Credit notes received', { account: REBATES.id }),
  billBook('DNI', 'DNI', 'Debit notes', { account: REBATES.id }),
  billBook('OPN', 'OPN', 'Other purchases', { account: REBATES.id }),
];
const series = (id: string, transaction_type: string) =>
  sampleSeries({ id, series: `${id}-`, current_number: 7, transaction_type });
const SERIES = [series('CN', 'CNI'), series('R1', 'CNR'), series('R2', 'CNR'), series('OP', 'OPN')];
const SAVED = sampleSavedInvoice({ invoice_type: 'CNI', series: 'CN-', series_number: 7 });

/** Its goods have one HSN code. */
const CODED_BILL = 'S-8';

async function open(address: string, listsCome = Promise.resolve(), others: Answered[] = []) {
  const drafts = new DraftBooks();
  const onceCome = async <Lists,>(lists: Lists) => {
    await listsCome;
    return lists;
  };
  const app = await openApp(address, {
    answers: [
      ...others,
      ...drafts.answers,
      answered(listAccounts, () => onceCome([RAVI, KAVERI, REBATES])),
      recorded('account_types', [
        { id: 'supplier', name: 'Supplier', display_order: 1, statement: 'balance_sheet' },
      ]),
      answered(listEnteredBills, { data: [{ number: 'EB/4711', date: '2026-04-30' }] }),
      recorded('transaction_types', () => onceCome(BOOKS)),
      recorded('document_series', () => onceCome(SERIES)),
      answered(findNoteCode, ({ query }) => ({ data: query.number === CODED_BILL ? '3102' : '' })),
      answered(createNote, { data: 'note00000000001' }),
      answered(createOtherPurchase, { data: 'note00000000001' }),
      answered(getInvoice, SAVED),
    ],
  });
  const field = (label: string) => app.screen.getByLabelText(label, { exact: true });
  const notes = () => app.sent(createNote).map(({ body }) => body);
  return { ...app, drafts, field, notes };
}

/** A credit note with a line that corrects this bill. */
async function openWithLine(bill: string) {
  const app = await open(NEW_NOTE);
  await expect.element(app.field('Book')).toHaveValue('CN');
  await expect.element(app.field('Note type')).toHaveFocus();
  app.field('Issued to').element().focus();
  await userEvent.keyboard('ravi{Enter}{F9}Rate difference');
  await userEvent.fill(app.field('Orig. bill, line 1'), bill);
  await userEvent.fill(app.field('Total, line 1'), '118');
  return app;
}

test('the lines of a credit note are typed by keys, and one may lower what another raises', async () => {
  const { screen, field, notes } = await open(NEW_NOTE);
  await expect.element(field('Book')).toHaveValue('CN');
  await expect.element(screen.getByText('No. CN-7')).toBeVisible();
  await expect.element(field('Note type')).toHaveFocus();
  field('Issued to').element().focus();
  await userEvent.keyboard('ravi{Enter}{F9}{Enter}');
  await expect.element(field('Description, line 1')).toHaveFocus();
  await userEvent.keyboard('Rebate{Enter}{Enter}9983{Enter}a45{Enter}{Enter}18{Enter}200{Enter}');
  // The total follows from the amount before GST: Enter leaves it out.
  await expect.element(field('Description, line 2')).toHaveFocus();
  await userEvent.keyboard('Too much{Enter}{Enter}{Enter}{Enter}{Enter}{Enter}-100');
  await expect.element(field('HSN, line 2')).toHaveValue('9983');
  await expect.element(field('Total, line 2')).toHaveValue('−118.00');
  await userEvent.keyboard('{Enter}Round off');
  await userEvent.selectOptions(field('Kind, line 3'), 'Less');
  await userEvent.fill(field('Total, line 3'), '0.50');
  await expect.element(screen.getByText('₹117.50')).toBeVisible();
  expect(await accessibilityFaults('main')).toEqual([]);
  await userEvent.keyboard('{F3}');
  await expect.poll(notes).toMatchObject([
    {
      ...{ invoice_type: 'CNI', debit_account: REBATES.id, credit_account: RAVI.id },
      items: [
        { original_invoice_number: 'A45', taxable_amount: 200, cgst_amount: 18 },
        { taxable_amount: -100, net_amount: -118 },
        { line_type: 'LESS', net_amount: 0.5 },
      ],
    },
  ]);
});

test('what is typed before the lists have come goes to the fields that it is meant for', async () => {
  let come = () => {};
  const lists = new Promise<void>(resolve => {
    come = resolve;
  });
  const { field } = await open(NEW_NOTE, lists);
  await expect.element(field('Note type')).toHaveFocus();
  // On over date, due date and payment: the only book chooses itself.
  await userEvent.keyboard('{Enter}{Enter}{Enter}{Enter}ravi{Enter}');
  come();
  await expect.element(field('Issued to')).toHaveValue('Ravi, Tenali');
  await expect.element(field('GST')).toHaveFocus();
});

test('what keeps a note from being saved is told, and the focus goes to its field', async () => {
  const { screen, field, notes } = await open(`${NEW_NOTE}?type=CNR`);
  await expect.element(field('Note type')).toHaveValue('CNR');
  // One of two books has to be chosen.
  await expect.element(field('Book')).toHaveValue('');
  await userEvent.keyboard('{F9}Rebate{F3}');
  const alert = screen.getByRole('alert');
  await expect.element(alert).toHaveTextContent('Select a reference series for this note type');
  await expect.element(field('Book')).toHaveFocus();
  await userEvent.selectOptions(field('Book'), 'R2-');
  await expect.element(alert).not.toBeInTheDocument();
  await userEvent.keyboard('{F3}');
  await expect.element(alert).toHaveTextContent('Select or enter the party');
  await expect.element(field('Received from')).toHaveFocus();
  await userEvent.keyboard('ravi{Enter}{F3}');
  await expect.element(alert).toHaveTextContent('The note total must be greater than zero');
  await expect.element(field('Before GST, line 1')).toHaveFocus();
  expect(notes()).toEqual([]);
});

test.each([
  ['no bill', ''],
  ['a bill of several codes', 'S-9'],
])('a line without an HSN code that names %s is taken by the second save alone', async (_, bill) => {
  const { screen, field, notes } = await openWithLine(bill);
  await userEvent.keyboard('{F3}');
  const doubt = 'Line 1 (Rate difference) has no HSN code of 4, 6 or 8 digits';
  await expect.element(screen.getByRole('alert')).toHaveTextContent(doubt);
  await expect.element(field('HSN, line 1')).toHaveFocus();
  expect(notes()).toEqual([]);
  await userEvent.keyboard('{Pause}{F3}');
  await expect.poll(notes).toHaveLength(1);
});

test('a line whose HSN code the books know by the bill that it names is saved at once', async () => {
  const { notes } = await openWithLine(CODED_BILL);
  await userEvent.keyboard('{F3}');
  await expect.poll(notes).toHaveLength(1);
});

test('a kind of note without a book leads to where one is made', async () => {
  const { screen } = await open(`${NEW_NOTE}?type=DNI`);
  await expect.element(screen.getByRole('alert')).toHaveTextContent('No book is set up for this document.');
  await expect.element(screen.getByRole('link', { name: 'Set up a book' })).toBeVisible();
});

test('a GST that GSTR-1 cannot be filed with is taken by the second save alone', async () => {
  const { screen, field, notes } = await openWithLine(CODED_BILL);
  await userEvent.selectOptions(field('GST'), 'IGST');
  await userEvent.keyboard('{F3}');
  await expect
    .element(screen.getByRole('alert'))
    .toHaveTextContent("Ravi is in the shop's own state, which makes it CGST and SGST.");
  await expect.element(field('GST')).toHaveFocus();
  expect(notes()).toEqual([]);
  await userEvent.keyboard('{Pause}{F3}');
  await expect.poll(notes).toMatchObject([{ is_igst: true }]);
});

test('an other purchase keeps a typed total and no minus sign, and its print key saves', async () => {
  localStorage.setItem('zarvo-note-columns-OPN', '["account","narration"]');
  const { screen, field, sent } = await open('/transactions/other-purchases/new');
  await expect.element(field('Book')).toHaveValue('OP');
  await expect.element(screen.getByRole('button', { name: 'Save & print' })).not.toBeInTheDocument();
  field('Supplier').element().focus();
  await userEvent.keyboard('ravi{Enter}{F9}Electricity');
  await userEvent.fill(field('GST %, line 1'), '5');
  await userEvent.fill(field('Total, line 1'), '-103.89');
  await userEvent.fill(field('Expense, line 1'), 'Electricity of May');
  field('Line a/c, line 1').element().focus();
  await userEvent.keyboard('reb{Enter}');
  await expect.element(field('Narration, line 1')).toHaveFocus();
  await userEvent.keyboard('Meter 2{F10}');
  await expect.poll(() => sent(createOtherPurchase)).toHaveLength(1);
  expect(sent(createOtherPurchase)[0]?.body).toMatchObject({
    items: [
      {
        ...{ name: 'Electricity of May', account: REBATES.id, description: 'Meter 2' },
        ...{ net_amount: 103.89, taxable_amount: 98.95 },
      },
    ],
  });
});

test("a supplier's bill is asked about that has no number, or one that is entered already", async () => {
  const { screen, field, sent } = await open('/transactions/other-purchases/new');
  await expect.element(field('Book')).toHaveValue('OP');
  field('Supplier').element().focus();
  await userEvent.keyboard('kaveri{Enter}{F9}Electricity');
  await userEvent.fill(field('Total, line 1'), '1180');
  await userEvent.keyboard('{F3}');
  const alert = screen.getByRole('alert');
  await expect.element(alert).toHaveTextContent("Type the number that the supplier's bill has");
  await expect.element(field('Supp. bill no.')).toHaveFocus();
  await userEvent.keyboard('eb-4711{F3}');
  await expect.element(alert).toHaveTextContent('Bill EB/4711 of 30-04-2026 from this supplier is already');
  await expect.element(field('Supp. bill no.')).toHaveFocus();
  expect(sent(createOtherPurchase)).toEqual([]);
  await userEvent.keyboard('{Pause}{F3}');
  await expect.poll(() => sent(createOtherPurchase)).toHaveLength(1);
});

test('a company without a GSTIN is asked about no GST', async () => {
  const { field, sent } = await open('/transactions/other-purchases/new', Promise.resolve(), [
    recorded(
      'company_info',
      COMPANY_INFO.filter(({ key }) => key !== 'gstin'),
    ),
  ]);
  await expect.element(field('Book')).toHaveValue('OP');
  field('Supplier').element().focus();
  await userEvent.keyboard('kaveri{Enter}{F9}Electricity');
  await userEvent.fill(field('Total, line 1'), '1180');
  await userEvent.keyboard('{F3}');
  await expect.poll(() => sent(createOtherPurchase)).toHaveLength(1);
});

test("a supplier's credit note for goods whose return is entered is asked about once", async () => {
  const { screen, field, notes } = await open(`${NEW_NOTE}?type=CNR`, Promise.resolve(), [
    answered(listEnteredBills, {
      data: [],
      returns: [{ number: 'PPR-1', amount: 15_363.6, bills: ['KV/1201'] }],
    }),
  ]);
  await expect.element(field('Note type')).toHaveValue('CNR');
  await userEvent.selectOptions(field('Book'), 'R1');
  await userEvent.fill(field('Their note no.'), 'CN/88');
  field('Received from').element().focus();
  await userEvent.keyboard('kaveri{Enter}{F9}Goods returned');
  await userEvent.fill(field('Orig. bill, line 1'), 'KV/1201');
  await userEvent.fill(field('Total, line 1'), '15364');
  await userEvent.keyboard('{F3}');
  await expect
    .element(screen.getByRole('alert'))
    .toHaveTextContent('Return PPR-1 of KV/1201 has ₹15,363.60 already. Save again if this is another one.');
  expect(notes()).toEqual([]);
  await userEvent.keyboard('{Pause}{F3}');
  await expect.poll(notes).toHaveLength(1);
});

test('a note that another screen has prepared is a draft at once, and gone from the address when saved', async () => {
  const { router, screen, field, drafts, notes } = await open('/');
  const line = { ...blankNoteLine(), name: 'Rate difference: Neem', hsn: '3808', tax_rate: 18 };
  const noteDraft = {
    ...blankNote('CNI'),
    ...{ party: partyFromAccount(RAVI, RAVI.addresses[0]), credit_account: RAVI.id },
    items: [setNoteLineTotal(line, 118, false)],
  };
  await router.navigate({ to: NEW_NOTE, search: { type: 'CNI' }, state: { noteDraft } });
  await expect.element(field('Description, line 1')).toHaveValue('Rate difference: Neem');
  await expect.poll(() => [...drafts.drafts.values()]).toMatchObject([{ amount: 118 }]);
  await userEvent.keyboard('{F3}');
  await expect.poll(notes).toMatchObject([{ items: [{ net_amount: 118 }] }]);
  await expect.element(screen.getByText('Credit note CN-7 saved').first()).toBeVisible();
  await expect.element(field('Description, line 1')).toHaveValue('');
  await expect.element(field('Note type')).toHaveFocus();
  expect(router.state.location.state.noteDraft).toBeUndefined();
});

test('a note that was put aside goes on where it stood', async () => {
  const { router, field, drafts } = await open(NEW_NOTE);
  await expect.element(field('Note type')).toHaveValue('CNI');
  await userEvent.selectOptions(field('Note type'), 'Credit notes received');
  await userEvent.fill(field('Their note no.'), 'K/7');
  await userEvent.keyboard('{F9}Scheme{F7}');
  await expect.element(field('Description, line 1')).toHaveValue('');
  await expect
    .poll(() => [...drafts.drafts.values()])
    .toMatchObject([{ family: 'note', kind: 'CNR', number: 'K/7', lines: 1 }]);
  const [id] = drafts.drafts.keys();
  await router.navigate({ href: `${NEW_NOTE}?draft=${id}` });
  await expect.element(field('Description, line 1')).toHaveValue('Scheme');
  await expect.element(field('Their note no.')).toHaveValue('K/7');
  await expect.element(field('Note type')).toHaveValue('CNR');
});
