/*
 * Draws the screen of one bill and leaves its working state to useBill. The draft host calls back
 * with a context and a round key, and the key decides when the form starts afresh. The form hands
 * parts of one bill state to the frame, header, lines, totals and controls, and their callbacks
 * lead back into that same state. Title, number and tax tags are worked out from it at each
 * render, so they can't fall out of step with what is typed.
 */
import { BILL_WORDS, isEmptyLine, isInwardType } from '@zarvo/bill-model/bill-line';
import type { SavedInvoice } from '@zarvo/native-contract/books/documents/saved-invoice';
import { useState } from 'react';
import type { EntryDraftContext } from '~/entry/draft-context';
import { EntryDraftHost } from '~/entry/draft-host';
import { EntryFrame } from '~/entry/entry-frame';
import { DocTag } from '~/kit/document/doc-section';
import { buyerNotices } from '../buyer-notices';
import { MissingBillBook } from '../missing-book';
import type { BillDirection } from './bill-books';
import { BillControls } from './bill-controls';
import { isBillDraftValue } from './bill-draft-value';
import { BillHeader } from './bill-header';
import { BillHelp } from './bill-help';
import { BillTotalsBand } from './bill-totals-band';
import { EntryLines } from './entry-lines';
import { type BillEntryState, useBill } from './use-bill';

interface BillEntryProps {
  direction: BillDirection;
  /** The saved bill that is changed. */
  saved?: SavedInvoice;
  /** The key that joins the books of a multi-book sale. */
  multiKey?: string;
}

/** Where a bill is typed: a new one, or a saved one that is changed. */
export function BillEntry({ saved, ...bill }: BillEntryProps) {
  // A changed round key makes React drop the form with all its state and mount a new one, so
  // nothing typed in one round is carried into the next by a hook.
  return (
    <EntryDraftHost family="bill" document={saved?.id} valid={isBillDraftValue}>
      {(context, roundKey) => <BillForm key={roundKey} {...bill} saved={saved} context={context} />}
    </EntryDraftHost>
  );
}

interface BillFormProps {
  direction: BillDirection;
  /**
   * Must be passed even when it is undefined: leaving it out is a type error, not a silent switch
   * to a new bill.
   */
  saved: SavedInvoice | undefined;
  multiKey?: string;
  context: EntryDraftContext;
}

/**
 * The empty default of multiKey stands for a bill without joined books; an undefined key would get
 * past the string checks further down.
 */
function BillForm({ direction, saved, multiKey = '', context }: BillFormProps) {
  // The edit goes on from the saved bill as it was when the edit began, whatever others do to it meanwhile.
  const [before] = useState(saved);
  // Reads the kept bill, as the number for the controls does. With the live prop here, a refetched
  // bill would become the base of an edit that is half done.
  const bill = useBill({ direction, saved: before, multiKey, context });
  // The frame takes its notices as lists, so a single date warning is wrapped and an empty one
  // becomes an empty list. The controls count the bill as typed once it was touched or as soon as
  // one line isn't empty, wherever that line came from.
  return (
    <EntryFrame
      saving={bill}
      loading={bill.loading}
      loadError={bill.loadError}
      markTouched={bill.markTouched}
      edited={bill.edit}
      title={titleOf(bill)}
      number={numberOf(bill)}
      help={<BillHelp docType={bill.header.docType} />}
      tags={<TaxTags {...bill.grid.tax} />}
      notices={{
        'Items this bill does not sell': bill.strayWarnings,
        'The date of this bill': bill.oldDate ? [bill.oldDate] : [],
        'The number of this bill': bill.numberWarnings,
        'The buyer of this bill': buyerNotices(
          bill.header.docType,
          bill.header.invoice.party,
          bill.grid.totals.net,
        ),
      }}
      totals={<BillTotalsBand totals={bill.grid.totals} tax={bill.grid.tax} />}
      controls={
        <BillControls
          edit={bill.edit}
          submitting={bill.submitting}
          submit={bill.submit}
          canPrint={bill.canPrint}
          keeping={bill.keeping}
          number={before?.invoice_number ?? ''}
          isTyped={bill.touched || bill.grid.lines.some(line => !isEmptyLine(line))}
          isDraft={context.loaded !== undefined}
        />
      }
    >
      <BillHeader bill={bill.header} />
      <MissingBillBook lack={bill.header.lack} />
      <EntryLines bill={bill} />
    </EntryFrame>
  );
}

/**
 * An empty key adds nothing to the title of a new bill, because the && yields the empty string
 * itself. A key of AB adds “ — AB”.
 */
function titleOf({ edit, header: { docType, invoice, multiKey } }: BillEntryState): string {
  return edit
    ? `Edit ${BILL_WORDS[docType]} ${invoice.invoice_number}`
    : `New ${BILL_WORDS[docType]}${multiKey && ` — ${multiKey}`}`;
}

/**
 * The edit is asked about first, so a saved inward bill shows its number too, although a new one
 * shows none.
 */
function numberOf({ edit, book, header: { docType, invoice } }: BillEntryState) {
  if (edit) return { text: invoice.invoice_number, meaning: 'Bill number' };
  // A new inward bill has its number typed in the header, and without a book there is no series to
  // build one from.
  if (isInwardType(docType) || !book) return undefined;
  // The book's current number is used as it stands, with nothing added: series S- and number 12
  // show S-12.
  return { text: `${book.series}${book.current_number}`, meaning: 'Next bill number' };
}

/**
 * Registration decides two tags together, as it also decides whether rates include GST. The split
 * into IGST or CGST and SGST is independent of it.
 */
function TaxTags({ hasGstin, isIgst }: BillEntryState['grid']['tax']) {
  return (
    <>
      <DocTag tone={hasGstin ? 'primary' : 'muted'}>{hasGstin ? 'Registered' : 'Unregistered'}</DocTag>
      <DocTag>{hasGstin ? 'Rates before GST' : 'Rates include GST'}</DocTag>
      <DocTag>{isIgst ? 'IGST · other state' : 'CGST + SGST'}</DocTag>
    </>
  );
}
