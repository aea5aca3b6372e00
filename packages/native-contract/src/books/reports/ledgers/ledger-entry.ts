/** A posting as all ledgers tell it. */
export interface LedgerEntry {
  date: string;
  /** The code of the document: a bill's, a note's or a voucher's. */
  voucher_type: string;
  /** The party's own number where it has one. */
  voucher_reference: string;
  /** The account on the other side; of several the first and how many more. */
  particulars: string;
  narration: string;
  /** The bill or note behind it, or else the posting of its voucher. */
  invoice_id: string;
  cash_book_id: string;
}

/** One that has its amount on its side, with the balance after it beside it. */
export interface BalancedEntry extends LedgerEntry {
  debit: number;
  credit: number;
  running_balance: number;
  running_balance_is_credit: boolean;
}

/** What a ledger comes to in a period. */
export interface LedgerTotals {
  account_id: string;
  account_name: string;
  opening_balance: number;
  opening_balance_is_credit: boolean;
  /** Of the period's postings, without the opening. */
  total_debit: number;
  total_credit: number;
  closing_balance: number;
  closing_balance_is_credit: boolean;
}
