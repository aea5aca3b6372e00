import { withSavedOption } from '@zarvo/bill-model/voucher-entry';
import { SelectField } from '~/kit/fields/select';
import { missingChoice } from './use-first-choice';
import type { VoucherHeaderState } from './use-voucher';

interface BookFieldProps {
  entry: VoucherHeaderState;
  label: 'Type' | 'Book';
  width: string;
}

/** The field for the voucher's book, where there is more than one to choose from. */
export function BookField({ entry, label, width }: BookFieldProps) {
  const { edit, typeOptions, type, voucher, sheet } = entry;
  // Until the books are there, the voucher is taken to be in the only one: most are, and have no field for it.
  const isListed = !typeOptions.length || typeOptions.some(({ id }) => id === voucher.transaction_type_id);
  if (typeOptions.length < 2 && (!edit || isListed)) return null;
  const saved = label === 'Type' ? `Saved ${voucher.transaction_type} type` : 'Saved book';
  const options = typeOptions.map(({ id, description }) => ({ value: id, label: description }));
  return (
    <SelectField
      id="transaction_type"
      label={label}
      fieldWidth={width}
      required
      disabled={edit}
      data-autofocus={missingChoice(entry) === 'book' ? '' : undefined}
      options={
        type && isListed
          ? options
          : [{ value: voucher.transaction_type_id, label: edit ? saved : 'Choose' }, ...options]
      }
      value={voucher.transaction_type_id}
      onValueChange={id => {
        const book = typeOptions.find(option => option.id === id);
        if (book) sheet.chooseBook(book);
        // Nothing has the name that was typed, and "Choose" stands there again.
        else if (!id) sheet.patch({ transaction_type_id: '', document_series: '', cash_bank_account: '' });
      }}
    />
  );
}

export function SeriesField({ entry, width }: Omit<BookFieldProps, 'label'>) {
  const { edit, saved, seriesOptions, voucher, sheet } = entry;
  const { document_series: series } = voucher;
  const options = seriesOptions.map(({ id, series: label }) => ({ value: id, label }));
  return (
    <SelectField
      id="document_series"
      label="Series"
      fieldWidth={width}
      required
      disabled={edit}
      data-autofocus={missingChoice(entry) === 'series' ? '' : undefined}
      options={
        series
          ? withSavedOption(options, series, saved?.series || 'Saved series')
          : [{ value: '', label: 'Choose' }, ...options]
      }
      value={series}
      onValueChange={id => sheet.patch({ document_series: id })}
    />
  );
}
