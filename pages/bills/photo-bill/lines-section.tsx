import { isChargeItem } from '@zarvo/bill-model/item-line';
import { counted } from '@zarvo/values/format';
import { useMemo } from 'react';
import { Button } from '~/kit/fields/button';
import { pageHeading } from '~/kit/keyboard/page-elements';
import { sameFields, useUnchanged } from '~/kit/keyboard/unchanged';
import { updatePhotoBill } from '~/runtime/photo-bill/photo-bill-store';
import type { ReadLinesContext } from './lines-context';
import styles from './photo-bill.module.css';
import { ReadLinesTable } from './read-lines-table';
import type { PhotoBillEntry } from './use-photo-bill-entry';
import { READ_LINES_ID } from './use-shown-result';

interface LinesSectionProps {
  entry: PhotoBillEntry;
  disabled: boolean;
  addItem: ReadLinesContext['addItem'];
}

/** The lines that were read, and the way to read them anew. */
export function LinesSection({ entry, disabled, addItem }: LinesSectionProps) {
  const { bill, lists, toSave, refreshLookups } = entry;
  const { lines, charges, fields } = bill;
  const { masters, options, chargeOptions, items, gstRates } = lists;
  const itemOptions = useMemo(() => options.filter(({ item }) => !isChargeItem(item)), [options]);
  const context = useUnchanged<ReadLinesContext>(
    {
      tax: useUnchanged(toSave.tax, sameFields),
      masters,
      itemOptions,
      chargeOptions,
      itemsLoading: items.isPending,
      gstRates,
      billDate: fields?.invoice_date ?? '',
      refreshLookups,
      addItem,
    },
    sameFields,
  );
  const readAgain = () => {
    updatePhotoBill(now => ({ ...now, read: null, lines: [], charges: [], record: null }));
    // The button takes the lines away, and itself with them: the focus goes to the heading.
    pageHeading()?.focus();
  };
  return (
    <section aria-labelledby={READ_LINES_ID}>
      <div className={styles.heading}>
        <h2 id={READ_LINES_ID} tabIndex={-1} data-enter-advance="">
          {counted(lines.length, 'line')} read{charges.length > 0 && `, ${counted(charges.length, 'charge')}`}
        </h2>
        <Button size="small" disabled={disabled} data-enter-skip="" onClick={readAgain}>
          Photograph the bill again
        </Button>
      </div>
      <ReadLinesTable lines={lines} charges={charges} context={context} disabled={disabled} />
    </section>
  );
}
