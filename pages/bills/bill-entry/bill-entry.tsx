import { BILL_WORDS, isBlankLine, isInwardType } from '@zarvo/bill-model/bill-line';
import type { SavedInvoice } from '@zarvo/native-contract/books/documents/saved-invoice';
import { type FormEvent, type KeyboardEvent, useEffect, useState } from 'react';
import type { EntryDraftContext } from '~/entry/draft-context';
import { EntryDraftHost } from '~/entry/draft-host';
import { useKeysAhead } from '~/entry/keys-ahead';
import { DocTag } from '~/kit/document/doc-section';
import { handleFormKeyDown } from '~/kit/keyboard/enter-navigation';
import { focusedElement } from '~/kit/keyboard/focus-context';
import { focusMainStart } from '~/kit/keyboard/screen-start';
import { WorkbenchHeader } from '~/kit/screen/workbench-header';
import { errorMessage } from '~/runtime/books/api-error';
import { PageTitle } from '~/runtime/page-title';
import type { BillDirection } from './bill-books';
import { isBillDraftValue } from './bill-draft-value';
import styles from './bill-entry.module.css';
import { BillHeader } from './bill-header';
import { BillTotalsBand } from './bill-totals-band';
import { EntryControls } from './entry-controls';
import { EntryHelp } from './entry-help';
import { EntryLines } from './entry-lines';
import { type BillEntryState, useBill } from './use-bill';

interface BillEntryProps {
  direction: BillDirection;
  /** The saved bill that is changed. */
  saved?: SavedInvoice;
  /** Joins the books of a multi-book sale. */
  multiKey?: string;
}

/** Where a bill is typed: a new one, or a saved one that is changed. */
export function BillEntry({ saved, ...bill }: BillEntryProps) {
  return (
    <EntryDraftHost family="bill" document={saved?.id} valid={isBillDraftValue}>
      {(context, roundKey) => <BillForm key={roundKey} {...bill} saved={saved} context={context} />}
    </EntryDraftHost>
  );
}

interface BillFormProps {
  direction: BillDirection;
  saved: SavedInvoice | undefined;
  multiKey?: string;
  context: EntryDraftContext;
}

function BillForm({ direction, saved, multiKey = '', context }: BillFormProps) {
  // What others do to the saved bill meanwhile must not change what the edit began from.
  const [before] = useState(saved);
  const bill = useBill({ direction, saved: before, multiKey, context });
  const { submitting, submit, markTouched } = bill;
  useEffect(() => {
    // The bill before this one was saved or put aside.
    if (!focusedElement()) focusMainStart();
  }, []);
  useKeysAhead(!bill.loading);
  if (bill.loadError) {
    return (
      <p role="alert" className={styles.failure}>
        {errorMessage(bill.loadError)}
      </p>
    );
  }
  const save = (event: FormEvent) => {
    event.preventDefault();
    void submit();
  };
  const pressKey = (event: KeyboardEvent<HTMLFormElement>) => {
    if (!event.defaultPrevented) handleFormKeyDown(event);
  };
  return (
    <form
      autoComplete="off"
      // The books' own checks say more than the browser's.
      noValidate
      aria-busy={submitting}
      className={styles.entry}
      onSubmit={save}
      onInputCapture={markTouched}
      onKeyDown={pressKey}
    >
      <TitleRow bill={bill} />
      <fieldset disabled={submitting} className={styles.fields}>
        <BillHeader bill={bill.header} />
        <EntryLines bill={bill} savedId={before?.id ?? ''} />
      </fieldset>
      <Messages label="Items this bill does not sell" role="status" sentences={bill.strayWarnings} />
      <Messages label="The date of this bill" role="status" sentences={bill.oldDate ? [bill.oldDate] : []} />
      <Messages role="alert" sentences={bill.problems} />
      <div className={styles.foot}>
        <BillTotalsBand totals={bill.grid.totals} tax={bill.grid.tax} />
        <EntryControls
          edit={bill.edit}
          submitting={submitting}
          submit={submit}
          canPrint={bill.canPrint}
          keeping={bill.keeping}
          number={before?.invoice_number ?? ''}
          isTyped={bill.touched || bill.grid.lines.some(line => !isBlankLine(line))}
          isDraft={context.loaded !== undefined}
        />
      </div>
    </form>
  );
}

function TitleRow({ bill }: { bill: BillEntryState }) {
  const { edit, book, header, grid } = bill;
  const { docType, invoice, multiKey } = header;
  const { hasGstin, isIgst } = grid.tax;
  const title = edit
    ? `Edit ${BILL_WORDS[docType]} ${invoice.invoice_number}`
    : `New ${BILL_WORDS[docType]}${multiKey && ` — ${multiKey}`}`;
  const next = !edit && !isInwardType(docType) && book ? `${book.series}${book.current_number}` : '';
  const number = edit ? invoice.invoice_number : next;
  return (
    <>
      <PageTitle title={title} />
      <WorkbenchHeader
        title={title}
        // A saved bill begins here: Enter leads into it as it leads from field to field.
        heading={{ 'data-enter-advance': '' }}
        beside={
          <>
            {number && (
              <span className={styles.number} title={edit ? 'Bill number' : 'Next bill number'}>
                No. <b>{number}</b>
              </span>
            )}
            <EntryHelp docType={docType} />
          </>
        }
      >
        <span aria-live="polite" className={styles.tags}>
          <DocTag tone={hasGstin ? 'primary' : 'muted'}>{hasGstin ? 'Registered' : 'Unregistered'}</DocTag>
          <DocTag>{hasGstin ? 'Rates before GST' : 'Rates include GST'}</DocTag>
          <DocTag>{isIgst ? 'IGST · other state' : 'CGST + SGST'}</DocTag>
        </span>
      </WorkbenchHeader>
    </>
  );
}

const MOST_SHOWN = 3;

interface MessagesProps {
  role: 'alert' | 'status';
  label?: string;
  sentences: readonly string[];
}

function Messages({ role, label, sentences }: MessagesProps) {
  if (!sentences.length) return null;
  const more = sentences.length - MOST_SHOWN;
  return (
    // biome-ignore lint/a11y/useAriaPropsSupportedByRole: both roles take a name.
    <div role={role} aria-label={label} className={styles.messages}>
      {sentences.slice(0, MOST_SHOWN).map(sentence => (
        <p key={sentence}>{sentence}</p>
      ))}
      {more > 0 && <p>…and {more} more.</p>}
    </div>
  );
}
