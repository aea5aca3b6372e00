/*
 * Writes the line below the rate difference list: the differences of purchases and sales with
 * their returns and nets, then the balance, the unsaved prices and the last message where there
 * are any. It only formats what it is given and takes the nets from the same function as the
 * paper.
 */
import { counted } from '@zarvo/values/format';
import { formatFixedAmount } from '~/kit/figures/formats';
import { SaveHint } from '~/kit/keyboard/key-hint';
import { type ByKind, rateDifferenceNets } from './model';
import styles from './screen.module.css';

interface DifferenceStatusProps {
  byKind: ByKind;
  balance: string;
  /** How many prices were typed and aren't saved yet. */
  unsaved: number;
  /**
   * An empty text shows nothing. A success is announced politely as a status, anything else at
   * once as an alert.
   */
  message: string;
  /** The message tells of a success. */
  isDone: boolean;
}

export function DifferenceStatus({ byKind, balance, unsaved, message, isDone }: DifferenceStatusProps) {
  const { purchases, sales } = rateDifferenceNets(byKind);
  return (
    <>
      <span>
        Purchases Diff. {formatFixedAmount(byKind.PIN)} · Pur. Ret. {formatFixedAmount(byKind.PR)} · Net{' '}
        <b>{formatFixedAmount(purchases)}</b>
      </span>
      <span>
        Sales Diff. {formatFixedAmount(byKind.SIN)} · Sl. Ret. {formatFixedAmount(byKind.SR)} · Net{' '}
        <b>{formatFixedAmount(sales)}</b>
      </span>
      {balance && <span>Running Balance {balance}</span>}
      {unsaved > 0 && (
        <span>
          <SaveHint>{`${counted(unsaved, 'price')} not saved`}</SaveHint>
        </span>
      )}
      {message && (
        <span role={isDone ? 'status' : 'alert'} className={isDone ? undefined : styles.message}>
          {message}
        </span>
      )}
    </>
  );
}
