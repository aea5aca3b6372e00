/*
 * Turns three kinds of answer into the accounts that a ledger view is built from: the entries of
 * one account, the mixed entries of several, and the ledger of a part. All readers share the plain
 * fields of a posting, and send each balance, an amount with a credit flag, through signedBalance.
 * Two of them take the closing from totals in the answer, while readAccountLedger has to find
 * opening and closing among its entries. Nothing is kept from one call to the next.
 */
import type { AccountLedgerEntry } from '@zarvo/native-contract/books/reports/ledgers/account-ledger';
import type {
  BalancedEntry,
  LedgerEntry,
  LedgerTotals,
} from '@zarvo/native-contract/books/reports/ledgers/ledger-entry';
import type { MultiLedger } from '@zarvo/native-contract/books/reports/ledgers/multi-ledger';
import type { PartLedger } from '@zarvo/native-contract/books/reports/ledgers/part-ledgers';
import type { LedgerAccount, LedgerRow } from './ledger-view';

// Makes ledgers from the engine's answers. Their balances stand above zero in debit.

export function signedBalance(amount: number, isCredit: boolean): number {
  // The flag alone decides the sign, whatever sign the amount has: 250 and -250 both become -250
  // in credit.
  return isCredit ? -Math.abs(amount) : Math.abs(amount);
}

export function readAccountLedger(id: string, entries: readonly AccountLedgerEntry[]): LedgerAccount {
  // Gives undefined where no entry has the type, so that a missing balance can be told from one of
  // zero.
  const balanceOf = (type: string) => {
    const entry = entries.find(({ voucher_type }) => voucher_type === type);
    return entry && signedBalance(entry.running_total, entry.running_balance_is_credit);
  };
  // Without an OB entry the opening is 0, and without a CB entry the closing falls back on this
  // opening.
  const opening = balanceOf('OB') ?? 0;
  return {
    id,
    name: '',
    opening,
    postings: entries
      .filter(({ voucher_type }) => voucher_type !== 'OB' && voucher_type !== 'CB')
      .map(entry => ({
        id: entry.id,
        ...posting(id, entry),
        ref: entry.book_reference || entry.voucher_reference,
        debit: entry.is_credit ? 0 : entry.amount,
        credit: entry.is_credit ? entry.amount : 0,
        balance: signedBalance(entry.running_total, entry.running_balance_is_credit),
      })),
    closing: balanceOf('CB') ?? opening,
  };
}

export function readMultiLedger({ entries, accounts }: MultiLedger): LedgerAccount[] {
  // Every listed account starts with an empty list. An entry of an account that isn't listed finds
  // none and is dropped.
  const postings = new Map<string, LedgerRow[]>(accounts.map(({ account_id }) => [account_id, []]));
  // One counter serves all accounts, since their rows stand in one view: a document posted to two
  // accounts gives "p1" and "p1:2".
  const idOf = postingIds();
  for (const entry of entries) {
    const { account_id: account, voucher_number, voucher_reference } = entry;
    const id = idOf(entry);
    const ref = voucher_number || voucher_reference;
    postings.get(account)?.push({ id, ...balancedPosting(account, entry), ref });
  }
  return accounts.map(account => ({
    ...totalsOf(account),
    opening: signedBalance(account.opening_balance, account.opening_balance_is_credit),
    postings: postings.get(account.account_id) ?? [],
  }));
}

/** The ledger of a part, which shows no opening. Where there is one that counts, the running balance begins with it. */
export function readPartLedger(answer: PartLedger): LedgerAccount {
  const idOf = postingIds();
  return {
    ...totalsOf(answer),
    opening: null,
    postings: answer.entries.map(entry => ({
      id: idOf(entry),
      ...balancedPosting(answer.account_id, entry),
      ref: entry.invoice_no || entry.voucher_reference,
    })),
  };
}

/** Gives each posting an id by its document: so the cursor stays on its line while other tabs add some above it. */
function postingIds(): (entry: LedgerEntry) => string {
  // How often each document has come so far: p1, p2, p1 become "p1", "p2", "p1:2". Date and
  // narration stand in where an entry has neither id.
  const seen = new Map<string, number>();
  return ({ invoice_id, cash_book_id, date, narration }) => {
    const document = invoice_id || cash_book_id || `${date} ${narration}`;
    const times = (seen.get(document) ?? 0) + 1;
    seen.set(document, times);
    return times > 1 ? `${document}:${times}` : document;
  };
}

function totalsOf(totals: LedgerTotals): Pick<LedgerAccount, 'id' | 'name' | 'closing'> {
  const { account_id: id, account_name: name, closing_balance, closing_balance_is_credit } = totals;
  return { id, name, closing: signedBalance(closing_balance, closing_balance_is_credit) };
}

function balancedPosting(account: string, entry: BalancedEntry): Omit<LedgerRow, 'id' | 'ref'> {
  const { debit, credit, running_balance, running_balance_is_credit } = entry;
  const balance = signedBalance(running_balance, running_balance_is_credit);
  return { ...posting(account, entry), debit, credit, balance };
}

/**
 * The literal type of kind is needed for the result to fit a LedgerRow.
 */
function posting(account: string, entry: LedgerEntry) {
  return {
    kind: 'line',
    account,
    date: entry.date,
    type: entry.voucher_type,
    particulars: entry.particulars,
    narration: entry.narration,
    invoice: entry.invoice_id,
    posting: entry.cash_book_id,
  } as const;
}
