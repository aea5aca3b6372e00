import { DueDateField, PHONE_FIELD_GRID, ReceivedDateField } from '~/entry/header-fields';
import { HeaderText } from '~/entry/header-text';
import { DateInput } from '~/kit/fields/date-input/date-input';
import { Field } from '~/kit/fields/field';
import { SelectField } from '~/kit/fields/select';
import type { PhotoBillFields } from '~/runtime/photo-bill/photo-bill';
import { earliestDueDate, withDates } from '../bill-entry/header-changes';
import { BookFields } from '../book-fields';
import { patchFields } from './change-bill';
import { booksOfType, type PhotoBillBooks } from './read-bill';

const PAYMENTS = [
  { value: 'credit', label: 'Credit' },
  { value: 'cash', label: 'Cash' },
] as const;

interface BillHeaderFieldsProps {
  fields: PhotoBillFields;
  books: PhotoBillBooks;
  isLacking: boolean;
}

export function BillHeaderFields({ fields, books, isLacking }: BillHeaderFieldsProps) {
  const { types, series } = books;
  const { transaction_type, document_series, invoice_number, payment_mode } = fields;
  const { invoice_date: dated, posting_date: received, due_date: due } = fields;
  const patch = (changed: Partial<PhotoBillFields>) => patchFields(before => ({ ...before, ...changed }));
  const setDates = (dates: Partial<Pick<PhotoBillFields, 'invoice_date' | 'posting_date'>>) =>
    patchFields(before => withDates(before, dates, 'PIN'));
  return (
    <div className={PHONE_FIELD_GRID}>
      <BookFields
        document="read"
        edit={false}
        types={types}
        typeId={transaction_type}
        typeName=""
        isLacking={isLacking}
        onType={({ id }) => patch({ transaction_type: id, document_series: '' })}
        onNoType={() => patch({ transaction_type: '', document_series: '' })}
        books={booksOfType(series, transaction_type)}
        bookId={document_series}
        number=""
        onBook={id => patch({ document_series: id })}
      />
      <HeaderText
        form="capitals"
        id="read-number"
        label="Bill no."
        width="13rem"
        required
        value={invoice_number}
        onText={text => patch({ invoice_number: text })}
      />
      <Field label="Bill dt." htmlFor="read-date" width="9.5rem">
        <DateInput
          required
          when="past"
          value={dated}
          onChange={({ target }) => setDates({ invoice_date: target.value })}
        />
      </Field>
      <ReceivedDateField
        id="read-received"
        value={received}
        documentDate={dated}
        onChange={date => setDates({ posting_date: date })}
      />
      <DueDateField
        id="read-due"
        value={due}
        earliest={earliestDueDate(fields, 'PIN')}
        onChange={date => patch({ due_date: date })}
      />
      <SelectField
        id="read-payment"
        label="Payment"
        fieldWidth="9rem"
        options={PAYMENTS}
        value={payment_mode}
        onValueChange={mode => patch({ payment_mode: mode })}
      />
    </div>
  );
}
