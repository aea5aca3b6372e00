/*
 * Draws the fields that narrow the register: kind of bill, period, book, mode and category. Their
 * values come from the page's search and a change goes back through `patch`, so no choice is kept
 * here. Book and category are offered when there is something to choose between, judged from the
 * summary of the period's bills.
 */
import { SelectField } from '~/kit/fields/select';
import { useLastingOffer } from '~/kit/filters/lasting-offer';
import { PeriodFields, type ReportPeriod } from '~/kit/report/report-period';
import type { SearchPatch } from '~/kit/report/report-search';
import { invoiceRegisterTitle, invoiceTypeOptions, type RegisterSummary } from './model';
import { type InvoiceRegisterSearch, paymentModes } from './route';

interface RegisterChoicesProps {
  search: InvoiceRegisterSearch;
  patch: SearchPatch<InvoiceRegisterSearch>;
  period: ReportPeriod;
  summary: Pick<RegisterSummary, 'books' | 'categories'>;
  changed: boolean;
  /** All bills of the period have been read. */
  isWhole: boolean;
}

/**
 * A new kind of bill also clears `sel` and `at`, which point at bills of the kind listed before.
 * For changes the kind is not offered, the year's bounds are blanked, and the period takes the
 * focus unless `at` already names a bill.
 */
export function RegisterChoices({ search, patch, period, summary, changed, isWhole }: RegisterChoicesProps) {
  const { invoice_types: types, book, mode, category, at } = search;
  const books = namedOptions(summary.books, book);
  const categories = namedOptions(summary.categories, category);
  // Keeps the offers of the two lists apart, since they are remembered by this name.
  const list = changed ? 'changed-bills' : 'bills';
  // One book alone gives no choice, so the field is not called for. A book in force does call for
  // it, or the user could not undo the choice.
  const offersBook = useLastingOffer(`${list}-book`, summary.books.length > 1 || book !== '', isWhole);
  const offersCategory = useLastingOffer(
    `${list}-category`,
    summary.categories.length > 1 || category !== '',
    isWhole,
  );
  // The address may hold a combination that no option has, such as 'SIN,OPN'. It is then added as
  // an option, so that the field can show its own value.
  const typeKnown = invoiceTypeOptions.some(({ value }) => value === types);
  return (
    <>
      {!changed && (
        <SelectField
          label="Show"
          fieldWidth="12rem"
          value={types}
          options={[
            ...invoiceTypeOptions,
            ...(typeKnown ? [] : [{ value: types, label: invoiceRegisterTitle(types) }]),
          ]}
          onValueChange={value => void patch({ invoice_types: value, sel: [], at: '' })}
        />
      )}
      <PeriodFields
        prefix="bills"
        period={changed ? { ...period, fyStart: '', fyEnd: '' } : period}
        patch={patch}
        fromLabel={changed ? 'Changed from' : 'From'}
        autoFocus={changed && !at}
      />
      {offersBook && (
        <SelectField
          label="Book"
          fieldWidth="9.5rem"
          value={book}
          options={books}
          onValueChange={value => void patch({ book: value })}
        />
      )}
      <SelectField
        label="Mode"
        fieldWidth="7rem"
        value={mode}
        options={paymentModes}
        onValueChange={value => void patch({ mode: value })}
      />
      {offersCategory && (
        <SelectField
          label="Category"
          fieldWidth="11rem"
          value={category}
          options={categories}
          onValueChange={value => void patch({ category: value })}
        />
      )}
    </>
  );
}

/** The names to choose from. A choice in force is offered, and so seen, even when no bill of the period has it. */
function namedOptions(names: readonly string[], chosen: string) {
  // With names A and B and C chosen, the options are All, A, B and C. An empty choice adds
  // nothing, as All already stands for it.
  const missing = chosen && !names.includes(chosen) ? [chosen] : [];
  return [
    { value: '', label: '* All' },
    ...[...names, ...missing].map(name => ({ value: name, label: name })),
  ];
}
