/** One posting of a money book; what a document doesn't have is empty. */
export interface MoneyBookLine {
  date: string;
  /** The number of a bill or note. */
  invoice_no: string;
  /** The number of a voucher. */
  voucher_number: string;
  /** The party's own number where it has one. */
  voucher_reference: string;
  voucher_type: string;
  account_name: string;
  account_id: string;
  narration: string;
  voucher_id: string;
  invoice_id: string;
}

export interface OpeningBalance {
  opening_balance: number;
  opening_balance_is_credit: boolean;
}

export interface MoneyAccount extends OpeningBalance {
  account_id: string;
  account_name: string;
}
