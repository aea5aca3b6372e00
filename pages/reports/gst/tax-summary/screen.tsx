/*
 * Shows the GSTR-3B summary: input and output lines, their sums and the balance between them. The
 * address and useGstPeriod give the query its basis and dates, buildGstr3bModel turns the answered
 * rows into the view, and the status line reads its sums from that model. From here two ways lead
 * to the screen of the bills, both through showBills: opening a line, which passes on its kind,
 * account and rates, and asking for the differences.
 */
import { useNavigate } from '@tanstack/react-router';
import {
  getGstTaxSummary,
  type TaxSummaryRow,
} from '@zarvo/native-contract/books/reports/gst/gst-tax-summary';
import { counted } from '@zarvo/values/format';
import { useMemo } from 'react';
import { ToolButton } from '~/kit/document/tool-button';
import { formatFixedAmount } from '~/kit/figures/formats';
import { KeyedText } from '~/kit/keyboard/key-hint';
import { useReportAnswer } from '~/kit/report/report-answer';
import { PeriodFields } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { booksQuery } from '~/runtime/books/call-books';
import { changeGstPeriod, useGstPeriod } from '../gst-period';
import { PurchaseBasisField } from '../purchase-basis-field';
import { gstr3bDetailsDefaults } from '../tax-bills/route';
import { gstr3bColumns, gstr3bPaper } from './columns';
import { buildGstr3bModel } from './model';
import { parseGstr3bSearch, AppReportsGstReportsGstr3bIndexRoute as Route } from './route';
import styles from './screen.module.css';

/**
 * A constant, so that the model isn't built anew on each render before an answer is there.
 */
const NO_ROWS: TaxSummaryRow[] = [];

export function Screen() {
  const search = Route.useSearch();
  // Without an at in the address, the period fields take the focus when the screen opens.
  const { basis, at } = search;
  const patch = useSearchPatch(parseGstr3bSearch);
  const navigate = useNavigate();
  // The start and end from here, rather than the dates in the search, go both into the query and
  // into the address of the bills, so that the two screens cover the same days.
  const period = useGstPeriod(search, patch);
  const { start, end } = period;
  // The summary needs only the rows and the differences, so the query asks to leave the details
  // out. The screen of the bills asks for them itself.
  const { answer, state } = useReportAnswer(
    booksQuery(getGstTaxSummary, {
      query: { start_date: start, end_date: end, purchase_date_basis: basis, without_details: 'true' },
    }),
    Boolean(start && end),
  );
  const rows = answer?.data.rows ?? NO_ROWS;
  const model = useMemo(() => buildGstr3bModel(rows, gstr3bColumns), [rows]);
  // Only the number of differences is used here, for the notice in the status line; it is 0 until
  // an answer comes, which hides the notice.
  const differences = answer?.data.differences.length ?? 0;
  // The input tax less the output tax. Below 0 it is also shown as an amount to pay with its sign
  // turned: a balance of -700 gives 700 to pay.
  const { tax: balance = 0 } = model.totals;

  // The order of the spreads counts: the defaults clear the kind, account, rates and diff, then
  // come this screen's period and basis, and the line's own values last. Without the basis the
  // bills would be picked by the default one and might not add up to the line they were opened
  // from.
  const showBills = (line: Partial<typeof gstr3bDetailsDefaults>) => {
    const bills = { ...gstr3bDetailsDefaults, start_date: start, end_date: end, basis, ...line };
    void navigate({ to: '/reports/gst-reports/gstr-3b/details', search: bills });
  };
  // Takes no argument, so that it can serve the button and the key alike without the click event
  // being taken for a line.
  const showDifferences = () => showBills({ diff: true });

  return (
    <StockVariantScreen
      title="GSTR-3B"
      help={HELP}
      prefix="gstr3b"
      search={search}
      patch={patch}
      actions={<ToolButton job="view" label="Differences" onClick={showDifferences} />}
      keys={{ view: showDifferences }}
      legend={[['view', 'Differences']]}
      fields={
        <>
          <PeriodFields
            prefix="gstr3b"
            period={period}
            patch={patch}
            autoFocus={!at}
            changed={changeGstPeriod}
          />
          <PurchaseBasisField basis={basis} onBasis={value => void patch({ basis: value })} />
        </>
      }
      things="lines"
      totalLabel="Balance Input"
      table={gstr3bColumns}
      view={model}
      sortKeys={[]}
      markable={false}
      findable={false}
      pinned={2}
      pinnedEnd={1}
      {...state}
      emptyText="No GST bills in this period."
      status={
        <>
          <span>Total input {formatFixedAmount(model.input.tax ?? 0)}</span>
          <span>Total output {formatFixedAmount(model.output.tax ?? 0)}</span>
          <strong>Balance input {formatFixedAmount(balance)}</strong>
          {balance < 0 && <strong>To pay {formatFixedAmount(-balance)}, less earlier credit</strong>}
          <span>
            IGST input {formatFixedAmount(model.input.igst ?? 0)} · output{' '}
            {formatFixedAmount(model.output.igst ?? 0)} · balance {formatFixedAmount(model.totals.igst ?? 0)}
          </span>
          {differences > 0 && (
            <span className={styles.alert}>
              <KeyedText>{`${counted(differences, 'bill')} with CGST differences (F5)`}</KeyedText>
            </span>
          )}
        </>
      }
      onOpen={row => {
        // The heading of a side can be opened too, but it has no account or rates to list bills
        // by.
        if (row.kind !== 'line') return;
        const { cgstRate, sgstRate, igstRate } = row.figures;
        // The rates travel as text, in the form the bills are compared in: CGST 9, SGST 9 and IGST
        // 0 become "9", "9" and "0". A zero has to be sent as well, because an empty rate matches
        // no bill.
        const rates = { cgst: String(cgstRate), sgst: String(sgstRate), igst: String(igstRate) };
        showBills({ type: row.text.type ?? '', account: row.item, ...rates });
      }}
      openLabel="Bills of the line"
      jumpLabel="Jump to account"
      prints={printed => [gstr3bPaper(printed, search)]}
    />
  );
}

/**
 * The F5 named here and in the status line is plain text, so a change of the key behind "view" has
 * to be made in both places.
 */
const HELP = (
  <>
    <p>
      Input tax is that of purchases, other purchases and debit notes received, less purchase returns and
      credit notes received; output tax that of sales, other sales and debit notes issued, less sales returns
      and credit notes issued. Each line is one trading account at one rate. What a supplier without a GSTIN
      charged stands with its whole price at the rate 0.
    </p>
    <p>
      Purchases count by the day on which they were received or by the supplier's invoice date, everything
      else by its own date. Enter lists the bills of a line; F5 lists the bills whose CGST is not the rate on
      the gross amount.
    </p>
  </>
);
