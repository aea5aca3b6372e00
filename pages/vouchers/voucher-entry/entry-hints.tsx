/*
 * Draws the line of help below the entry, for voucher rows and for notes. Both hints look up the
 * account in the header's map and ask the entry for the balance that would follow. Until an
 * account is chosen they say what to type instead. Nothing is changed here: the text follows from
 * the entry state that is passed in.
 */
import { isPartyCreditNote, splitNoteLines } from '@zarvo/bill-model/financial-note';
import type { NoteType } from '@zarvo/native-contract/books/notes/notes';
import { Fact, LineBar } from '~/entry/line-bar';
import { formatAccountBalance } from '~/masters/account-rules';
import { useTouchMode } from '~/runtime/appearance/input-mode';
import type { VoucherEntryState } from './use-voucher';
import { entriesOf } from './voucher-draft-value';

interface RowHintProps {
  entry: VoucherEntryState;
  /** The key of the row under the focus. */
  active: string;
}

/** What is known of the account on the row, or what to type there. */
export function RowHint({ entry, active }: RowHintProps) {
  const { header, value, balanceAfter } = entry;
  const touch = useTouchMode();
  // A key that matches no row gives undefined, which is treated like a row without an account: the
  // typing hint shows.
  const row = value.rows.find(({ key }) => key === active)?.entry;
  if (!row?.account) return <LineBar>{typingHint(entry, touch)}</LineBar>;
  const account = header.accountsById.get(row.account);
  // Shown for a row without an id only, and only when it differs from the present balance, so a
  // row that has no effect yet doesn't repeat the same figure.
  const after = balanceAfter(row.account);
  return (
    <LineBar>
      <b>{account?.label || row.name || row.account}</b>
      {account?.description && <Fact>{account.description}</Fact>}
      <Fact label="A/c balance">{formatAccountBalance(account?.balance)}</Fact>
      {!row.id && after !== null && after !== account?.balance && (
        <Fact label="After this entry">{formatAccountBalance(after)}</Fact>
      )}
      {row.company_name && <Fact label="Recorded manufacturer">{row.company_name}</Fact>}
      {row.subaccount && <Fact label="Recorded subaccount">{row.subaccount_name || row.subaccount}</Fact>}
    </LineBar>
  );
}

/**
 * Journals return first because the payment mode matters to receipts and payments alone. For
 * those, Bank adds the cheque or UTR to the sentence.
 */
function typingHint({ header: { kind, voucher } }: VoucherEntryState, touch: boolean): string {
  if (kind === 'journal') {
    return touch
      ? 'Choose an account, then type the narration and the debit or credit.'
      : 'Type an account; Enter moves to narration, debit and credit. A new row starts with the narration above and the amount that balances the entry.';
  }
  const who = kind === 'payment' ? 'who was paid' : 'who paid';
  const cheque = voucher.payment_mode === 'Bank' ? ', then the cheque or UTR' : '';
  return touch
    ? `Choose ${who}, then type the narration and amount${cheque}.`
    : `Type ${who}; Enter moves to narration and amount${cheque}. Each row is saved as its own ${kind}.`;
}

export function NoteHint({ entry, noteType }: { entry: VoucherEntryState; noteType: NoteType }) {
  const { header, value, balanceAfter } = entry;
  // The party and the amount come out of the journal rows, so the hint follows each change of the
  // draft.
  const { party, amount } = splitNoteLines(noteType, entriesOf(value));
  if (!party.account) {
    return (
      <LineBar>
        Choose the note, the party and the account it is posted to (a discount or incentive account), type the
        amount, then the particulars to print.
      </LineBar>
    );
  }
  const account = header.accountsById.get(party.account);
  // Left out while editing, when it is null, or while the amount is 0.
  const after = balanceAfter(party.account);
  return (
    <LineBar>
      <b>{account?.label || party.name || party.account}</b>
      <Fact label="A/c balance">{formatAccountBalance(account?.balance)}</Fact>
      {!header.edit && after !== null && amount > 0 && (
        <Fact label="After this note">{formatAccountBalance(after)}</Fact>
      )}
      <Fact>{isPartyCreditNote(noteType) ? 'Credits' : 'Debits'} the party; not in GST returns</Fact>
    </LineBar>
  );
}
