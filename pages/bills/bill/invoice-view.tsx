/*
 * Draws one saved document, or an earlier version of it, with the actions its state allows.
 * InvoiceView first derives flags from the invoice and the session, and the buttons and shortcut
 * keys follow the same flags, so neither offers what the other withholds. Facts and totals come
 * from the model as plain data for Facts and DocTotals, while BillLines turns the lines into table
 * columns. Both facts and lines get account names from useAccountNames. Deleting has a fixed
 * order: tell the parent, call the books, leave the page, and only then drop the cached bill.
 */
import { useQuery, useQueryClient } from '@tanstack/react-query';
import { Link, useNavigate, useRouter } from '@tanstack/react-router';
import { invoiceColumns } from '@zarvo/bill-model/document-columns';
import { type DocLine, invoiceIsIgst, invoiceLines } from '@zarvo/bill-model/document-lines';
import {
  docKind,
  invoiceListTypes,
  newInvoiceTarget,
  partyWord,
  printsAsBill,
} from '@zarvo/bill-model/document-types';
import { einvoiceActive, einvoiceCancelled, ewayBillActive, ewayBillCancelled } from '@zarvo/bill-model/irp';
import { listBillReturns } from '@zarvo/native-contract/books/bills/bill-lookups';
import { removeInvoice } from '@zarvo/native-contract/books/bills/bills';
import type {
  AlteredInvoice,
  SavedInvoice,
  SavedParty,
} from '@zarvo/native-contract/books/documents/saved-invoice';
import { formatMoney } from '@zarvo/values/format';
import { useMemo, useState } from 'react';
import type { PrintRequest } from '~/entry/print-request';
import { DeleteAction } from '~/kit/document/confirm-action';
import { DocField, DocFields, DocSection, DocTag, DocTotals } from '~/kit/document/doc-section';
import { DocViewPage } from '~/kit/document/doc-view-page';
import { type LineColumn, LineTable } from '~/kit/document/line-table';
import { toolbarButtonClass } from '~/kit/document/toolbar-button';
import { focusWhen } from '~/kit/keyboard/focus-rules';
import { KeyHint, shortcutProps } from '~/kit/keyboard/key-hint';
import { useScreenKeys } from '~/kit/keyboard/screen-keys';
import { KeyLegend } from '~/kit/legend/key-legend';
import { tellWhenSlow } from '~/kit/toast/tell-when-slow';
import { toast } from '~/kit/toast/toast';
import { accountsQuery } from '~/masters/account-queries';
import { accountBalanceText } from '~/masters/account-rules';
import { track } from '~/runtime/analytics/events';
import { ewbPrintViewUrl, printViewUrl } from '~/runtime/bills/print-addresses';
import { errorMessage } from '~/runtime/books/api-error';
import { booksQuery, callBooks } from '~/runtime/books/call-books';
import { useCompanyInfo } from '~/runtime/company/company-info';
import { leaveDeleted } from '~/runtime/navigation/leave-document';
import { returnToRegister } from '~/runtime/navigation/register-return';
import { isReadOnlyRuntime } from '~/runtime/session/runtime-config';
import { useRuntime } from '~/runtime/session/runtime-provider';
import { useGodownName } from '~/stock/godown-names';
import { BillPrintButton } from '../bill-print-button';
import { returnsStay } from '../bill-returns';
import { mayChange, mayDelete } from '../filed-bill';
import { billPrintParams } from '../print-choices';
import { printView } from '../print-view';
import { savedBillQuery } from '../saved-bill-query';
import styles from './invoice-view.module.css';
import { CancelAtIrpAction } from './irp/cancel-at-irp';
import { IrpActions } from './irp/irp-actions';
import { cancelTarget, dutiesOf, irpFacts } from './irp/model';
import {
  type DocumentFact,
  documentFacts,
  documentNumber,
  documentWord,
  hasRatesBeforeGst,
  partyFacts,
  totalFigures,
} from './model';

interface InvoiceViewProps {
  invoice: SavedInvoice | AlteredInvoice;
  /** Called when the books have dropped the document, or are about to: nobody should ask for it any more. */
  onDeleting?: (deleting: boolean) => void;
}

/** One saved bill, note, other purchase or other sale; an earlier version of one can only be read. */
export function InvoiceView({ invoice, onDeleting }: InvoiceViewProps) {
  const { id, invoice_type: type } = invoice;
  // The presence of the key decides, not its value. An earlier version whose invoice_id is empty
  // still counts as altered; it merely gets no link to the current bill.
  const altered = 'invoice_id' in invoice;
  const kind = docKind(type);
  const word = documentWord(invoice);
  const number = documentNumber(invoice);
  const title = `${altered ? 'Changed ' : ''}${word} ${number}`;
  // Gates editing, deleting, starting a new bill, cancelling at the IRP and the panel for what is
  // still owed. Printing doesn't depend on it, so a read-only session can still print.
  const editable = !isReadOnlyRuntime(useRuntime()) && !altered;
  const printable = !altered && printsAsBill(type);
  const newTarget = editable ? newInvoiceTarget(type) : null;
  // Empty until the company's data has arrived. The tax split and the totals are derived from it
  // on each render, so they follow once it is there.
  const companyState = useCompanyInfo().data?.map.get('state_code') ?? '';
  const registered = hasRatesBeforeGst(invoice);
  const isIgst = invoiceIsIgst(invoice, companyState);
  const accounts = useAccountNames(invoice.party_details);
  // The lookup runs for these two types only. For the others, and until the answer comes, the list
  // falls back to empty, returnsStay gives an empty text, and the delete question says just that
  // it can't be undone.
  const mayHaveReturns = editable && (type === 'SIN' || type === 'PIN');
  const returnsQuery = booksQuery(listBillReturns, { parameters: { id } });
  const returns = useQuery({ ...returnsQuery, enabled: mayHaveReturns }).data?.data ?? [];

  const router = useRouter();
  const navigate = useNavigate();
  const queries = useQueryClient();
  const [printMenu, setPrintMenu] = useState(false);
  // Shared by going back and by deleting, so that both end in a list that shows this type of
  // document.
  const listed = { invoice_types: invoiceListTypes(type) };

  // Tries the register the user came from first. Only when that declines does it open a list
  // itself, with this document's id as the place to stand at; earlier versions have a list of
  // their own.
  const goBack = () => {
    if (returnToRegister(router, id)) return;
    if (altered) void navigate({ to: '/transactions/altered-invoices', search: { at: id } });
    else void navigate({ to: '/transactions/invoices', search: { ...listed, at: id } });
  };
  // The check is awaited before anything moves: on a no the page stays as it is. The flag for the
  // edit page travels in the history state, so it doesn't show in the URL.
  const edit = async () => {
    if (!(await mayChange(queries, invoice))) return;
    const state = { isOverDocument: true };
    await navigate({ to: '/transactions/invoices/$invoiceId/edit', params: { invoiceId: id }, state });
  };
  // Nobody awaits this, so a failure has to be caught here; it would otherwise be an unhandled
  // rejection and the user would see nothing.
  const print = ({ output, ask = false }: PrintRequest) => {
    const printing = printView(printViewUrl([id], billPrintParams()), output, { ask });
    tellWhenSlow('Printing the bill…', printing).catch((error: unknown) => {
      toast.error(errorMessage(error));
    });
  };
  const remove = async () => {
    // Comes before the request, so that the parent can stop asking for the bill while the books
    // are dropping it.
    onDeleting?.(true);
    try {
      await callBooks(removeInvoice, { parameters: { id } });
    } catch (error) {
      // The bill is still taken to exist, so the parent may ask for it again. The error is passed
      // on to the caller, and nothing below runs: no event, no toast, no leaving.
      onDeleting?.(false);
      throw error;
    }
    track('document_deleted', { family: 'bill', type });
    toast.success(`${word} ${number} deleted`);
    const to = '/transactions/invoices';
    // The fallback replaces the history entry, so that the browser's Back doesn't lead to a bill
    // that is gone.
    await leaveDeleted(router, id, to, () => navigate({ to, search: listed, replace: true }));
    // Waits until the page has been left. Dropped earlier, the entry would be missing while the
    // bill is still on screen, and a further render could ask the books for it again.
    queries.removeQueries({ queryKey: savedBillQuery(id).queryKey });
  };
  const back = { run: goBack, label: altered ? 'Changed bills' : 'Bill list' };
  // A job given as undefined isn't offered. The print key goes straight to the printer, whereas
  // the options key opens the button's menu, which is why the menu's open state is kept in this
  // component.
  useScreenKeys({
    details: editable ? () => void edit() : undefined,
    new: newTarget ? () => void navigate(newTarget) : undefined,
    print: printable ? () => print({ output: 'printer' }) : undefined,
    printOptions: printable ? () => setPrintMenu(true) : undefined,
  });

  const printEwayBill = () => {
    const printing = printView(ewbPrintViewUrl(id));
    tellWhenSlow('Printing the e-way bill…', printing).catch((error: unknown) => {
      toast.error(errorMessage(error));
    });
  };

  const party = invoice.party_details;
  const irn = invoice.irn_details;
  // One value serves the cancel button, the e-invoice facts and the key legend; null takes the
  // action out of the first and the last.
  const cancelable = editable ? cancelTarget(irn) : null;
  const duties = dutiesOf(invoice);
  const owes = editable && duties.pending;
  return (
    <DocViewPage
      title={title}
      back={back}
      tags={
        <>
          {altered && <DocTag tone="warn">Earlier version</DocTag>}
          {kind !== 'other' && (
            <DocTag tone={registered ? 'primary' : 'muted'}>
              {registered ? 'Registered · rates before GST' : 'Unregistered · rates include GST'}
            </DocTag>
          )}
          <DocTag>{isIgst ? 'IGST' : 'CGST + SGST'}</DocTag>
          {einvoiceCancelled(irn) && (
            <>
              <DocTag tone="warn">E-invoice cancelled</DocTag>
              {!altered && <span>The bill still counts everywhere until you delete it.</span>}
            </>
          )}
          {einvoiceActive(irn) && <DocTag tone="primary">E-invoice</DocTag>}
          {ewayBillCancelled(irn) && <DocTag tone="warn">E-way bill cancelled</DocTag>}
        </>
      }
      actions={
        <>
          {printable && (
            <BillPrintButton action open={printMenu} onOpenChange={setPrintMenu} onPrint={print} />
          )}
          {cancelable && <CancelAtIrpAction id={id} target={cancelable} />}
          {!altered && ewayBillActive(irn) && (
            <button type="button" className={toolbarButtonClass()} onClick={printEwayBill}>
              Print e-way bill
            </button>
          )}
          {editable && (
            <button
              type="button"
              className={toolbarButtonClass()}
              onClick={() => void edit()}
              {...shortcutProps('details')}
            >
              Edit bill <KeyHint job="details" />
            </button>
          )}
          {newTarget && (
            <Link {...newTarget} className={toolbarButtonClass()} {...shortcutProps('new')}>
              New <KeyHint job="new" />
            </Link>
          )}
          {altered && invoice.invoice_id && (
            <Link
              to="/transactions/invoices/$invoiceId"
              params={{ invoiceId: invoice.invoice_id }}
              className={toolbarButtonClass()}
            >
              Current bill
            </Link>
          )}
          {editable && (
            <DeleteAction
              label="Delete"
              question={`Delete ${word.toLowerCase()} ${number} and its accounting entries?`}
              detail={`${returnsStay(returns)} This cannot be undone from this page.`.trim()}
              mayAsk={() => mayDelete(queries, invoice)}
              onConfirm={remove}
            />
          )}
        </>
      }
    >
      <DocSection label="Bill details" className={styles.details}>
        <DocFields label="Document">
          <Facts facts={documentFacts(invoice, accounts.name)} />
        </DocFields>
        <DocFields label={partyWord(type)}>
          <DocField label={partyWord(type)} tone="key">
            {party.account_id ? (
              <Link to="/accounts/$accountId" params={{ accountId: party.account_id }}>
                {party.name}
              </Link>
            ) : (
              party.name || '—'
            )}
          </DocField>
          <Facts facts={partyFacts(invoice, accounts.balance(party.account_id))} />
        </DocFields>
        {irn && (
          <DocFields label="E-invoice and e-way bill" className={styles.irp}>
            <Facts facts={irpFacts(irn, cancelable)} />
          </DocFields>
        )}
      </DocSection>
      <BillLines invoice={invoice} registered={registered} isIgst={isIgst} accountName={accounts.name} />
      <DocTotals
        label="Bill totals"
        figures={totalFigures(invoice, companyState)}
        net={formatMoney(invoice.net_amount)}
      />
      {owes && <IrpActions invoice={invoice} duties={duties} />}
      <KeyLegend
        keys={[
          { letter: '↓', label: 'Lines', when: focusWhen.heading },
          ['move', 'Lines'],
          ['open', 'Stock of item'],
          ...(editable ? [['details', 'Edit'] as const] : []),
          ...(newTarget ? [['new', `New ${word.toLowerCase()}`] as const] : []),
          ...(cancelable ? [['change', `Cancel ${cancelable.thing}`] as const] : []),
          ['back', back.label],
        ]}
      />
    </DocViewPage>
  );
}

/**
 * The label doubles as the React key, so it must be unique within one list of facts. An unset tone
 * is left out altogether instead of being passed as undefined.
 */
function Facts({ facts }: { facts: readonly DocumentFact[] }) {
  return facts.map(({ label, value, tone, late }) => (
    <DocField key={label} label={label} late={late} {...(tone && { tone })}>
      {value}
    </DocField>
  ));
}

/** What is looked up on a saved bill most. */
const TO_BE_READ = ['amount', 'batch', 'exp'];

interface BillLinesProps {
  invoice: SavedInvoice;
  /**
   * Goes into the column context as hasGstin, and thus has a say in which columns are built.
   */
  registered: boolean;
  isIgst: boolean;
  accountName: (id: string) => string;
}

function BillLines({ invoice, registered, isIgst, accountName }: BillLinesProps) {
  const godownName = useGodownName();
  // The columns are rebuilt when any dependency changes identity. That is why useAccountNames
  // memoizes its functions: a new accountName on every render would defeat this memo.
  const { lines, columns } = useMemo(() => {
    const context = { type: invoice.invoice_type, hasGstin: registered, isIgst, accountName, godownName };
    // Worked out before the columns, because invoiceColumns takes the lines as well as the
    // context.
    const shown = invoiceLines(invoice);
    const tableColumns = invoiceColumns(context, shown).map((column): LineColumn<DocLine> => {
      const text = (line: DocLine) => column.value(line);
      const cell =
        column.key === 'item' ? (line: DocLine) => <ItemName line={line} name={text(line)} /> : text;
      return {
        ...column,
        // Stands after the spread so that it wins over a cell the column may bring along. A note,
        // where the line has one, follows the text in parentheses.
        cell: line => (
          <>
            {cell(line)}
            {column.note?.(line) && <small className={styles.note}> ({column.note(line)})</small>}
          </>
        ),
      };
    });
    return { lines: shown, columns: tableColumns };
  }, [invoice, registered, isIgst, accountName, godownName]);
  // The column kept in sight is the last one in table order whose key is in TO_BE_READ; the order
  // within that list doesn't matter. With item, batch, exp, rate, amount it is amount; without
  // amount it would be exp, and with none of the three it is undefined.
  return (
    <LineTable
      label="Bill lines"
      columns={columns}
      rows={lines}
      rowKey={({ id }) => id}
      heldTo="item"
      heldFigure="amount"
      inSight={columns.findLast(({ key }) => TO_BE_READ.includes(key))?.key}
      rowClass={({ kind }) => (kind === 'charge' ? styles.charge : undefined)}
    />
  );
}

/** The item's name as a link. Enter on the line follows it, so that Tab needn't stop at each. */
function ItemName({ line: { kind, line }, name }: { line: DocLine; name: string }) {
  // Only a stock item with a product id has a page to link to. Charges and other lines keep their
  // bare name.
  if (kind !== 'item' || line.line_type !== 'ITEM' || !line.product_id) return name;
  return (
    <Link to="/stock/godowns" search={{ product: line.product_id }} tabIndex={-1} className={styles.item}>
      {name}
    </Link>
  );
}

/** Finds the name by which an account is listed; as long as the list isn't there, only the party's is known. */
function useAccountNames(party: SavedParty) {
  const { data } = useQuery(accountsQuery);
  return useMemo(() => {
    // Without data this is an empty map, so lookups simply find nothing while the list loads.
    const accounts = new Map(data?.map(account => [account.id, account]));
    return {
      name: (id: string) => {
        const account = accounts.get(id);
        // Tells waiting from not found. For an account "A7" that isn't the party, the text is "…"
        // while the list loads, and "A7" if the loaded list lacks it.
        const unlisted = data ? id : '…';
        // Uses || so that an empty display name falls through to the trade name, and an empty
        // trade name to the party's name or the fallback.
        return (
          account?.display_name || account?.trade_name || (id === party.account_id ? party.name : unlisted)
        );
      },
      // Stays undefined while there is an id to look up and no list yet. Without an id there is
      // nothing to wait for, so the text is made at once.
      balance: (id: string) => (data || !id ? accountBalanceText(accounts.get(id)) : undefined),
    };
  }, [data, party]);
}
