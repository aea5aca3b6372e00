/*
 * Turns the worked-out cash discount summary into a print model and draws that model as a table.
 * The model carries its own column functions, so the table and the workbook sheet come from the
 * same rows; only the received column gives the workbook a different text. Totals arrive already
 * formatted and are looked up by column key.
 */
import { formatFixedAmount } from '~/kit/figures/formats';
import type { PrintColumn, ReportPrintModel } from '~/kit/report/print/print-model';
import styles from './account-summary.module.css';
import type { CashDiscountSummary, DiscountRange } from './model';

/** A row of the summary. The one for what was brought forward has neither a rate nor a discount. */
type SummaryRow = Pick<DiscountRange, 'label' | 'received'> & Partial<DiscountRange>;

/** The table of what each range of days has brought; `receivedTitle` is "Recd. Amt.", or "Paid Amt.". */
export function accountSummary(
  { opening, rows, received, discount }: CashDiscountSummary,
  receivedTitle: string,
): ReportPrintModel<SummaryRow> {
  const figure = (key: 'received' | 'rate' | 'discount', title: string): PrintColumn<SummaryRow> => ({
    key,
    title,
    kind: 'figure',
    // Tests for undefined and not for a falsy value, so a range with a rate of 0 still prints its
    // figure while the brought-forward row stays blank.
    value: row => (row[key] === undefined ? '' : formatFixedAmount(row[key])),
  });
  const receivedColumn = figure('received', receivedTitle);
  return {
    title: '[A/c Summary]',
    footer: '',
    columns: [
      { key: 'label', title: 'Days Range', kind: 'text', fill: true, value: row => row.label },
      {
        ...receivedColumn,
        // The missing rate marks the brought-forward row: 950 shows as "950.00 [-]" here, while
        // `exportValue` keeps the plain "950.00" for the workbook.
        value: row => `${receivedColumn.value(row)}${row.rate === undefined ? ' [-]' : ''}`,
        exportValue: receivedColumn.value,
      },
      figure('rate', 'Disc %'),
      figure('discount', 'Disc. Amt.'),
    ],
    rows: [...(opening > 0 ? [{ label: 'Op.Balance', received: opening }] : []), ...rows],
    totals: [
      {
        label: 'Totals',
        values: { received: formatFixedAmount(received), discount: formatFixedAmount(discount) },
      },
    ],
  };
}

/** The summary on the screen, as it stands below the printed lines. */
export function AccountSummary({ summary }: { summary: ReportPrintModel<SummaryRow> }) {
  // Totals may be absent from a model, hence the empty default. In the foot the first column takes
  // the label, and a column without a total, such as the rate, stays empty.
  const { title, columns, rows, totals = [] } = summary;
  return (
    <table className={styles.summary}>
      <caption>{title}</caption>
      <thead>
        <tr>
          {columns.map(column => (
            <th key={column.key} scope="col">
              {column.title}
            </th>
          ))}
        </tr>
      </thead>
      <tbody>
        {rows.map(row => (
          <tr key={row.label}>
            {columns.map(column => (
              <td key={column.key}>{column.value(row)}</td>
            ))}
          </tr>
        ))}
      </tbody>
      <tfoot>
        {totals.map(({ label, values }) => (
          <tr key={label}>
            {columns.map(({ key }, place) => (
              <td key={key}>{place ? values[key] : label}</td>
            ))}
          </tr>
        ))}
      </tfoot>
    </table>
  );
}
