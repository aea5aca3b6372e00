/*
 * Draws the header of a note outside GST: its type, book, series and dates on one side, then the
 * party, the posting account, the amount and the narration. The draft keeps journal rows, not
 * these fields, so they are split into party, account and amount for display. Changes go back
 * through `changeNote`, which takes just the part that changed. Whether the note is received or
 * issued decides the wording and which dates are asked for.
 */
import {
  financialNoteNames,
  isReceivedNote,
  noteTypePair,
  splitNoteLines,
} from '@zarvo/bill-model/financial-note';
import { emptyJournalEntry } from '@zarvo/bill-model/voucher';
import type { NoteType } from '@zarvo/native-contract/books/notes/notes';
import type { JournalEntry } from '@zarvo/native-contract/books/vouchers/vouchers';
import { capitalised } from '@zarvo/values/format';
import { BalanceFact, HALF_COLUMN, HeaderBand, WHOLE_COLUMN } from '~/entry/header-band';
import { HeaderBreak, ReceivedDateField } from '~/entry/header-fields';
import { HeaderText } from '~/entry/header-text';
import { NumberCell } from '~/entry/number-cell';
import { Lookup } from '~/kit/choose/lookup';
import { DateInput } from '~/kit/fields/date-input/date-input';
import { Field } from '~/kit/fields/field';
import { SelectField } from '~/kit/fields/select';
import { ACCOUNTS_ADDED_IN, accountLookupColumns } from '~/masters/account-lookup';
import { SuggestionInput } from '~/masters/suggestion-input';
import { BookField, SeriesField } from './book-fields';
import { noteNarration } from './send-voucher';
import { missingChoice } from './use-first-choice';
import type { VoucherHeaderState } from './use-voucher';
import { entriesOf, type VoucherDraftValue } from './voucher-draft-value';

const ACCOUNT_PANEL_PX = 640;

interface NoteHeaderProps {
  entry: VoucherHeaderState;
  /**
   * Passed separately from the draft; it decides how the rows are split into party and account.
   */
  noteType: NoteType;
  value: VoucherDraftValue;
}

/** The header of a note outside GST: the party, the account that it is posted to, and the amount. */
export function NoteHeader({ entry, noteType, value }: NoteHeaderProps) {
  // The focus begins in one place: at the party on an edit, otherwise at the note type, unless a
  // first choice is still missing, when neither field claims it.
  const { edit, sheet } = entry;
  const { party, account, amount } = splitNoteLines(noteType, entriesOf(value));
  // Only the types paired with the present one are offered, and a saved note can't change its type
  // because the select is disabled on an edit.
  const types = noteTypePair(noteType).map(type => ({ value: type, label: noteTitle(type) }));
  return (
    <HeaderBand
      label="Note details"
      terms={
        <>
          <SelectField
            id="note-type"
            label="Note"
            fieldWidth={WHOLE_COLUMN}
            data-autofocus={edit || missingChoice(entry) ? undefined : ''}
            disabled={edit}
            options={types}
            value={noteType}
            onValueChange={sheet.setNoteType}
          />
          <BookField entry={entry} label="Book" width={WHOLE_COLUMN} />
          <SeriesField entry={entry} width={HALF_COLUMN} />
          <NoteDates entry={entry} noteType={noteType} />
        </>
      }
    >
      <NoteAccount
        entry={entry}
        id="note-party"
        name="Party"
        label={isReceivedNote(noteType) ? 'Received from' : 'Issued to'}
        placeholder="Type the party's account (F2 lists all)"
        isStart={edit}
        row={party}
        onChange={changed => sheet.changeNote({ party: changed })}
      />
      <HeaderBreak />
      <NoteAccount
        entry={entry}
        id="note-account"
        name="Note account"
        label={noteType.startsWith('C') ? 'Cr. note a/c' : 'Dr. note a/c'}
        placeholder="Discount, incentive… (F2 lists all)"
        row={account}
        onChange={changed => sheet.changeNote({ account: changed })}
      />
      <HeaderBreak />
      <Field label="Amount" htmlFor="note-amount" width="14rem">
        <NumberCell
          id="note-amount"
          label="Note amount"
          inField
          value={amount}
          onValue={typed => sheet.changeNote({ amount: typed })}
        />
      </Field>
      <Field label="Narration" htmlFor="note-narration" width="30rem">
        <SuggestionInput
          kind="narration"
          placeholder="First line of particulars when left empty"
          value={noteNarration(value)}
          onValueChange={sheet.setNoteNarration}
        />
      </Field>
    </HeaderBand>
  );
}

/** The title of a note, such as "Credit note issued". */
export function noteTitle(type: string): string {
  // A type without a name in the table is shown by its own code.
  return capitalised(financialNoteNames[type] ?? type);
}

function NoteDates({ entry, noteType }: Pick<NoteHeaderProps, 'entry' | 'noteType'>) {
  const { voucher, sheet } = entry;
  // The defaults give the inputs an empty string where the voucher has no reference or date yet.
  const {
    transaction_date: date,
    external_reference = '',
    external_reference_date: partyDate = '',
  } = voucher;
  // Both branches change the same voucher date, so switching between an issued and a received note
  // keeps it.
  const changeDate = (transaction_date: string) => sheet.patch({ transaction_date });
  // An issued note needs one date only. A received one also has the party's number and date beside
  // the day it was received.
  if (!isReceivedNote(noteType)) {
    return (
      <Field label="Date" htmlFor="transactionDate" name="book_date" width={HALF_COLUMN}>
        <DateInput required when="past" value={date} onChange={({ target }) => changeDate(target.value)} />
      </Field>
    );
  }
  // The party's date may not be later than the voucher's. The two are compared as text, which
  // works for year-first dates; an empty party date is never greater, so it isn't marked. False
  // becomes undefined to leave the attribute out.
  return (
    <>
      <HeaderText
        id="note-party-number"
        label="Their note no."
        width={WHOLE_COLUMN}
        form="capitals"
        maxLength={30}
        required
        value={external_reference}
        onText={text => sheet.patch({ external_reference: text })}
      />
      <Field label="Note dt." htmlFor="note-party-date" width={HALF_COLUMN}>
        <DateInput
          max={date}
          aria-invalid={partyDate > date || undefined}
          value={partyDate}
          onChange={({ target }) => sheet.patch({ external_reference_date: target.value })}
        />
      </Field>
      <ReceivedDateField
        id="transactionDate"
        width={HALF_COLUMN}
        value={date}
        documentDate={partyDate || undefined}
        onChange={changeDate}
      />
    </>
  );
}

interface NoteAccountProps {
  entry: VoucherHeaderState;
  id: string;
  name: string;
  label: string;
  placeholder: string;
  /**
   * The whole journal entry, not just the account, so that a change can carry over the fields this
   * control doesn't show.
   */
  row: JournalEntry;
  /** The entry begins at this field. */
  isStart?: boolean;
  /**
   * Receives a complete replacement for the row, never a part of it.
   */
  onChange: (row: JournalEntry) => void;
}

/**
 * Serves both the party and the posting account. Choosing an account keeps the rest of the row but
 * empties the subaccount, which belonged to the former account. Clearing starts from an empty
 * entry and keeps the narration alone.
 */
function NoteAccount(props: NoteAccountProps) {
  const { entry, id, name, label, placeholder, row, isStart, onChange } = props;
  // May be undefined for an account outside the map; the name stored in the row is shown then, or
  // else its id.
  const chosen = entry.accountsById.get(row.account);
  // The id doubles as the switch between party and other accounts: it picks the options and the
  // form of the balance. Renaming it in the header alone would offer the wrong list.
  const ofParty = id === 'note-party';
  return (
    <>
      <Field label={label} htmlFor={id} width="30rem">
        <Lookup
          data-autofocus={isStart ? '' : undefined}
          aria-label={name}
          mustChoose
          placeholder={placeholder}
          options={ofParty ? entry.partyOptions : entry.accountOptions}
          columns={accountLookupColumns}
          addedIn={ACCOUNTS_ADDED_IN}
          panelWidth={ACCOUNT_PANEL_PX}
          loading={entry.accountsLoading}
          value={row.account}
          label={chosen?.label || row.name || row.account}
          onSelect={({ value, label: text }) =>
            onChange({ ...row, account: value, name: text, subaccount: '', subaccount_name: '' })
          }
          onClear={() => onChange({ ...emptyJournalEntry(), narration: row.narration })}
          onRefresh={entry.refreshLookups}
        />
      </Field>
      {row.account && <BalanceFact ofParty={ofParty} amount={chosen?.balance ?? null} />}
    </>
  );
}
