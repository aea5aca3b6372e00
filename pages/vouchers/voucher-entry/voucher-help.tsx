/*
 * Builds the help text of the voucher entry screen. The kind picks the first paragraph, from two
 * fixed texts or from moneyHelp, which words one text for both receipts and payments. The second
 * paragraph explains the keys, leaving out the row keys for a note, and links to the list of saved
 * vouchers filtered by type and adjustment.
 */
import { Link } from '@tanstack/react-router';
import { voucherListTypes } from '@zarvo/bill-model/voucher-summary';
import { memo } from 'react';
import { KeyName } from '~/entry/key-name';
import { ContextHelp } from '~/kit/fields/context-help';
import type { VoucherHeaderState } from './use-voucher';

type VoucherHelpProps = Pick<VoucherHeaderState, 'kind'> & { type: string; adjustment: string };

/**
 * The props are plain strings, so memo's shallow comparison spares this text a new render while
 * amounts and names are typed.
 */
export const VoucherHelp = memo(function VoucherHelp({ kind, type, adjustment }: VoucherHelpProps) {
  const isNote = kind === 'note';
  return (
    <ContextHelp label="Voucher entry help">
      <p>{isNote ? NOTE : kind === 'journal' ? JOURNAL : moneyHelp(kind, type)}</p>
      <p>
        Enter and the arrow keys move between fields; Escape stops editing a field so the arrows move again,
        and End puts the cursor in its text. Shift+Tab or Up from the first row reaches the header. F2 lists
        every account. <KeyName job="save" /> saves, <KeyName job="print" /> saves and prints the{' '}
        {isNote ? (
          'note slip'
        ) : (
          <>
            slips, <KeyName job="new" /> goes to the blank row and <KeyName job="delete" /> removes a row
          </>
        )}
        . <KeyName job="hold" /> holds the entry in Drafts and starts a fresh one, and{' '}
        <KeyName job="drafts" /> switches to another draft. An unfinished entry is kept in Drafts (1 Z) anyway
        when you leave it. <KeyName job="clear" /> clears the entry instead (it asks first), and it leaves
        Drafts. <KeyName job="help" /> lists every key.{' '}
        <Link
          to="/transactions/accounting/vouchers"
          search={{ voucher_type: voucherListTypes(type, adjustment) }}
        >
          {isNote ? 'Saved notes' : 'Saved vouchers'}
        </Link>
      </p>
    </ContextHelp>
  );
});

/**
 * This text repeats rules that are kept elsewhere, such as the nine lines of particulars and the
 * account offered from the latest note; it has to change along with them.
 */
const NOTE =
  "A commercial credit or debit note outside GST: a scheme credit, payment incentive or quantity discount, issued to a party or received from one. Choose issued or received, the party and the account the note is posted to (the latest note's account is offered), the amount and up to nine lines of particulars, which print on the note slip. A received note takes the party's note number and date; Recd. is the day it came, which the books take it on. The note posts the party against the note account and is kept out of GSTR-1, GSTR-2 and GSTR-3B. A note that corrects the value or GST of a supply is a GST note (Transactions H or I).";
/**
 * The proposal comes from chooseAccount in the sheet: with 100.10 debit and 30.20 credit above, a
 * new row gets 69.90 credit.
 */
const JOURNAL =
  'Each row is an account with a debit or a credit; the entry saves only when they balance. Choosing an account on a new row fills in the amount that balances the entry and the narration of the row above; type over either.';

function moneyHelp(kind: string, type: string): string {
  // A payment reads "Type who was paid", a receipt "Type who paid".
  const who = kind === 'payment' ? 'was paid' : 'paid';
  // The first letter of the transaction type tells the money side: "BR" gives bank, "CR" gives
  // cash.
  const account = type.startsWith('B') ? 'bank' : 'cash';
  return `The screen starts on the first row (on the series first when there are several and none is chosen). Type who ${who}, the narration (a bank UTR, for example) and the amount. Each row is saved as its own ${kind} against the ${account} account in the header; the header stays as it is for the next one. For a bank ${kind}, set Mode to Bank and write the cheque number or the transfer type (NEFT, RTGS, UPI).`;
}
