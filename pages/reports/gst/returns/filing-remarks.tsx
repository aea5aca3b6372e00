import type { FilingRemark } from '@zarvo/native-contract/books/reports/gst/gstr-1';
import { formatDate } from '@zarvo/values/format';
import { useRef } from 'react';
import { Button } from '~/kit/fields/button';
import { Dialog, DialogContent, DialogFooter, DialogHeader, DialogTitle } from '~/kit/fields/dialog';
import { formatCount, formatFixedAmount } from '~/kit/figures/formats';
import { usePrintOnDemand } from '~/kit/report/print-on-demand';
import { useOpenBill } from '~/runtime/navigation/open-bill';
import styles from './filing-remarks.module.css';
import { remarksPaper } from './remarks-paper';

/** How many documents of a remark the dialog shows; the table B2B lists them all. */
const MOST_SHOWN = 500;

interface FilingRemarksProps {
  /** The name of the month, such as "July 2026". */
  month: string;
  remarks: readonly FilingRemark[];
  onClose: () => void;
}

/** Tells the user what he has to know of the file that he just saved, with the bills that it is about. */
export function FilingRemarks({ month, remarks, onClose }: FilingRemarksProps) {
  const list = useRef<HTMLElement>(null);
  return (
    <Dialog open={remarks.length > 0} onOpenChange={open => !open && onClose()}>
      <DialogContent className={styles.remarks ?? ''} initialFocus={list}>
        <DialogHeader>
          <DialogTitle>Before you file this month</DialogTitle>
        </DialogHeader>
        <section
          ref={list}
          // biome-ignore lint/a11y/noNoninteractiveTabindex: it is scrolled with the keys.
          tabIndex={0}
          aria-label="Before you file this month"
          className={styles.list}
        >
          {remarks.map(remark => (
            <Remark key={remark.text} {...remark} />
          ))}
        </section>
        <DialogFooter>
          <PrintRemarks month={month} remarks={remarks} />
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}

/** Prints the remarks, to lie beside whoever enters these bills on the portal. */
function PrintRemarks({ month, remarks }: Pick<FilingRemarksProps, 'month' | 'remarks'>) {
  const { print, printout } = usePrintOnDemand(() => [remarksPaper(month, remarks)]);
  return (
    <>
      <Button onClick={print}>Print</Button>
      {printout}
    </>
  );
}

function Remark({ text, documents }: FilingRemark) {
  const openBill = useOpenBill();
  const more = documents.length - MOST_SHOWN;
  return (
    <>
      <p>{text}</p>
      {documents.length > 0 && (
        <table className={styles.table}>
          <thead>
            <tr>
              {['Number', 'Date', 'Party', 'GSTIN', 'Value', 'Taxable', 'Tax'].map(title => (
                <th key={title}>{title}</th>
              ))}
            </tr>
          </thead>
          <tbody>
            {documents.slice(0, MOST_SHOWN).map(({ invoice_id, number, date, party, gstin, ...figures }) => (
              <tr key={invoice_id}>
                <td>
                  <Button look="link" onClick={() => openBill(invoice_id)}>
                    {number}
                  </Button>
                </td>
                <td>{formatDate(date)}</td>
                <td>{party}</td>
                <td>{gstin}</td>
                <td>{formatFixedAmount(figures.value)}</td>
                <td>{formatFixedAmount(figures.taxable)}</td>
                <td>{formatFixedAmount(figures.tax)}</td>
              </tr>
            ))}
          </tbody>
        </table>
      )}
      {more > 0 && <p>…and {formatCount(more)} more.</p>}
    </>
  );
}
