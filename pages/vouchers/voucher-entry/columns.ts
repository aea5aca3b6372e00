/*
 * Chooses the columns for the rows of a voucher entry by its kind. A journal gets a debit and a
 * credit; the other kinds get a single amount, with the cheque columns when asked for.
 */
import type { VoucherKind } from '@zarvo/bill-model/voucher';
import type { EntryColumn } from '~/entry/column-fit';

const ACCOUNT_TITLES: Readonly<Record<VoucherKind, string>> = {
  receipt: 'Received from',
  payment: 'Paid to',
  journal: 'Account',
  note: 'Account',
};

/**
 * The columns of the rows. Those for cheques are there as soon as a row carries one, in whatever mode the voucher is
 * now.
 */
export function voucherColumns(kind: VoucherKind, hasCheques: boolean): EntryColumn[] {
  const isJournal = kind === 'journal';
  const account = { key: 'account', title: ACCOUNT_TITLES[kind], width: 'minmax(12rem, 1.4fr)' };
  const narration = {
    key: 'narration',
    title: 'Narration',
    width: 'minmax(10rem, 1fr)',
    phoneLate: true,
    help: isJournal ? 'A new row starts with the narration of the row above.' : undefined,
  };
  // A journal returns here, so `hasCheques` has no effect on it.
  if (isJournal) {
    // The hint stands on the debit alone, though the balancing amount concerns the entry as a
    // whole.
    const help = 'A new row starts with the amount that balances the entry.';
    return [
      account,
      narration,
      { key: 'debit', title: 'Debit', width: '8rem', numeric: true, help },
      { key: 'credit', title: 'Credit', width: '8rem', numeric: true },
    ];
  }
  const title = kind === 'payment' ? 'Paid' : 'Received';
  const cheques = [
    {
      key: 'cheque',
      title: 'Chq./UTR no.',
      width: '8rem',
      help: 'Cheque number, or the transfer type (NEFT, RTGS, IMPS, UPI)',
    },
    { key: 'chequeDate', title: 'Chq. date', width: '8rem' },
  ];
  // The cheque columns go last, so the ones before them keep their order when a first cheque
  // appears.
  return [
    account,
    narration,
    { key: 'amount', title, width: '8.5rem', numeric: true },
    ...(hasCheques ? cheques : []),
  ];
}
