/*
 * Draws the header fields of a bill from one BillHeaderState and sends each change back through
 * its callbacks. The fields declared here keep no value of their own: they show what the invoice
 * holds and are drawn again when a new state arrives. Changes that can move other values have
 * callbacks of their own, such as chooseType, setDates and setPaymentMode, while plain ones go
 * through patchInvoice. The document type decides which fields and labels appear.
 */
import { isInwardType } from '@zarvo/bill-model/bill-line';
import { paymentLabel, tradeChannelLabel } from '@zarvo/bill-model/document-types';
import { isPaidIntoAccount } from '@zarvo/native-contract/books/document-fields';
import { memo } from 'react';
import { flushSync } from 'react-dom';
import { HALF_COLUMN, HeaderBand, HeaderNote, WHOLE_COLUMN } from '~/entry/header-band';
import { DueDateField, HeaderBreak, ReceivedDateField } from '~/entry/header-fields';
import { HeaderText } from '~/entry/header-text';
import { useOtherDay } from '~/entry/old-date';
import { Checkbox } from '~/kit/fields/checkbox';
import { DateInput } from '~/kit/fields/date-input/date-input';
import { Field } from '~/kit/fields/field';
import { SelectField } from '~/kit/fields/select';
import { ReferenceOptionInput } from '~/masters/reference-option-input';
import { BookFields } from '../book-fields';
import type { BillHeaderState } from './bill';
import { earliestDueDate } from './header-changes';
import { PartyFields } from './party-fields';
import { ShipToFields } from './ship-to-fields';

/** The ways to pay that new bills offer; a saved bill keeps its own. */
const OFFERED_MODES = ['cash', 'credit'] as const;

/**
 * The memo below compares this one prop by identity. A header object that is rebuilt for every
 * typed line would defeat it, and one that is changed in place would not be drawn.
 */
interface BillHeaderProps {
  bill: BillHeaderState;
}

/** Who the bill is for, and on what terms. It isn't drawn again while lines are typed. */
export const BillHeader = memo(function BillHeader({ bill }: BillHeaderProps) {
  return (
    <HeaderBand
      label="Bill details"
      terms={
        <>
          <TypeFields bill={bill} />
          <DateFields bill={bill} />
          <PaymentFields bill={bill} />
        </>
      }
    >
      <PartyFields bill={bill} />
      <HeaderBreak />
      <TransportFields bill={bill} />
      {bill.shipTo && <ShipToFields bill={bill} />}
      <RecordedFacts bill={bill} />
    </HeaderBand>
  );
});

/**
 * Offers type and book for choice, unless the bill belongs to a multi-book sale.
 */
function TypeFields({ bill }: BillHeaderProps) {
  const { edit, docType, invoice, multiKey, typeOptions, typeName, bookOptions, lack } = bill;
  // The joined books are shown as plain text here, with no way to choose another type or book.
  if (multiKey) {
    return (
      <Field label="Books" width={WHOLE_COLUMN}>
        <strong>{multiKey}</strong>
      </Field>
    );
  }
  // Taking the type away empties the book in the same patch, so no book is left without its type.
  // Where the type has no name, its code, such as SIN, is shown instead.
  return (
    <BookFields
      document="bill"
      edit={edit}
      types={typeOptions}
      typeId={invoice.transaction_type}
      typeName={typeName || docType}
      isLacking={lack !== ''}
      onType={bill.chooseType}
      onNoType={() => bill.patchInvoice({ transaction_type: '', document_series: '' })}
      books={bookOptions}
      bookId={invoice.document_series}
      number={invoice.invoice_number}
      onBook={id => bill.patchInvoice({ document_series: id })}
    />
  );
}

/**
 * Labels by document type for the number that is typed on inward bills. A new inward type needs an
 * entry, because the fallback for a missing one is an empty label on a required field.
 */
const NUMBER_LABELS: Record<string, string> = { PIN: 'Supp. bill no.', SR: 'Return no.' };
const RETURN_NUMBER_HELP =
  "The number on the customer's own paper, such as his debit note. Where he has none, type the number of his bill: the shop's own number comes by itself.";
/**
 * Other types fall back to the plain label “Date”.
 */
const DATE_LABELS: Record<string, string> = { PIN: 'Bill dt.', SR: 'Ret. dt.' };

/**
 * Bill date and received date go through setDates, since one can move the other and the due date
 * with it. The due date is patched alone, with its earliest day worked out from the invoice and
 * the type.
 */
function DateFields({ bill: { edit, docType, invoice, patchInvoice, setDates } }: BillHeaderProps) {
  const { invoice_number, invoice_date, posting_date, due_date } = invoice;
  // Inward bills get two more fields, the typed number and the received date, and their date field
  // carries no book_date name.
  const inward = isInwardType(docType);
  // Called for every type although its note appears just on a new SIN, because React needs the
  // same hooks in the same order at each render.
  const otherDay = useOtherDay(invoice_date);
  return (
    <>
      {inward && (
        <HeaderText
          id="bill-number"
          label={NUMBER_LABELS[docType] ?? ''}
          width={WHOLE_COLUMN}
          required
          help={docType === 'SR' ? RETURN_NUMBER_HELP : undefined}
          value={invoice_number}
          onText={text => patchInvoice({ invoice_number: text })}
        />
      )}
      <Field
        label={DATE_LABELS[docType] ?? 'Date'}
        htmlFor="bill-date"
        name={inward ? undefined : 'book_date'}
        width={HALF_COLUMN}
        note={docType === 'SIN' && !edit ? otherDay : ''}
      >
        <DateInput
          required
          when="past"
          value={invoice_date}
          onChange={({ target }) => setDates({ invoice_date: target.value })}
        />
      </Field>
      {inward && (
        <ReceivedDateField
          id="bill-received"
          width={HALF_COLUMN}
          value={posting_date}
          documentDate={invoice_date}
          onChange={date => setDates({ posting_date: date })}
        />
      )}
      <DueDateField
        id="bill-due"
        width={HALF_COLUMN}
        value={due_date}
        earliest={earliestDueDate(invoice, docType)}
        onChange={date => patchInvoice({ due_date: date })}
      />
    </>
  );
}

/**
 * Choosing the mode goes through setPaymentMode rather than a patch, as the mode also bears on who
 * the party may be.
 */
function PaymentFields({ bill: { invoice, parties, setPaymentMode, patchInvoice } }: BillHeaderProps) {
  const { payment_mode: mode, settlement_account } = invoice;
  const isSettled = isPaidIntoAccount(mode);
  // A mode that is paid into an account is added as a third option, so that the select can show
  // it. The list follows the current mode: once cash or credit is chosen, the third option and the
  // “Paid into” field are gone.
  const modes = isSettled ? [...OFFERED_MODES, mode] : OFFERED_MODES;
  return (
    <>
      <SelectField
        id="bill-payment"
        label="Payment"
        fieldWidth={HALF_COLUMN}
        options={modes.map(value => ({ value, label: paymentLabel(value) }))}
        value={mode}
        onValueChange={setPaymentMode}
      />
      {isSettled && (
        <SelectField
          id="bill-settlement"
          label="Paid into"
          fieldWidth={WHOLE_COLUMN}
          required
          options={[{ value: '', label: 'Choose account' }, ...accountChoices(parties)]}
          value={settlement_account}
          onValueChange={id => patchInvoice({ settlement_account: id })}
        />
      )}
    </>
  );
}

/** The accounts to choose from, each once, however many addresses it has. */
function accountChoices(parties: BillHeaderState['parties']) {
  // The first label of an account wins and a Map keeps the order of insertion, so the options stay
  // in the order of the parties. An account listed with two addresses gives one option, labelled
  // as its first entry.
  const labels = new Map<string, string>();
  for (const { account, label } of parties) if (!labels.has(account.id)) labels.set(account.id, label);
  return Array.from(labels, ([value, label]) => ({ value, label }));
}

function TransportFields({ bill: { invoice, shipTo, patchInvoice, setShipTo } }: BillHeaderProps) {
  // Turning the box on also moves the focus to the first name to type; turning it off leaves the
  // focus where it is.
  const change = (isOn: boolean) => {
    // React would otherwise draw the ship-to fields after this handler, and the lookup in the next
    // line would find no element and quietly skip the focus. The id there has to match the one in
    // the ship-to fields.
    flushSync(() => setShipTo(isOn));
    if (isOn) document.getElementById('bill-ship-name')?.focus();
  };
  return (
    <>
      <HeaderText
        form="capitals"
        id="bill-vehicle"
        label="Vehicle"
        width="8.75rem"
        value={invoice.vehicle_number}
        onText={text => patchInvoice({ vehicle_number: text })}
      />
      <Field label="Transport" htmlFor="bill-transport" width="clamp(12rem, 30%, 17rem)">
        <ReferenceOptionInput
          kind="transport_name"
          value={invoice.transport}
          onValueChange={transport => patchInvoice({ transport })}
        />
      </Field>
      <span data-enter-skip="">
        <Checkbox label="Ship to another" checked={shipTo} onCheckedChange={change} />
      </span>
    </>
  );
}

/** What the books recorded with the bill, and this screen doesn't change. */
function RecordedFacts({ bill: { edit, invoice } }: BillHeaderProps) {
  const { broker_account, trade_channel } = invoice;
  // Tied to an edit, so a new bill says nothing of its sale type, while a broker account is
  // mentioned on both.
  const isChannel = edit && trade_channel;
  // Leaves out the whole note rather than drawing an empty one.
  if (!broker_account && !isChannel) return null;
  return (
    <HeaderNote>
      {broker_account && 'Recorded broker account kept. '}
      {isChannel && `Recorded sale type: ${tradeChannelLabel(trade_channel)}.`}
    </HeaderNote>
  );
}
