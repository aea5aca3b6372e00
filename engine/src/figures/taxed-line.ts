export interface TaxAmounts {
  cgst_amount: number;
  sgst_amount: number;
  igst_amount: number;
}

/** Where the taxes are posted to; none for tax that can't be claimed. */
export interface TaxAccounts {
  cgst_account: string | null;
  sgst_account: string | null;
  igst_account: string | null;
}

/** A line as it is stored, in paise. */
export interface TaxedLine extends TaxAmounts, TaxAccounts {
  line_type: 'ITEM' | 'ADD' | 'ADDG' | 'LESS';
  taxable_amount: number;
  net_amount: number;
}
