/*
 * Draws the header of a note: its type, book, number, dates, payment, party, tax split and the two
 * accounts it posts to. The field groups all read one NoteHeaderState and keep no state of their
 * own. Each change goes to a method of the sheet, and the result comes back as a new state.
 * Methods such as setDates, setPaymentMode and selectParty also move the fields that depend on the
 * one changed, whereas patch is used for a field that is set alone.
 */
import {
  carriesPartyNumber,
  DOC_NAMES,
  partyNumberLabel,
  paymentLabel,
  tradeChannelLabel,
} from '@zarvo/bill-model/document-types';
import { isReceivedNoteType, notePartySide } from '@zarvo/bill-model/note';
import { isPaidIntoAccount, type PaymentMode } from '@zarvo/native-contract/books/document-fields';
import type { NoteDocument, NoteDocumentType } from '@zarvo/native-contract/books/notes/notes';
import type { DocumentSeries } from '@zarvo/native-contract/books/vouchers/vouchers';
import { memo } from 'react';
import { BalanceFact, HALF_COLUMN, HeaderBand, HeaderNote, WHOLE_COLUMN } from '~/entry/header-band';
import { HeaderBreak, ReceivedDateField } from '~/entry/header-fields';
import { HeaderText } from '~/entry/header-text';
import { GstinField, StateField } from '~/entry/particulars';
import { Lookup } from '~/kit/choose/lookup';
import { DateInput } from '~/kit/fields/date-input/date-input';
import { Field } from '~/kit/fields/field';
import { SelectField } from '~/kit/fields/select';
import { ACCOUNTS_ADDED_IN, type AccountOption, accountLookupColumns } from '~/masters/account-lookup';
import { PlaceLookup } from '~/masters/place-lookup';
import { PARTY_LOOKUP_COLUMNS, PARTY_LOOKUP_WIDTH, type PartyOption } from '../bill-party';
import { BookFields, LONG_PART, SHORT_PART } from '../book-fields';
import type { BookLack } from '../missing-book';
import type { NoteType } from './note-books';
import { earliestNoteDue } from './note-changes';
import type { NoteSheet } from './note-sheet';

/**
 * NoteHeader is memoised on this one object, compared by reference. It has to be a new object when
 * a field changes, or the header shows old values, and the same object otherwise, or the header is
 * drawn for nothing.
 */
export interface NoteHeaderState {
  readonly sheet: NoteSheet;
  /** The number of the saved note under edit; absent for a new one. */
  readonly savedNumber: string | undefined;
  readonly note: NoteDocument;
  readonly typeId: string;
  readonly typeOptions: readonly NoteType[];
  readonly bookOptions: readonly DocumentSeries[];
  /**
   * Empty when nothing is lacking; TypeFields tests it against the empty string.
   */
  readonly lack: BookLack;
  readonly parties: readonly PartyOption[];
  /** The value of the party's option; empty for a typed party. */
  readonly partyValue: string;
  /** What the party owes, below zero for what it is owed; null when it isn't known. */
  readonly partyBalance: number | null;
  readonly accountOptions: readonly AccountOption[];
  /** The names of accounts by id. */
  readonly accountNames: ReadonlyMap<string, string>;
  readonly accountsLoading: boolean;
  readonly refreshLookups: (reason: 'open' | 'miss') => void;
}

/**
 * Keyed by the whole union of types, so a type added to the union doesn't compile until it has a
 * label here.
 */
const PARTY_LABELS: Readonly<Record<NoteDocumentType, string>> = {
  CNI: 'Issued to',
  DNI: 'Issued to',
  CNR: 'Received from',
  DNR: 'Received from',
  OPN: 'Supplier',
  OSL: 'Customer',
};
/**
 * Only the types whose date has a name of its own; the rest fall back to "Date".
 */
const DATE_LABELS: Readonly<Record<string, string>> = { OPN: 'Bill dt.', CNR: 'Note dt.', DNR: 'Note dt.' };
/** The ways to pay that new notes offer; a saved note keeps its own. */
const OFFERED_MODES: readonly PaymentMode[] = ['credit', 'cash'];
const ACCOUNT_PANEL_PX = 620;

/** What the note is, whom it is for and what it posts to. It isn't drawn again while lines are typed. */
export const NoteHeader = memo(function NoteHeader({ state }: { state: NoteHeaderState }) {
  const { savedNumber, note } = state;
  return (
    <HeaderBand
      label="Note details"
      terms={
        <>
          <TypeFields {...state} />
          <DateFields {...state} />
          <PaymentFields {...state} />
        </>
      }
    >
      <PartyFields {...state} />
      <HeaderBreak />
      <AccountFields {...state} />
      {savedNumber !== undefined && note.trade_channel && (
        <HeaderNote>Recorded sale type: {tradeChannelLabel(note.trade_channel)}.</HeaderNote>
      )}
    </HeaderBand>
  );
});

/**
 * Shows the type and book, and beside them a field for the number when it is typed by hand. A new
 * note and a saved one follow different rules: under edit only received types may change their
 * number. When the number is asked for, the book gives up part of its width so that both fit.
 */
function TypeFields(props: NoteHeaderState) {
  const { sheet, savedNumber, note, typeId, typeOptions, bookOptions, lack } = props;
  // Compared with undefined and not tested for truth, so a saved note whose number is empty still
  // counts as an edit.
  const edit = savedNumber !== undefined;
  const { invoice_type: type, invoice_number: number } = note;
  // An other sale keeps the number that the customer has on his paper.
  const asksNumber = edit ? isReceivedNoteType(type) : carriesPartyNumber(type);
  return (
    <>
      <BookFields
        document="note"
        edit={edit}
        types={typeOptions}
        typeId={typeId}
        typeName={DOC_NAMES[type] ?? type}
        isLacking={lack !== ''}
        // The type has a whole column, since only the end of its name tells whether the note is issued or received.
        typeWidth={WHOLE_COLUMN}
        onType={sheet.chooseType}
        onNoType={sheet.leaveTypeOpen}
        books={bookOptions}
        bookId={note.document_series}
        number={savedNumber ?? ''}
        bookWidth={asksNumber ? SHORT_PART : HALF_COLUMN}
        onBook={id => sheet.patch({ document_series: id })}
      />
      {asksNumber && (
        <HeaderText
          id="note-number"
          label={partyNumberLabel(type)}
          width={LONG_PART}
          value={number}
          onText={text => sheet.patch({ invoice_number: text })}
        />
      )}
    </>
  );
}

/**
 * The note's own date and the day of receipt go through setDates, because other dates move with
 * them: in the tests, the due date of a new note follows its date. The due date is patched alone,
 * so changing it moves nothing else. The day of receipt is asked only for received types, and it
 * may be absent from the note, hence the empty default.
 */
function DateFields({ sheet, note }: NoteHeaderState) {
  const { invoice_type: type, invoice_date, posting_date = '', due_date } = note;
  // Serves both as the minimum of the field and as the test for marking it invalid. The dates are
  // compared as text, which gives the right order for the year-month-day form: "2029-12-31" comes
  // before "2030-01-02". An empty due date isn't marked.
  const earliestDue = earliestNoteDue(note);
  return (
    <>
      <Field
        label={DATE_LABELS[type] ?? 'Date'}
        htmlFor="note-date"
        name={isReceivedNoteType(type) ? undefined : 'book_date'}
        width={HALF_COLUMN}
      >
        <DateInput
          required
          when="past"
          value={invoice_date}
          onChange={({ target }) => sheet.setDates({ invoice_date: target.value })}
        />
      </Field>
      {isReceivedNoteType(type) && (
        <ReceivedDateField
          id="note-received"
          width={HALF_COLUMN}
          value={posting_date}
          documentDate={invoice_date}
          onChange={date => sheet.setDates({ posting_date: date })}
        />
      )}
      <Field label="Due" htmlFor="note-due" width={HALF_COLUMN}>
        <DateInput
          min={earliestDue}
          aria-invalid={(due_date !== '' && due_date < earliestDue) || undefined}
          value={due_date}
          onChange={({ target }) => sheet.patch({ due_date: target.value })}
        />
      </Field>
    </>
  );
}

/**
 * Offers the ways to pay and, for those paid into an account, asks for that account too. The
 * sheet's own methods are used because the party's side of the posting changes with both: with
 * card chosen it stays empty until the settlement account is picked.
 */
function PaymentFields(props: NoteHeaderState) {
  const { sheet, note } = props;
  const { payment_mode: mode, settlement_account } = note;
  // A saved note paid by card gets credit, cash and card. Without the added mode the select would
  // have no option for the note's value.
  const modes = OFFERED_MODES.includes(mode) ? OFFERED_MODES : [...OFFERED_MODES, mode];
  return (
    <>
      <SelectField
        id="note-payment"
        label="Payment"
        fieldWidth={HALF_COLUMN}
        options={modes.map(value => ({ value, label: paymentLabel(value) }))}
        value={mode}
        onValueChange={sheet.setPaymentMode}
      />
      {isPaidIntoAccount(mode) && (
        <AccountField
          {...props}
          id="note-settlement"
          label="Paid into"
          name="Bank or clearing account"
          required
          value={settlement_account}
          onChange={sheet.setSettlement}
        />
      )}
    </>
  );
}

/**
 * Only an other sale may name a party without an account, so only there can the place, GSTIN and
 * state be typed. For the other types a saved account must be chosen, and those fields are
 * disabled. The balance is shown only for a party with an account. The tax select sits here
 * because choosing a party sets it; the user may change it afterwards.
 */
function PartyFields({ sheet, note, ...lookups }: NoteHeaderState) {
  const { invoice_type: type, party, payment_mode, is_igst } = note;
  // Decides both how the lookup behaves and whether the party's particulars are open.
  const isFree = type === 'OSL';
  const label = PARTY_LABELS[type];
  return (
    <>
      <Field label={label} htmlFor="note-party" width="26rem">
        <Lookup
          aria-label={label}
          aria-keyshortcuts="/ F2"
          options={lookups.parties}
          columns={PARTY_LOOKUP_COLUMNS}
          addedIn={ACCOUNTS_ADDED_IN}
          panelWidth={PARTY_LOOKUP_WIDTH}
          loading={lookups.accountsLoading}
          {...(isFree
            ? {
                onFreeText: sheet.typePartyName,
                // On credit Enter takes the best match: only a saved account can owe.
                suggestBest: payment_mode === 'credit',
                placeholder: 'Type a name, or pick a saved account',
              }
            : { mustChoose: true, placeholder: 'Type a saved account name (F2 lists all)' })}
          value={lookups.partyValue}
          label={party.name}
          onSelect={sheet.selectParty}
          onClear={sheet.clearParty}
          onRefresh={lookups.refreshLookups}
        />
      </Field>
      <Field label="Place" htmlFor="note-place" width="14rem">
        <PlaceLookup
          id="note-place"
          disabled={!isFree}
          value={party.place}
          onChange={place => sheet.patchParty({ place })}
        />
      </Field>
      <HeaderBreak />
      <GstinField
        id="note-gstin"
        disabled={!isFree}
        value={party.gstin}
        onText={gstin => sheet.patchParty({ gstin })}
      />
      <StateField
        id="note-state"
        disabled={!isFree}
        value={party.state_code}
        onText={state_code => sheet.patchParty({ state_code })}
      />
      {party.account_id && <BalanceFact ofParty label="A/c balance" amount={lookups.partyBalance} />}
      <SelectField
        id="note-gst"
        label="GST"
        fieldWidth="13rem"
        title="Set from the party's state; changing it works out every line's tax again"
        options={GST_OPTIONS}
        value={is_igst ? 'igst' : 'split'}
        onValueChange={choice => sheet.setIgst(choice === 'igst')}
      />
    </>
  );
}

/**
 * Stands below its use without harm, since it is read only when PartyFields renders, after the
 * module has loaded. The constant types narrow the values to the two literals.
 */
const GST_OPTIONS = [
  { value: 'split', label: 'CGST + SGST' },
  { value: 'igst', label: 'IGST' },
] as const;

/**
 * Draws the debit and the credit account. On the party's side the account is set by the sheet and
 * the field is closed, except when the note is paid in cash. For an issued credit note to ravi,
 * the credit side holds ravi on credit and the bank account after payment by card; in cash it
 * holds the type's cash account, which the user may change.
 */
function AccountFields(props: NoteHeaderState) {
  const { sheet, note } = props;
  const partySide = notePartySide(note.invoice_type);
  // The constant types keep each side as a literal key of the note, so that it can index the note
  // and name the field in the patch.
  const sides = [
    { side: 'debit_account', label: 'Debit a/c' },
    { side: 'credit_account', label: 'Credit a/c' },
  ] as const;
  return sides.map(({ side, label }) => {
    const follows = side === partySide && note.payment_mode !== 'cash';
    return (
      <AccountField
        {...props}
        key={side}
        id={`note-${side}`}
        label={label}
        name={label}
        disabled={follows}
        placeholder={follows ? 'Follows the party' : undefined}
        value={note[side]}
        onChange={id => sheet.patch({ [side]: id })}
      />
    );
  });
}

/**
 * Takes the lookup data under the same names as the header state, so that callers can spread their
 * props into it.
 */
interface AccountFieldProps
  extends Pick<NoteHeaderState, 'accountOptions' | 'accountNames' | 'accountsLoading' | 'refreshLookups'> {
  id: string;
  label: string;
  /** What a screen reader calls the field. */
  name: string;
  /**
   * The id of the account; empty when none is chosen.
   */
  value: string;
  onChange: (id: string) => void;
  required?: boolean;
  disabled?: boolean;
  /**
   * May be passed as undefined, which brings back the general prompt.
   */
  placeholder?: string | undefined;
}

/**
 * The one lookup behind the settlement, debit and credit accounts. It takes saved accounts only
 * and reports a cleared field as an empty id. The text shown is looked up by id, so an id whose
 * name isn't loaded shows as empty.
 */
function AccountField(props: AccountFieldProps) {
  const { id, label, name, value, onChange, required, disabled, placeholder } = props;
  return (
    <Field label={label} htmlFor={id} width="min(24rem, 100%)">
      <Lookup
        aria-label={name}
        required={required}
        disabled={disabled}
        options={props.accountOptions}
        columns={accountLookupColumns}
        addedIn={ACCOUNTS_ADDED_IN}
        panelWidth={ACCOUNT_PANEL_PX}
        loading={props.accountsLoading}
        mustChoose
        placeholder={placeholder ?? 'Type an account name (F2 lists all)'}
        value={value}
        label={props.accountNames.get(value) ?? ''}
        onSelect={option => onChange(option.value)}
        onClear={() => onChange('')}
        onRefresh={props.refreshLookups}
      />
    </Field>
  );
}
