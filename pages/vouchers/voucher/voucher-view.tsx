import { useQueryClient } from '@tanstack/react-query';
import { Link, useNavigate, useRouter } from '@tanstack/react-router';
import { day } from '@zarvo/bill-model/document-text';
import { isReceivedNote } from '@zarvo/bill-model/financial-note';
import {
  ADJUSTMENT_LABELS,
  type NamedAccount,
  newVoucherTarget,
  VOUCHER_TITLES,
  voucherListTypes,
  voucherSummary,
} from '@zarvo/bill-model/voucher-summary';
import {
  type AccountingVoucher,
  removeAccountingVoucher,
} from '@zarvo/native-contract/books/vouchers/vouchers';
import { formatMoney } from '@zarvo/values/format';
import { Fragment, useState } from 'react';
import { BILL_COPIES, HALF_PAGE_PAPERS, useHalfPagePaper } from '~/bills/print-choices';
import { DeleteAction } from '~/kit/document/confirm-action';
import { DocField, DocFields, DocSection, DocTag, DocTotals } from '~/kit/document/doc-section';
import { DocViewPage } from '~/kit/document/doc-view-page';
import { ToolButton } from '~/kit/document/tool-button';
import { toolbarButtonClass } from '~/kit/document/toolbar-button';
import { Select } from '~/kit/fields/select';
import { focusWhen } from '~/kit/keyboard/focus-rules';
import { KeyHint, shortcutProps } from '~/kit/keyboard/key-hint';
import { useScreenKeys } from '~/kit/keyboard/screen-keys';
import { KeyLegend } from '~/kit/legend/key-legend';
import { toast } from '~/kit/toast/toast';
import { track } from '~/runtime/analytics/events';
import { errorMessage } from '~/runtime/books/api-error';
import { callBooks } from '~/runtime/books/call-books';
import { leaveDeleted } from '~/runtime/navigation/leave-document';
import { returnToRegister } from '~/runtime/navigation/register-return';
import { isReadOnlyRuntime } from '~/runtime/session/runtime-config';
import { useRuntime } from '~/runtime/session/runtime-provider';
import { printSlips } from '../print-slips';
import { savedVoucherQuery } from '../saved-voucher-query';
import { particularsOf, voucherFacts } from './model';
import { VoucherEntries } from './voucher-entries';
import styles from './voucher-view.module.css';

const COPIES = BILL_COPIES.map(count => ({
  value: String(count),
  label: count === 1 ? '1 copy' : `${count} copies`,
}));
const NET_LABELS = { receipt: 'Received', payment: 'Paid', journal: 'Total' };

interface VoucherViewProps {
  voucher: AccountingVoucher;
  /** Called when the books have dropped the voucher, or are about to: nobody should ask for it any more. */
  onDeleting: (deleting: boolean) => void;
}

/** One saved receipt, payment, journal or note outside GST; what a bill posts can only be read. */
export function VoucherView({ voucher, onDeleting }: VoucherViewProps) {
  const { id, voucher_type: type, adjustment_type: adjustment } = voucher;
  const summary = voucherSummary(voucher);
  const facts = voucherFacts(voucher, summary);
  const { note, word, number } = facts;
  const { purpose, debit, credit, difference } = summary;
  const writable = !isReadOnlyRuntime(useRuntime());
  const editable = writable && !facts.isPosting;
  const newTarget = newVoucherTarget(type, adjustment);
  const newLabel = note ? 'New note' : 'New';

  const router = useRouter();
  const navigate = useNavigate();
  const queries = useQueryClient();
  const [paper, setPaper] = useHalfPagePaper();
  const [copies, setCopies] = useState('2');
  const listed = { voucher_type: voucherListTypes(type, adjustment) };

  const goBack = () => {
    if (returnToRegister(router, id)) return;
    void navigate({ to: '/transactions/accounting/vouchers', search: { ...listed, at: id } });
  };
  const edit = () =>
    void navigate({
      to: '/transactions/accounting/vouchers/$voucherId/edit',
      params: { voucherId: id },
      state: { isOverDocument: true },
    });
  const print = () => {
    printSlips([id], { paper, number_of_copies: Number(copies) }).catch((error: unknown) => {
      toast.error(errorMessage(error));
    });
  };
  const remove = async () => {
    onDeleting(true);
    try {
      await callBooks(removeAccountingVoucher, { parameters: { id } });
    } catch (error) {
      onDeleting(false);
      throw error;
    }
    track('document_deleted', { family: 'voucher', type: note ?? type });
    toast.success(`${word} ${number} deleted`);
    const to = '/transactions/accounting/vouchers';
    await leaveDeleted(router, id, to, () => navigate({ to, search: listed, replace: true }));
    queries.removeQueries({ queryKey: savedVoucherQuery(id).queryKey });
  };
  useScreenKeys({
    details: editable ? edit : undefined,
    new: writable ? () => void navigate(newTarget) : undefined,
    print,
  });

  const particulars = particularsOf(voucher);
  return (
    <DocViewPage
      title={`${word} ${number}`}
      back={{ run: goBack, label: 'Voucher list' }}
      tags={
        <>
          {purpose !== 'journal' && <DocTag>{voucher.mode}</DocTag>}
          {difference !== 0 && <DocTag tone="warn">Not balanced: {formatMoney(difference)}</DocTag>}
        </>
      }
      actions={
        <>
          <Select
            aria-label="Slip paper"
            data-enter-skip=""
            className={styles.choice}
            value={paper}
            options={HALF_PAGE_PAPERS}
            onValueChange={setPaper}
          />
          <Select
            aria-label="Copies"
            data-enter-skip=""
            className={styles.choice}
            value={copies}
            options={COPIES}
            onValueChange={setCopies}
          />
          <ToolButton job="print" label="Print" onClick={print} />
          {editable && <ToolButton job="details" label="Edit voucher" onClick={edit} />}
          {writable && (
            <Link {...newTarget} className={toolbarButtonClass()} {...shortcutProps('new')}>
              {newLabel} <KeyHint job="new" />
            </Link>
          )}
          {editable && (
            <DeleteAction
              label="Delete"
              question={`Delete ${word.toLowerCase()} ${number}?`}
              detail="Its entries are removed from the accounts. This cannot be undone from this page."
              onConfirm={remove}
            />
          )}
        </>
      }
    >
      <DocSection label="Voucher details">
        <DocFields label="Voucher">
          <DocField label="Date" tone="key">
            {day(voucher.voucher_date)}
          </DocField>
          <DocField label="Book no.">{facts.bookNumber}</DocField>
          <AccountFields {...{ voucher, note, purpose, parties: facts.parties, others: facts.others }} />
          {note && (
            <>
              <DocField label="Their note no.">
                {voucher.external_reference === number ? '' : voucher.external_reference}
              </DocField>
              <DocField label="Their note dt.">{day(voucher.external_reference_date)}</DocField>
            </>
          )}
          <DocField label="Cheque no.">{voucher.cheque_number}</DocField>
          <DocField label="Cheque date">{day(voucher.cheque_date)}</DocField>
          {!note && (
            <>
              <DocField label="Other document no.">{voucher.external_reference}</DocField>
              <DocField label="Entry purpose">{ADJUSTMENT_LABELS[adjustment] ?? adjustment}</DocField>
            </>
          )}
        </DocFields>
        {(particulars.length > 0 || voucher.narration) && (
          <DocFields label="Texts">
            <DocField label="Particulars">
              {particulars.length > 0 &&
                particulars.map((line, index) => (
                  // biome-ignore lint/suspicious/noArrayIndexKey: a line may stand there twice.
                  <div key={index}>{line}</div>
                ))}
            </DocField>
            <DocField label="Narration">{voucher.narration}</DocField>
          </DocFields>
        )}
      </DocSection>
      <VoucherEntries entries={voucher.entries} purpose={purpose} />
      <DocTotals
        label="Voucher totals"
        figures={[
          { label: 'Entries', value: String(voucher.entries.length) },
          { label: 'Debit', value: formatMoney(debit) },
          { label: 'Credit', value: formatMoney(credit) },
          ...(difference ? [{ label: 'Difference', value: formatMoney(difference) }] : []),
        ]}
        netLabel={note ? 'Note amount' : NET_LABELS[purpose]}
        net={formatMoney(purpose === 'journal' ? debit : summary.amount)}
      />
      <KeyLegend
        keys={[
          { letter: '↓', label: 'Entries', when: focusWhen.heading },
          ['move', 'Entries'],
          ['open', 'Account ledger'],
          ...(editable ? [['details', 'Edit'] as const] : []),
          ...(writable
            ? [['new', note ? newLabel : `New ${VOUCHER_TITLES[purpose].toLowerCase()}`] as const]
            : []),
          ['back', 'Voucher list'],
        ]}
      />
    </DocViewPage>
  );
}

interface AccountFieldsProps {
  voucher: AccountingVoucher;
  note: string | null;
  purpose: keyof typeof NET_LABELS;
  parties: readonly NamedAccount[];
  others: readonly NamedAccount[];
}

/** Who paid or was paid, and the account on the other side. */
function AccountFields({ note, purpose, parties, others }: AccountFieldsProps) {
  if (!note && purpose === 'journal') return null;
  const isPayment = purpose === 'payment';
  const issued = note && !isReceivedNote(note);
  const partyLabel = issued ? 'Issued to' : isPayment ? 'Paid to' : 'Received from';
  return (
    <>
      <DocField label={partyLabel} tone="key">
        <AccountLinks accounts={parties} />
      </DocField>
      <DocField label={note ? 'Note a/c' : isPayment ? 'From' : 'Into'}>
        <AccountLinks accounts={others} />
      </DocField>
    </>
  );
}

function AccountLinks({ accounts }: { accounts: readonly NamedAccount[] }) {
  return accounts.map(({ id, name }, index) => (
    <Fragment key={id}>
      {index > 0 && ', '}
      <Link to="/accounts/$accountId" params={{ accountId: id }}>
        {name}
      </Link>
    </Fragment>
  ));
}
