import type { BillLine, BillTax } from '@zarvo/bill-model/bill-line';
import { amountAfterStage, amountBeforeStage, stageAmount, stagePercent } from '@zarvo/bill-model/discounts';
import { setDiscountAmount, setDiscountPercent } from '@zarvo/bill-model/line-changes';
import { type KeyboardEvent, memo } from 'react';
import { formatGridAmount, formatGridPercent, twoDecimals } from '~/entry/grid-formats';
import { NumberCell } from '~/entry/number-cell';
import { saveFromDialog } from '~/entry/save-from-dialog';
import { Dialog, DialogContent, DialogHeader, DialogTitle } from '~/kit/fields/dialog';
import { isPlainEnter } from '~/kit/keyboard/key-event';
import { focusAndSelect } from '~/kit/keyboard/page-elements';
import type { BillSheet } from './bill-sheet';
import styles from './discounts-dialog.module.css';

const STAGES = [0, 1, 2];

interface DiscountsDialogProps {
  /** The dialog is open while there is a line. */
  line: BillLine | undefined;
  tax: BillTax;
  sheet: BillSheet;
  onClose: () => void;
}

/** The stages of a line's discount, each taken from what the ones before it leave. */
export const DiscountsDialog = memo(function DiscountsDialog(props: DiscountsDialogProps) {
  const { line, onClose } = props;
  return (
    <Dialog open={line !== undefined} onOpenChange={open => !open && onClose()}>
      {line && (
        <DialogContent
          className={styles.discounts ?? ''}
          onKeyDown={saveFromDialog(onClose)}
          initialFocus={() => document.getElementById(`discount-${firstFreeStage(line)}`)}
        >
          <Stages {...props} line={line} onDone={onClose} />
        </DialogContent>
      )}
    </Dialog>
  );
});

function firstFreeStage({ discounts }: BillLine): number {
  return Math.min(discounts.findLastIndex(({ value }) => value !== 0) + 1, STAGES.length - 1);
}

type StagesProps = DiscountsDialogProps & { line: BillLine; onDone: () => void };

function Stages({ line, tax, sheet, onDone }: StagesProps) {
  const { hasGstin } = tax;
  const problem = line.discount_error;
  const isPerUnit = line.discounts.some(({ basis }) => basis === 'per_converted_unit');
  const goOn = (event: KeyboardEvent) => {
    if (!isPlainEnter(event)) return;
    event.preventDefault();
    const cells: EventTarget[] = [...event.currentTarget.querySelectorAll('input')];
    const next = cells[cells.indexOf(event.target) + 1];
    if (next instanceof HTMLElement) focusAndSelect(next);
    else onDone();
  };
  return (
    <>
      <DialogHeader>
        <DialogTitle>Discounts: {line.name}</DialogTitle>
        <p className={styles.note}>
          Value {hasGstin ? 'before GST' : 'including GST'} {formatGridAmount(amountBeforeStage(line))}. Each
          discount is taken from what the ones before it leave.
        </p>
      </DialogHeader>
      <table aria-label="Discounts" className={styles.stages} onKeyDown={goOn}>
        <thead>
          <tr>
            <th>Disc.</th>
            <th>%</th>
            <th>Amount</th>
            <th>Leaves</th>
          </tr>
        </thead>
        <tbody>
          {STAGES.map(stage => (
            <tr key={stage}>
              <th scope="row">{stage + 1}</th>
              <td>
                <NumberCell
                  id={`discount-${stage}`}
                  cell={`disc${stage + 1}`}
                  label={`Discount ${stage + 1} %`}
                  format={formatGridPercent}
                  value={stagePercent(line, stage)}
                  problem={problem}
                  onValue={value =>
                    sheet.updateLine(line.id, (old, tax) => setDiscountPercent(old, value, tax, stage))
                  }
                />
              </td>
              <td>
                <NumberCell
                  cell={`discAmt${stage + 1}`}
                  label={`Discount ${stage + 1} amount`}
                  value={stageAmount(line, stage)}
                  problem={problem}
                  onValue={value =>
                    sheet.updateLine(line.id, (old, tax) => setDiscountAmount(old, value, tax, stage))
                  }
                />
              </td>
              <td className={styles.leaves}>
                {line.discounts[stage]?.value ? formatGridAmount(amountAfterStage(line, stage)) : ''}
              </td>
            </tr>
          ))}
        </tbody>
      </table>
      {isPerUnit && (
        <p className={styles.note}>
          A discount recorded per {line.converted_unit || 'unit'} is shown as its amount; typing replaces it.
        </p>
      )}
      {problem && (
        <p role="alert" className={styles.problem}>
          {problem}
        </p>
      )}
      <p className={styles.outcome}>
        <span>
          Discount <b>{twoDecimals(line.discount_amount)}</b>
        </span>
        <span>
          {hasGstin ? 'Taxable' : 'Amount'}{' '}
          <b>{formatGridAmount(hasGstin ? line.taxable_amount : line.net_amount)}</b>
        </span>
      </p>
    </>
  );
}
