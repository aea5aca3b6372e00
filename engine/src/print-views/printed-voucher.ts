/*
 * Turns an accounting voucher into a half-page document that is later filled into pages. Receipts
 * and payments become a form of labelled lines, other kinds a table of accounts with debit and
 * credit, followed by the texts that belong to the whole voucher. Both share the total of the
 * debit side, which is printed in words among the rows and in figures beside the signature.
 */
import { day, money } from '@zarvo/bill-model/document-text';
import { DOC_NAMES } from '@zarvo/bill-model/document-types';
import { voucherKindOfCode } from '@zarvo/bill-model/voucher';
import type { AccountingVoucher } from '@zarvo/native-contract/books/vouchers/vouchers';
import { toPaise } from '@zarvo/values/rounding';
import type { Company } from '../company/particulars';
import { amountInWords } from './amount-words';
import { labelled, letterhead, pageNote, shortHeading, signature } from './letterhead';
import type { PrintedDocument, PrintedTable } from './sheet';
import {
  type Block,
  beside,
  factsBlock,
  linesBlock,
  PAGE_WIDTH,
  RULE,
  stack,
  textBlock,
  textTable,
} from './text-grid';

const TITLES = {
  CR: 'CASH RECEIPT',
  BR: 'BANK RECEIPT',
  CP: 'CASH PAYMENT',
  BP: 'BANK PAYMENT',
  JV: 'JOURNAL VOUCHER',
} as const;

const SIGNATURE_WIDTH = 42;

/** A slip of half a page: what was paid by whom, or the rows of a journal. */
export function printedVoucher(voucher: AccountingVoucher, company: Company): PrintedDocument {
  const { voucher_type, voucher_number, adjustment_type } = voucher;
  // A name for the adjustment type wins; the voucher type names the paper only where there is
  // none.
  const title = DOC_NAMES[adjustment_type]?.toUpperCase() ?? TITLES[voucher_type];
  const kind = voucherKindOfCode(voucher_type);
  // Summed in paise so that fractions don't drift: 0.10 and 0.20 give 10 + 20 = 30, then 0.3,
  // where adding rupees gives 0.30000000000000004.
  const total = voucher.entries.reduce((sum, row) => sum + toPaise(row.debit), 0) / 100;
  const isMoney = kind === 'receipt' || kind === 'payment';
  const facts = [`No. ${voucher_number}`, `Date ${day(voucher.voucher_date)}`];
  return {
    size: 'half',
    heading: (page, pages) =>
      page === 1
        ? letterhead(company, title, [...facts, pageNote(page, pages)].filter(Boolean))
        : shortHeading(company, `${title} ${voucher_number}`, [pageNote(page, pages)]),
    tables: [
      isMoney
        ? { titles: linesBlock([]), rows: moneyRows(voucher, kind, total) }
        : journalTable(voucher, amountInWords(total)),
    ],
    closing: stack([
      RULE,
      beside([
        {
          width: PAGE_WIDTH - SIGNATURE_WIDTH - 1,
          block: { ...linesBlock([money(total)], 'net'), lines: 1.5 },
        },
        { width: SIGNATURE_WIDTH, block: signature(company, SIGNATURE_WIDTH) },
      ]),
    ]),
  };
}

const LABEL_WIDTH = 16;

/** The sentence of a receipt, with room between its lines as on a printed form. */
function moneyRows(voucher: AccountingVoucher, kind: 'receipt' | 'payment', total: number): Block[] {
  const isReceipt = kind === 'receipt';
  // A side's accounts are those with an amount other than zero there. A receipt of 500 that debits
  // Cash and credits a customer prints the customer under "Received from" and Cash under "Into"; a
  // payment reads the sides the other way round.
  const names = (side: 'debit' | 'credit') =>
    voucher.entries.filter(row => row[side] !== 0).map(({ account_name }) => account_name);
  const cheque = labelled({ 'Cheque no.': voucher.cheque_number, dated: day(voucher.cheque_date) });
  const form = {
    [isReceipt ? 'Received from' : 'Paid to']: names(isReceipt ? 'credit' : 'debit').join(', '),
    'The sum of': amountInWords(total),
    [isReceipt ? 'Into' : 'From']: [...names(isReceipt ? 'debit' : 'credit'), cheque]
      .filter(Boolean)
      .join(' · '),
    Towards: voucher.narration,
  };
  // The entries keep the order in which the form was written, and each label becomes a row of its
  // own, so a page can turn between two of them but not inside one.
  return Object.entries(form).map(([label, text]) =>
    stack([linesBlock(['']), factsBlock({ [label]: text }, LABEL_WIDTH, PAGE_WIDTH, 'strong')]),
  );
}

function journalTable(voucher: AccountingVoucher, words: string): PrintedTable {
  const table = textTable(
    [
      { title: 'Account', fill: true },
      { title: 'Debit', numeric: true },
      { title: 'Credit', numeric: true },
    ],
    voucher.entries.map(row => [
      // What is said of the whole voucher stands once, under the rows.
      [row.account_name, row.narration === voucher.narration ? '' : row.narration]
        .filter(Boolean)
        .join(' · '),
      money(row.debit),
      money(row.credit),
    ]),
  );
  const reference = labelled({
    'Their no.': voucher.external_reference,
    dated: day(voucher.external_reference_date),
  });
  // An empty description splits into one empty string, which also matches an empty narration. The
  // filter below drops such texts, so they leave no bare lines.
  const particulars = voucher.note_description.split('\n');
  // A note without a narration of its own has its first particular for one.
  const narration = particulars.includes(voucher.narration) ? '' : voucher.narration;
  const said = [reference, ...particulars, narration, words];
  return {
    titles: table.head,
    rows: [...table.rows, linesBlock(['']), ...said.filter(Boolean).map(text => textBlock(text))],
  };
}
