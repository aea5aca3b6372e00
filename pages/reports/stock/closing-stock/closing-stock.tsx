/*
 * Draws the closing stock screen for whichever report hands in its lines, day and tax. Filtering,
 * sorting and totals happen here on the lines given; day and tax go back to the caller through
 * callbacks, as it alone knows their names in its address. From the lines come three things side
 * by side: the view, the notes on units whose cost is missing or open, and the manufacturers on
 * offer. View and notes share most filters but not the one for zero balances. Paper gets the same
 * search and table as the screen.
 */
import { counted } from '@zarvo/values/format';
import { type ReactNode, useMemo } from 'react';
import { Checkbox } from '~/kit/fields/checkbox';
import { SelectField } from '~/kit/fields/select';
import { formatReportAmount } from '~/kit/figures/formats';
import { useLastingOffer } from '~/kit/filters/lasting-offer';
import type { AnswerState } from '~/kit/report/report-answer';
import { AsOnField, type ReportPeriod } from '~/kit/report/report-period';
import type { SearchPatch } from '~/kit/report/report-search';
import { distinctNames, isGroupRow, type ReportLine, type ReportRow } from '~/kit/report/report-view';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { useOpenStockLedger } from '../open-stock-ledger';
import { stockLineClass } from '../stock-columns';
import { NamesSelect } from '../stock-fields';
import { useCategories, useCompanyParticulars } from '../stock-items';
import { closingStockColumns, closingStockPaper } from './columns';
import { buildClosingStockView, chosenLines, closingStockNotes } from './model';
import {
  type ClosingStockChoices,
  type ClosingStockTax,
  closingStockHideable,
  closingStockSortKeys,
  closingStockTaxOptions,
} from './search';

interface ClosingStockProps {
  title: string;
  /** The help's words on what this value is, and how it comes about. */
  help: string;
  search: ClosingStockChoices;
  /**
   * Patches the choices that both reports share; day and tax go through `onDay` and `onTax`
   * instead.
   */
  patch: SearchPatch<ClosingStockChoices>;
  /**
   * All lines of the report before any filter, since the manufacturers on offer are drawn from
   * them too.
   */
  lines: readonly ReportLine[];
  state: AnswerState;
  /**
   * The stock stands at `end`; `start` serves the ledger that is opened from a line.
   */
  day: ReportPeriod;
  tax: ClosingStockTax;
  /** Called with another day. Day and tax have other names in each report's address. */
  onDay: (day: string) => void;
  onTax: (tax: ClosingStockTax) => void;
  /**
   * What only the statement has, which is several reports in one: their names, the choice among them, and the choice of
   * a rate.
   */
  report?: { name: string; choice: ReactNode; rate: ReactNode };
}

/**
 * The screen for what the stock is worth at the close of a day: as far as its cost is known, or as final accounts value
 * it.
 */
export function ClosingStock(props: ClosingStockProps) {
  const { title, search, patch, lines, state, day, tax, report } = props;
  const { categories, mfr, zero, sort, q, at } = search;
  const openLedger = useOpenStockLedger();
  const known = useCategories();
  const company = useCompanyParticulars();
  // Taken from the unfiltered lines, so choosing one manufacturer doesn't remove the others from
  // the select.
  const companies = useMemo(() => distinctNames(lines.map(line => line.text.manufacturer ?? '')), [lines]);
  // A chosen manufacturer counts as a reason to offer the select even if no line names one;
  // otherwise the filter would stay on with no field to take it off.
  const offersCompanies = useLastingOffer(
    'closing-manufacturer',
    companies.length > 0 || mfr.length > 0,
    lines.length > 0,
  );
  // The columns depend on the categories, as the category column is hidden when exactly one is
  // chosen.
  const table = useMemo(() => closingStockColumns(categories), [categories]);
  const view = useMemo(
    () => buildClosingStockView(lines, { categories, mfr, zero, sort, q }, table),
    [lines, categories, mfr, zero, sort, q, table],
  );
  // Leaves out `zero` on purpose. An item sold before its bill came may have no quantity and no
  // value, so the view drops it, but its missing cost still has to be told.
  const notes = useMemo(
    () => closingStockNotes(chosenLines(lines, { categories, mfr, q })),
    [lines, categories, mfr, q],
  );
  const { value = 0 } = view.totals;

  // Opens the item's ledger up to the day of the stock; group rows have no item to open.
  const open = (row: ReportRow) => {
    if (isGroupRow(row)) return;
    // Falls back to the end day when there is no start or it lies after the end. With an end of
    // 2025-06-01, a start of 2025-07-01 gives a ledger of that one June day. The days compare as
    // text, which needs the year-first form.
    const start = day.start && day.start <= day.end ? day.start : day.end;
    openLedger(row, start, day.end);
  };

  // Changing the categories empties the manufacturers in the same patch, as those chosen may not
  // occur in the new ones. Each note is its own React key, so no two may read alike. With marked
  // lines, paper works out the notes again from the printed rows; the screen's notes would speak
  // of items that aren't on it.
  return (
    <StockVariantScreen
      title={title}
      help={
        <>
          <p>{props.help}</p>
          <p>
            Cost layers show the receipts used, quantity × rate. F2 marks items; F10 then prints only the
            marked items. Enter opens the item's stock ledger.
          </p>
        </>
      }
      prefix="closing"
      search={search}
      patch={patch}
      fields={
        <>
          {report?.choice}
          <NamesSelect
            label="Category"
            options={known.categories.map(({ name }) => name)}
            value={categories}
            loading={known.loading}
            onChange={value => void patch({ categories: value, mfr: [] })}
          />
          <AsOnField prefix="closing" period={day} autoFocus={!report && !at} onDate={props.onDay} />
          <SelectField
            id="closing-tax"
            label="Tax"
            fieldWidth="9rem"
            value={tax}
            options={closingStockTaxOptions}
            onValueChange={props.onTax}
          />
          {report?.rate}
          {offersCompanies && (
            <NamesSelect
              label="Manufacturer"
              options={companies}
              value={mfr}
              onChange={value => void patch({ mfr: value })}
            />
          )}
          <Checkbox
            id="closing-zero"
            label="Zero balances"
            checked={zero}
            onCheckedChange={checked => void patch({ zero: checked })}
          />
        </>
      }
      things="items"
      table={table}
      view={view}
      sortKeys={closingStockSortKeys}
      firstSort="item"
      hideable={closingStockHideable}
      {...state}
      emptyText="No closing stock for these choices."
      status={
        <>
          <span>{counted(view.lines.length, 'item')}</span>
          <span>Closing stock value {formatReportAmount(value)}</span>
          {notes.map(note => (
            <span key={note}>{note}</span>
          ))}
          <span>Stock at the close of the day · tax {tax}</span>
        </>
      }
      rowClass={stockLineClass}
      onOpen={open}
      jumpLabel="Jump to item"
      prints={printed => [
        closingStockPaper(printed, {
          day: day.end,
          tax,
          search,
          company,
          report: report?.name ?? '',
          notes: printed.marked ? closingStockNotes(printed.rows) : notes,
        }),
      ]}
    />
  );
}
