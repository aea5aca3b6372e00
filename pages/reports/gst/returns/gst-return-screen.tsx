/*
 * Shows one table of GSTR-1 or GSTR-2 with its filters, files and prints. The search and the
 * period make the query, and its answer becomes a section of columns, lines and totals. The table,
 * the list, the sort keys, the counts of dealers and the prints are all drawn from that one
 * section, so they cannot tell of different answers. A choice in a field goes out through `patch`
 * and comes back as a new `search`; the component holds no copy of it.
 */
import {
  getGstReturnRegister,
  getReturnLines,
} from '@zarvo/native-contract/books/reports/gst/gst-return-register';
import { counted } from '@zarvo/values/format';
import { useMemo } from 'react';
import { Checkbox } from '~/kit/fields/checkbox';
import { SelectField } from '~/kit/fields/select';
import { formatFixedAmount } from '~/kit/figures/formats';
import { type ShownQuery, useReportAnswer } from '~/kit/report/report-answer';
import { PeriodFields } from '~/kit/report/report-period';
import type { SearchPatch } from '~/kit/report/report-search';
import { plainView } from '~/kit/report/report-view';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { booksQuery } from '~/runtime/books/call-books';
import { useOpenBill } from '~/runtime/navigation/open-bill';
import { changeGstPeriod, useGstPeriod } from '../gst-period';
import { PurchaseBasisField } from '../purchase-basis-field';
import { returnColumns, returnPaper, returnTitle, viewLabel } from './columns';
import { FilingTools } from './filing-tools';
import { GstReturnHelp } from './help';
import type { GstReturnLine } from './return-column';
import {
  type GstReturnSearch,
  type GstReturnType,
  gstReturnHsnOptions,
  gstReturnOrderOptions,
  gstReturnViews,
} from './route';
import { buildReturnSection, type ReturnDealerCounts } from './section';
import type { ReturnAnswer } from './section-table';

interface GstReturnScreenProps {
  type: GstReturnType;
  search: GstReturnSearch;
  patch: SearchPatch<GstReturnSearch>;
}

/** One table of GSTR-1 or GSTR-2. */
export function GstReturnScreen({ type, search, patch }: GstReturnScreenProps) {
  // An empty `at` puts the focus on the period when the screen opens; with a line to return to,
  // the period does not take it.
  const { view, q, sort, at } = search;
  const isSales = type === 'gstr1';
  const openBill = useOpenBill();
  const period = useGstPeriod(search, patch);
  // The dates of `period` are spread last and so replace those of the search. Nothing is to be
  // asked until both ends of the period are there, which is what the second argument says.
  const { answer, state } = useReportAnswer(
    gstReturnQuery(type, { ...search, ...datesOf(period) }),
    Boolean(period.start && period.end),
  );
  const register = answer?.data;
  // The find text and the sort are applied here and are not part of the query, so changing them
  // works on the answer already held. Until the first answer `register` is undefined, and a
  // section must come back all the same, since its columns and lines are read right below.
  const section = useMemo(
    () => buildReturnSection(type, register, { view, q, sort }),
    [type, register, view, q, sort],
  );
  // The lines are copied because the section's own array is not to be changed by whoever takes the
  // list.
  const list = useMemo(() => plainView([...section.lines], section.totals), [section]);
  const table = useMemo(() => returnColumns(section.columns), [section.columns]);
  const label = viewLabel(type, view);

  return (
    <StockVariantScreen<GstReturnLine>
      title={returnTitle(type)}
      help={<GstReturnHelp type={type} />}
      prefix={type}
      search={search}
      patch={patch}
      actions={<FilingTools type={type} view={view} period={period} section={section} />}
      fields={
        <>
          <PeriodFields
            prefix={type}
            period={period}
            patch={patch}
            autoFocus={!at}
            changed={changeGstPeriod}
          />
          {isSales ? (
            <>
              <SelectField
                label="HSN"
                fieldWidth="7rem"
                value={search.hsn}
                options={gstReturnHsnOptions}
                onValueChange={hsn => void patch({ hsn })}
              />
              <Checkbox
                label="Include hamali"
                checked={search.hamali}
                onCheckedChange={hamali => void patch({ hamali })}
              />
              <Checkbox
                label="Include exempted sales"
                checked={search.exempted}
                onCheckedChange={exempted => void patch({ exempted })}
              />
            </>
          ) : (
            <PurchaseBasisField
              label="Report by"
              basis={search.basis}
              onBasis={value => void patch({ basis: value })}
            />
          )}
          <SelectField
            label="Order"
            fieldWidth="7.5rem"
            value={search.order}
            options={gstReturnOrderOptions}
            onValueChange={order => void patch({ order })}
          />
          <SelectField
            label="View"
            fieldWidth="9rem"
            value={view}
            options={gstReturnViews[type]}
            onValueChange={chosen => void patch({ view: chosen, sort: '', sel: [], at: '' })}
          />
        </>
      }
      findPlaceholder="Party, bill, GSTIN…"
      things="lines"
      table={table}
      widthKey={`${returnTitle(type)} ${label}`}
      view={list}
      sortKeys={section.columns.map(({ key }) => key)}
      {...state}
      emptyText={`No ${label} lines in this period.`}
      status={<DealerCounts dealers={section.dealers} />}
      namesOf={({ cells }) => [section.jump, 'invoice_number', 'gstin'].map(key => String(cells[key] ?? ''))}
      jumpText={({ cells }) => String(cells[section.jump] ?? '')}
      pinned={1}
      pinnedEnd={SUMS.includes(section.columns.findLast(({ fixed }) => !fixed)?.key ?? '') ? 1 : 0}
      openLabel="Bill"
      {...(section.lines.some(({ invoiceId }) => invoiceId) && {
        // Handed over only if at least one line stands for a bill, so a table of mere sums offers
        // no opening. In a mixed table the check is made again for each row: a group row has no
        // `invoiceId`, and a line without a bill has an empty one.
        onOpen: row => {
          if ('invoiceId' in row && row.invoiceId) openBill(row.invoiceId);
        },
      })}
      prints={printed => [returnPaper(printed, section.columns, type, search)]}
    />
  );
}

/** The columns of a line's sum: the last one of them stays in sight. */
const SUMS = ['taxable', 'value'];

/**
 * Renames the ends of a period to the names that the search and the books use.
 */
function datesOf({ start, end }: { start: string; end: string }) {
  return { start_date: start, end_date: end };
}

/**
 * Builds the question to the books for one table. One register answer serves every view but
 * `b2cs-details`, which needs the single lines as well and so joins a second question to the
 * first.
 */
function gstReturnQuery(
  type: GstReturnType,
  search: GstReturnSearch & ReturnType<typeof datesOf>,
): ShownQuery<{ data: ReturnAnswer }> {
  const isSales = type === 'gstr1';
  // The books take these switches as the texts 'true' and 'false'.
  const flag = (isOn: boolean) => (isOn ? 'true' : 'false');
  // What both questions share, so that the register and its lines are asked for the same period,
  // return and order. Sales have no choice of date and are sent as 'posting', whatever basis the
  // search still carries.
  const choice = {
    start_date: search.start_date,
    end_date: search.end_date,
    return_type: type,
    purchase_date_basis: isSales ? 'posting' : search.basis,
    order_by: search.order,
  } as const;
  // The checkboxes say what to include, but the books ask what to exclude, hence the negations.
  // With "Include hamali" off, GSTR-1 sends exclude_other_charges 'true'. GSTR-2 sends 'false' for
  // both, as it has no such checkboxes and must not be narrowed by values it does not show.
  const register = booksQuery(getGstReturnRegister, {
    query: {
      ...choice,
      exclude_irn_generated_invoices: 'false',
      hsn_grouping: search.hsn,
      exclude_exempt_b2b: flag(isSales && !search.exempted),
      exclude_other_charges: flag(isSales && !search.hamali),
    },
  });
  if (search.view !== 'b2cs-details') return register;
  const lines = booksQuery(getReturnLines, { query: choice });
  // The added 'lines' keeps this answer apart from the plain register in the cache. Under the same
  // key, a register without lines could be taken for this one.
  return {
    queryKey: [...register.queryKey, 'lines'],
    queryFn: async asking => {
      // Both are asked at the same time, and if either fails the whole answer fails, so the view
      // never shows the register without its lines. The rows are then laid into the register's
      // data as `lines`.
      const [{ data }, listed] = await Promise.all([register.queryFn(asking), lines.queryFn(asking)]);
      return { data: { ...data, lines: listed.data.rows } };
    },
  };
}

/**
 * Writes the same three figures for dealers with a GSTIN and for all others, each as a count of
 * bills, the invoice value and the taxable value.
 */
function DealerCounts({ dealers: { gstn, others } }: { dealers: ReturnDealerCounts }) {
  const text = ({ bills, invoiceValue, taxable }: ReturnDealerCounts['gstn']) =>
    `${counted(bills, 'bill')} · inv. value ${formatFixedAmount(invoiceValue)} · tax. value ${formatFixedAmount(taxable)}`;
  return (
    <>
      <span>GSTN dealers: {text(gstn)}</span>
      <span>Non GSTN dealers: {text(others)}</span>
    </>
  );
}
