/*
 * Reorders the columns by the card layout, caps their widths and hands them to `ReportTable`, with
 * the view switch in a bar above. The caller's pinning only shapes the layout; the table gets its
 * own.
 */
import { type ReactNode, useMemo } from 'react';
import { phoneCardLayout } from '../card-layout';
import { capPhoneWidth } from '../column-tracks';
import { STAYS_IN_FULL_SCREEN } from '../full-screen';
import type { ReportGridProps } from '../report-grid-props';
import { ReportTable } from '../report-table';
import { PHONE_MIN_SHARE } from './phone-card-list';
import styles from './phone-view.module.css';

/** The desktop's table with the columns in the order of the cards, and narrower. */
export function PhoneTable<Row>({ viewSwitch, ...props }: ReportGridProps<Row> & { viewSwitch: ReactNode }) {
  const { columns, pinned = 0, pinnedEnd = 0 } = props;
  const ordered = useMemo(() => {
    const { name, lead, tags, details } = phoneCardLayout(columns, pinned, pinnedEnd);
    // The name comes first because the table pins exactly one column at the start. Without a name,
    // the first lead, tag or detail column takes that place.
    const inOrder = [...(name ? [name] : []), ...lead, ...tags, ...details];
    return inOrder.map(column => ({ ...column, width: capPhoneWidth(column.width) }));
  }, [columns, pinned, pinnedEnd]);
  return (
    <>
      <div {...STAYS_IN_FULL_SCREEN} className={styles.bar}>
        {viewSwitch}
      </div>
      <ReportTable {...props} columns={ordered} pinned={1} pinnedEnd={0} share={PHONE_MIN_SHARE} />
    </>
  );
}
