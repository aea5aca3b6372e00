/*
 * Holds the two strips that change a cheque's status: one clears or cancels it, the other makes it
 * pending again. Both leave the form, focus and closing to ChequeStrip and give it a save function
 * that returns the mutation's promise, so a refusal keeps the strip open. Clearing can also post
 * the bank payment, which needs a document series; the series offered are found by joining two
 * lists of the books.
 */
import { useMutation, useQuery } from '@tanstack/react-query';
import { datedAheadDoubt } from '@zarvo/bill-model/bill-dates';
import {
  cancelCheque,
  clearCheque,
  reopenCheque,
} from '@zarvo/native-contract/books/issued-cheques/cheque-changes';
import type { ListedCheque } from '@zarvo/native-contract/books/issued-cheques/issued-cheques';
import { formatDate, formatMoney } from '@zarvo/values/format';
import { useState } from 'react';
import { Checkbox } from '~/kit/fields/checkbox';
import { DateInput } from '~/kit/fields/date-input/date-input';
import { Field } from '~/kit/fields/field';
import { SelectField } from '~/kit/fields/select';
import { doubtProps } from '~/kit/form/doubts';
import { booksChange } from '~/runtime/books/call-books';
import { refSeriesQuery } from '~/runtime/books/list-records';
import { workingDate } from '~/runtime/working-date';
import { voucherTypesQuery } from '../voucher-types-query';
import { ChequeStrip } from './cheque-strip';

const ACTIONS = [
  { value: 'clear', label: 'Clear' },
  { value: 'cancel', label: 'Cancel cheque' },
] as const;

interface StripProps {
  cheque: ListedCheque;
  /** Called once the cheque has its other status. */
  onSaved: () => void;
  onClose: () => void;
}

/** Notes that the bank has paid the cheque, with its payment if that isn't in the books yet, or that it never will. */
export function ClearStrip({ cheque, ...after }: StripProps) {
  const [kind, setKind] = useState<(typeof ACTIONS)[number]['value']>('clear');
  // The function itself is passed, so React calls it for the first render only and a typed date
  // isn't set back.
  const [date, setDate] = useState(workingDate);
  const [posts, setPosts] = useState(false);
  // Undefined until the user picks a series. The preselection is not stored here, because the
  // series may arrive after the first render.
  const [chosen, setChosen] = useState<string>();
  const series = usePaymentSeries();
  const clear = useMutation(booksChange(clearCheque));
  const cancel = useMutation(booksChange(cancelCheque));

  const [only, other] = series;
  // A single series is taken without asking; with none or several the field starts empty. A choice
  // goes first, even the empty "choose" entry, as ?? passes over undefined but not over ''.
  const document_series = chosen ?? (only && !other ? only.id : '');
  const clears = kind === 'clear';
  const { issued_date, cheque_date, payment } = cheque;
  const save = () => {
    const parameters = { id: cheque.id };
    // Cancelling sends the same date state under another name and ends here, so a ticked payment
    // box or a chosen series has no effect on it.
    if (!clears) return cancel.mutateAsync({ parameters, body: { cancelled_date: date } });
    // This payment is part of the request and hides the cheque's own payment from above within
    // this function. The series is sent only with a posting: if the box is unticked after choosing
    // one, an empty text goes instead.
    const payment = { post_payment: posts, document_series: posts ? document_series : '' };
    return clear.mutateAsync({ parameters, body: { cleared_date: date, ...payment } });
  };
  return (
    <ChequeStrip
      label={`${kind} cheque`}
      title={titleOf(clears ? 'Clear' : 'Cancel', cheque)}
      saveLabel={clears ? 'Clear' : 'Cancel cheque'}
      done={clears ? 'Cheque cleared' : 'Cheque cancelled'}
      onSave={save}
      {...after}
    >
      <SelectField
        label="Action"
        fieldWidth="14rem"
        data-autofocus=""
        options={ACTIONS}
        value={kind}
        onValueChange={setKind}
      />
      <Field
        label={clears ? 'Cleared on' : 'Cancelled on'}
        name={clears ? 'cleared_date' : 'cancelled_date'}
        width="14rem"
      >
        <DateInput
          required
          when="past"
          min={clears && cheque_date > issued_date ? cheque_date : issued_date}
          {...doubtProps(datedAheadDoubt(date, workingDate()))}
          value={date}
          onChange={({ target }) => setDate(target.value)}
        />
      </Field>
      {clears && (
        <Checkbox
          label="Post bank payment"
          data-enter-advance=""
          checked={posts}
          onCheckedChange={setPosts}
        />
      )}
      {clears && !posts && payment === null && (
        <span>The books have no payment of it yet: post it here, or enter it.</span>
      )}
      {!clears && payment && (
        <span>
          The books have its payment, {payment.number} of {formatDate(payment.date)}: delete that, too.
        </span>
      )}
      {clears && posts && (
        <SelectField
          label="Series"
          name="document_series"
          fieldWidth="16rem"
          required
          options={[
            { value: '', label: '— choose —' },
            ...series.map(one => ({ value: one.id, label: `${one.series} (next ${one.current_number})` })),
          ]}
          value={document_series}
          onValueChange={setChosen}
        />
      )}
    </ChequeStrip>
  );
}

/**
 * Needs no values beyond the cheque's id. As it has no field to fill in, ChequeStrip puts the
 * focus on its submit button.
 */
export function ReopenStrip({ cheque, ...after }: StripProps) {
  const reopen = useMutation(booksChange(reopenCheque));
  return (
    <ChequeStrip
      label="reopen cheque"
      title={titleOf('Reopen', cheque)}
      saveLabel="Reopen"
      done="Cheque reopened"
      onSave={() => reopen.mutateAsync({ parameters: { id: cheque.id } })}
      {...after}
    >
      <span>
        The cheque becomes pending again
        {cheque.payment_voucher && ' and the payment its clearance made is reversed'}.
      </span>
    </ChequeStrip>
  );
}

/**
 * Joins deed and number, payee, bank and amount with dots, so the strip says which cheque it is
 * about to change.
 */
function titleOf(deed: string, cheque: ListedCheque): string {
  const { cheque_number, payee_name, bank_name, amount } = cheque;
  return [`${deed} cheque ${cheque_number}`, payee_name, bank_name, formatMoney(amount)].join(' · ');
}

/** The series of the books that bank payments are numbered in. */
function usePaymentSeries() {
  // Both lists are empty until they have loaded, so the result starts empty and fills by itself.
  const { data: types = [] } = useQuery(voucherTypesQuery);
  const { data: series = [] } = useQuery(refSeriesQuery);
  // Collects the ids of the transaction types that include BP vouchers, then keeps the series that
  // point to one of them. If types 3 and 5 include BP, a series of type 4 is left out.
  const books = new Set(types.filter(type => type.voucher_types.includes('BP')).map(({ id }) => id));
  return series.filter(one => books.has(one.accounting_transaction_type));
}
