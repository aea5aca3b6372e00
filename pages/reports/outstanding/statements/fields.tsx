/*
 * Draws the choices above an outstanding statement. The variant of the kind tells which fields
 * there are, and a few kinds add fields of their own. No choice is kept here: values come from the
 * search, and a change goes back as a patch with just the choices it touches. Some patches also
 * clear a second choice that would no longer fit.
 */
import { useQuery } from '@tanstack/react-query';
import { listCategories, listItems } from '@zarvo/native-contract/books/items/items';
import { optionsOf } from '~/kit/choose/options-of';
import { Checkbox } from '~/kit/fields/checkbox';
import { NumberField } from '~/kit/fields/number-field';
import { SelectField } from '~/kit/fields/select';
import { ReportMultiSelect } from '~/kit/filters/report-multi-select';
import { AsOnField, PeriodFields, type ReportPeriod } from '~/kit/report/report-period';
import type { SearchPatch } from '~/kit/report/report-search';
import { booksQuery } from '~/runtime/books/call-books';
import { groupLabel } from './paper';
import type { OutstandingSearch } from './route';
import {
  bookDebitsSides,
  type OutstandingKind,
  outstandingAgedOptions,
  outstandingBasisOptions,
  outstandingGroupByOptions,
  outstandingVariants,
  outstandingViewOptions,
} from './variants';

/**
 * The search and its patch belong together: a field shows the search, so a change is seen only
 * once the patch has come back through it.
 */
interface OutstandingFieldsProps {
  kind: OutstandingKind;
  search: OutstandingSearch;
  patch: SearchPatch<OutstandingSearch>;
  period: ReportPeriod;
  /** The groups that the present answer has. */
  groupChoices: readonly string[];
  /**
   * Covers the choice of groups, whose options come from the answer; the category field has a
   * loading state of its own.
   */
  loading: boolean;
}

export function OutstandingFields(props: OutstandingFieldsProps) {
  const { kind, search, patch, period, groupChoices, loading } = props;
  // A variant without parties, balances, a summary or a group title leaves the matching field out,
  // so a new kind is set up mostly in the variants.
  const {
    asOn,
    partyLabel = 'Report type',
    parties,
    groupTitle,
    balances,
    summary,
  } = outstandingVariants[kind];
  // The prefix has the kind in it, which keeps the date fields of different statements apart.
  // Focus is asked for only while the search has no place to return to in its at value.
  const dates = { prefix: `outstanding-${kind}`, period, autoFocus: !search.at };
  // The month view has no use for the choice of zero balances, so that checkbox is hidden with it.
  const isMonthly = search.view === 'monthly';
  // Changing the grouping empties the chosen groups, because an area is no representative and the
  // old names would match nothing. Changing the summary clears the sort, since the sorted column
  // may be one that is now hidden. The group options join those of the answer with those chosen:
  // with A and B in the answer and C chosen, the list has A, B and C, so C can still be taken off.
  return (
    <>
      {asOn ? (
        <AsOnField {...dates} onDate={end_date => void patch({ end_date })} />
      ) : (
        <PeriodFields {...dates} patch={patch} />
      )}
      {parties && (
        <SelectField
          label={partyLabel}
          fieldWidth={kind === 'supplier' ? '15rem' : '12rem'}
          value={search.party}
          options={parties}
          onValueChange={party => void patch({ party })}
        />
      )}
      {(kind === 'detail' || kind === 'category') && (
        <SelectField
          label="Group by"
          fieldWidth="12rem"
          value={search.group_by}
          options={outstandingGroupByOptions}
          onValueChange={group_by => void patch({ group_by, groups: [] })}
        />
      )}
      {kind === 'category' && (
        <CategoriesField chosen={search.categories} onChange={categories => void patch({ categories })} />
      )}
      {groupTitle && (
        <ReportMultiSelect
          dense
          label={groupLabel(kind, search)}
          allLabel="* All"
          value={search.groups}
          options={[...new Set([...groupChoices, ...search.groups])].map(value => ({ value, label: value }))}
          loading={loading}
          onChange={groups => void patch({ groups })}
        />
      )}
      {kind === 'detail' && (
        <SelectField
          label="View"
          fieldWidth="11rem"
          value={search.view}
          options={outstandingViewOptions}
          onValueChange={view => void patch({ view })}
        />
      )}
      {kind === 'book-debits' && <BookDebitsFields search={search} patch={patch} />}
      {balances && (
        <SelectField
          label={kind === 'creditors' ? 'Statement' : 'Balances'}
          fieldWidth={kind === 'creditors' ? '13rem' : '9.5rem'}
          value={search.balance}
          options={balances}
          onValueChange={balance => void patch({ balance })}
        />
      )}
      {kind === 'creditors' && <BoundsFields search={search} patch={patch} />}
      {summary && (
        <Checkbox
          label="Summary"
          checked={search.summary}
          onCheckedChange={checked => void patch({ summary: checked, sort: '' })}
        />
      )}
      {!isMonthly && kind !== 'book-debits' && (
        <Checkbox
          label="Zero balances"
          checked={search.zero}
          onCheckedChange={zero => void patch({ zero })}
        />
      )}
    </>
  );
}

type ChoiceProps = Pick<OutstandingFieldsProps, 'search' | 'patch'>;

/**
 * Days, balances and the basis go into the query, so changing one asks the engine again; the
 * report type only filters the lines and columns at hand. A balance other than credit is shown as
 * debit, the same reading as the query has, so the field and the figures agree.
 */
function BookDebitsFields({ search, patch }: ChoiceProps) {
  return (
    <>
      <NumberField
        label="No. of days"
        fieldWidth="9rem"
        max={999}
        value={search.days}
        onValueChange={days => void patch({ days })}
      />
      <SelectField
        label="Balances"
        fieldWidth="12rem"
        value={search.balance === 'credit' ? 'credit' : 'debit'}
        options={bookDebitsSides}
        onValueChange={balance => void patch({ balance })}
      />
      <SelectField
        label="Rep. type"
        fieldWidth="14rem"
        value={search.aged}
        options={outstandingAgedOptions}
        onValueChange={aged => void patch({ aged })}
      />
      <SelectField
        label="Based on"
        fieldWidth="17rem"
        value={search.basis}
        options={outstandingBasisOptions}
        onValueChange={basis => void patch({ basis })}
      />
    </>
  );
}

/**
 * The lower bound wins: while it is above zero the upper one is disabled, and the model ignores it
 * as well. With 500 and 200 filled in, accounts of 500 or more are listed and the 200 waits until
 * the first is cleared.
 */
function BoundsFields({ search: { min, max }, patch }: ChoiceProps) {
  // Zero stands for no bound in the model, hence the blank in place of a zero.
  const bound = { fieldWidth: '12rem', max: 99_999_999.99, blankZero: true };
  return (
    <>
      <NumberField
        {...bound}
        label="Balance >="
        value={min}
        onValueChange={next => void patch({ min: next })}
      />
      <NumberField
        {...bound}
        label="Balance <="
        disabled={min > 0}
        value={max}
        onValueChange={next => void patch({ max: next })}
      />
    </>
  );
}

interface CategoriesFieldProps {
  chosen: readonly string[];
  /**
   * Receives the whole new choice, not the one category that changed.
   */
  onChange: (categories: string[]) => void;
}

/** Chooses categories: only those that some item has, and those that are chosen already. */
function CategoriesField({ chosen, onChange }: CategoriesFieldProps) {
  // Both lists start as empty arrays, so the field can be drawn before they arrive.
  const { data: categories = [], isPending } = useQuery(booksQuery(listCategories));
  // The options need both lists, so the field counts as loading until the two have come; with one
  // alone it would offer too few.
  const { data: items = [], isPending: itemsPending } = useQuery(booksQuery(listItems));
  // A chosen category stays on offer even if no item has it any more, since it couldn't be
  // unticked otherwise. An id that the category list doesn't know is still left out by the filter
  // below.
  const used = new Set([...items.map(item => item.category), ...chosen]);
  return (
    <ReportMultiSelect
      dense
      label="Category"
      allLabel="* All"
      value={chosen}
      options={optionsOf(categories.filter(({ id }) => used.has(id)))}
      loading={isPending || itemsPending}
      onChange={onChange}
    />
  );
}
