import { formatFixedAmount } from '~/kit/figures/formats';
import styles from './account-summary.module.css';
import type { CashDiscountSummary } from './model';

interface AccountSummaryProps {
  summary: CashDiscountSummary;
  /** "Recd. Amt.", or "Paid Amt." */
  receivedTitle: string;
}

/** Below the printed lines: what each range of days has brought. */
export function AccountSummary({ summary, receivedTitle }: AccountSummaryProps) {
  const { opening, rows, received, discount } = summary;
  return (
    <table className={styles.summary}>
      <caption>[A/c Summary]</caption>
      <thead>
        <tr>
          <th scope="col">Days Range</th>
          <th scope="col">{receivedTitle}</th>
          <th scope="col">Disc %</th>
          <th scope="col">Disc. Amt.</th>
        </tr>
      </thead>
      <tbody>
        {opening > 0 && (
          <tr>
            <td>Op.Balance</td>
            <td>{formatFixedAmount(opening)} [-]</td>
            <td />
            <td />
          </tr>
        )}
        {rows.map(row => (
          <tr key={row.label}>
            <td>{row.label}</td>
            <td>{formatFixedAmount(row.received)}</td>
            <td>{formatFixedAmount(row.rate)}</td>
            <td>{formatFixedAmount(row.discount)}</td>
          </tr>
        ))}
      </tbody>
      <tfoot>
        <tr>
          <td>Totals</td>
          <td>{formatFixedAmount(received)}</td>
          <td />
          <td>{formatFixedAmount(discount)}</td>
        </tr>
      </tfoot>
    </table>
  );
}
